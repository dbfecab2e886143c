#include "ui_kit/other_bussiness.h"
#include "api/accountx.h"
#include "platform/base/localized.h"
#include "platform/base/reachability.h"
#include "platform/base/thread_manager.h"
#include "platform/device/desktop.h"
#include "platform/views/tree/image.h"
#include "service/web/http_server.h"
#include "support/built_program.h"
#include "support/screen_driver.h"
#include "ui_kit/alerts/tq_alert_view.h"

#include <gmock/gmock.h>

namespace {

TEST(OtherBussiness, WritesMailWithTheFirstProgramThereIs) {
  ScreenDriver phone;
  const auto account = std::make_shared<Accountx>();
  account->setName("13800000000");  // what the user signs in with
  account->setAccount("lin@example.org");
  Accountx::setCurrentAccount(account);
  QStringList asked;
  QString served = "yarrowen";
  desktop::setUrlOpener([&](const QString& url) {
    asked << url;
    return url.startsWith(served);
  });
  const auto sendMail = [&] {
    OtherBussiness::sendMailTo("li@example.org");
    phone.advance(0.3);
    return !phone.shows(localized("canNotSendMail"));
  };
  EXPECT_TRUE(sendMail());
  EXPECT_THAT(asked,
              testing::ElementsAre("yarrowen://sendMail?account=13800000000&toMailName=li@example.org"));
  served = "mailto:li@";
  EXPECT_TRUE(sendMail());
  served = "mailto:";
  OtherBussiness::sendMailTo("李<li@example.org>, wu@example.org ");
  phone.advance(0.3);
  EXPECT_EQ(asked.last(), "mailto:%E6%9D%8E%3Cli@example.org%3E,%20wu@example.org");
  served = "none";
  EXPECT_FALSE(sendMail());
  TQAlertView::dismissAllAlertview();
  phone.advance(0.3);
  desktop::setUrlOpener({});
  Accountx::setCurrentAccount(nullptr);
}

TEST(OtherBussiness, AnEmptyListShowsItsPictureAboveItsText) {
  const Image picture = Image::solid(Qt::gray, {80, 100});
  EXPECT_EQ(OtherBussiness::getNoRecordViewWithTitle("没有记录", {}, 320)->height(), 30);
  const auto view = OtherBussiness::getNoRecordViewWithTitle("没有记录", picture, 320);
  EXPECT_EQ(view->height(), 130);
  EXPECT_EQ(view->subviews()[1]->frame(), QRectF(0, 110, 320, 20));
}

TEST(OtherBussiness, TellsNoNetworkFromNoAnswer) {
  Reachability::fix(NetworkKind::kNone);
  EXPECT_FALSE(OtherBussiness::getAppInfoFromAppStore());
  Reachability::fix(NetworkKind::kWifi);
  OtherBussiness::AppInfo heard;
  EXPECT_TRUE(OtherBussiness::getAppInfoFromAppStore([&](const auto& info) { heard = info; }));
  ASSERT_TRUE(heard);
  EXPECT_TRUE(heard->isEmpty());
}

TEST(OtherBussiness, AsksTheStoreOfTheSiteForTheNewestVersion) {
  Reachability::fix(NetworkKind::kWifi);
  HttpServer store;
  const SiteSettingsOverride address(OtherBussiness::kStoreLookupUrl, store.url("/lookup").toString());
  const SiteSettingsOverride identifier(OtherBussiness::kStoreIdentifier, "4711");
  for (const auto& [body, version] : {std::pair{R"({"resultCount":1,"results":[{"version":"2.0"}]})", "2.0"},
                                      {R"({"resultCount":1,"results":[]})", ""},
                                      {"<html>", ""}}) {
    store.answer("/lookup", [body](auto&) { return HttpServer::Response{.body = body}; });
    OtherBussiness::AppInfo heard;
    ThreadManager::executeInBackgroundWithBlock(
        [&] { OtherBussiness::getAppInfoFromAppStore([&](const auto& info) { heard = info; }); });
    ASSERT_TRUE(BuiltProgram::waitUntil([&] { return heard.has_value(); }));
    EXPECT_EQ(heard->value("version").toString(), version);
  }
  EXPECT_EQ(store.requests.last().method, "POST");
  EXPECT_EQ(store.requests.last().query.queryItemValue("id"), "4711");
}

}  // namespace
