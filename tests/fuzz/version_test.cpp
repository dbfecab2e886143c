#include "platform/base/manual_clock.h"
#include "platform/base/reachability.h"
#include "platform/base/thread_manager.h"
#include "service/web/http_server.h"
#include "support/built_program.h"
#include "support/fuzzer.h"
#include "ui_kit/other_bussiness.h"

#include <gtest/gtest.h>

#include <QJsonDocument>

TEST(AnyAnswer, OfTheStoreEndsTheLookUpOnceAndTellsNoVersionThatItLacks) {
  Reachability::fix(NetworkKind::kWifi);
  const ManualClock clock;  // no time-out, however slow the machine
  HttpServer store;
  const SiteSettingsOverride address(OtherBussiness::kStoreLookupUrl, store.url("/lookup").toString());
  Fuzzer fuzzer;
  int versions = 0;
  for (int round = Fuzzer::rounds(60); round > 0 && !HasFailure(); --round) {
    const QByteArray body =
        fuzzer.damagedJson(R"({"resultCount":1,"results":[{"version":"2.0.1","trackId":7,"notes":"修复"}]})");
    store.answer("/lookup", [body](auto&) { return HttpServer::Response{.body = body}; });
    QList<OtherBussiness::AppInfo> heard;
    bool hasReturned = false;
    ThreadManager::executeInBackgroundWithBlock(
        [&] { OtherBussiness::getAppInfoFromAppStore([&](const auto& info) { heard.append(info); }); },
        [&] { hasReturned = true; });
    ASSERT_TRUE(BuiltProgram::waitUntil([&] { return hasReturned; })) << body.toStdString();
    ASSERT_TRUE(heard.size() == 1 && heard[0]) << body.toStdString();
    if (heard[0]->isEmpty()) continue;
    versions += heard[0]->contains("version");
    EXPECT_EQ(QJsonValue(*heard[0]), QJsonDocument::fromJson(body)["results"][0]) << body.toStdString();
  }
  EXPECT_GT(versions, 5);
}
