#include "api/router.h"
#include "api/services/advertising/ad_service.h"
#include "app/app_test.h"
#include "directory/person.h"
#include "platform/views/controllers/navigation_controller.h"
#include "service/site_values.h"
#include "settings/account/account_api.h"
#include "store/account/account_store.h"
#include "support/built_program.h"
#include "support/fuzzer.h"
#include "ui_kit/status/hp_progress_hud.h"

#include <QJsonDocument>
#include <QScopedValueRollback>

namespace {

class AnythingFromOutside : public AppTest {
 protected:
  AnythingFromOutside() { signIn("linyue"); }

  // Has the web service answer so from now on.
  void answer(const QString& path, const QByteArray& body) {
    service.http.answer(
        path, [status = fuzzer.oneOf({200, 200, 200, 200, 204, 302, 500}), body](const auto&) {
          return HttpServer::Response{.status = status, .contentType = "application/json", .body = body};
        });
  }
  bool waitUntil(const std::function<bool()>& condition) {
    return BuiltProgram::waitUntil([&] {
      phone.settle();
      return condition();
    });
  }

  const SiteSettingsOverride site{siteValuesOf(service)};
  Fuzzer fuzzer;
};

TEST_F(AnythingFromOutside, AnAddressOpensNoCardButThatOfItsAccountAndId) {
  const QString id = QString::number(idOf("chenmo")), account = "chenmo@yunshan.example";
  const QScopedValueRollback route(router::openPersonCard);
  QList<Person*> opened;
  router::openPersonCard.openedBy([&](Person* person) { opened.append(person); });
  const QByteArray sound = ("yarrowenw://card?" + account + '&' + id).toUtf8();
  for (int round = Fuzzer::rounds(1000); round > 0; --round) {
    const QString address =
        fuzzer.oneIn(2) ? QString::fromUtf8(fuzzer.damaged(sound, {"?", "&", "%", "%26", "' or 1=1 --"}))
                        : "yarrowenw:" + fuzzer.text({"?", "&", "%40", id, account, "*", "\" or \"\"=\""});
    const qsizetype before = opened.size();
    ASSERT_EQ(AppDelegate::shareDelegate().handleOpenUrl(address), opened.size() > before);
    if (opened.size() == before) continue;
    EXPECT_EQ(opened.last()->account(), account);
    EXPECT_TRUE(QUrl::fromPercentEncoding(address.toUtf8()).contains(account)) << qPrintable(address);
  }
  EXPECT_FALSE(opened.isEmpty());
}

TEST_F(AnythingFromOutside, TheAccountServiceEndsEachRequestAndARefusalIsNoSuccess) {
  const auto screen = std::make_shared<int>();
  for (int round = Fuzzer::rounds(60); round > 0 && !HasFailure(); --round) {
    const QByteArray body = fuzzer.damagedJson(
        fuzzer.oneOf<QByteArray>({R"({"ret":0,"msg":""})", R"({"ret":3,"msg":"验证码错误"})"}));
    answer("/api/index.php", body);
    bool hasSucceeded = false;
    const auto isUnderWay = std::make_shared<int>();
    account_api::send(screen, "bind", {}, [&hasSucceeded, isUnderWay] { hasSucceeded = true; });
    ASSERT_TRUE(waitUntil([&] { return isUnderWay.use_count() == 1; })) << body.toStdString();
    const QJsonDocument told = QJsonDocument::fromJson(body);
    if (!told.isObject() || told["ret"].toInt() != 0) EXPECT_FALSE(hasSucceeded) << body.toStdString();
    HPProgressHUD::dismiss();
  }
}

TEST_F(AnythingFromOutside, TheWebMailsKeyLeadsToItsLoginOrBack) {
  const auto stack = main()->navigationController();
  for (int round = Fuzzer::rounds(8); round > 0; --round) {
    const QByteArray body = fuzzer.damagedJson(R"({"data":{"kid":"7","kvalue":"abc"}})");
    answer("/api/openkey/get/id/pm/format/json", body);
    service.http.requests.clear();
    router::openMailBox();
    phone.advance(0.5);
    ASSERT_TRUE(waitUntil([&] {
      if (!service.http.requests.isEmpty()) phone.advance(0.1);
      return stack->topViewController() == main() ||
             std::ranges::any_of(service.http.requests,
                                 [](const auto& request) { return request.path.startsWith("/smart/"); });
    })) << body.toStdString();
    stack->popToRootViewControllerAnimated(false);
    phone.advance(0.5);
  }
}

TEST_F(AnythingFromOutside, AnAdvertisementIsThreeTextsOrNone) {
  for (int round = Fuzzer::rounds(300); round > 0; --round) {
    const QString body = QString::fromUtf8(fuzzer.damagedJson(
        R"({"errcode":1,"errmsg":"x","updatetime":"2024-03-05","advertisement_count":1,"advertisement":[)"
        R"({"position":2,"display":"yes","url":"/a","pic_url":"/b","href_show":1}]})"));
    AdService::getServerError(body);
    const QJsonObject answer = AdService::getJsonRetVal(body).value_or(QJsonObject());
    AdService::getLastUpdateTime(answer);
    AdService::getAdverCount(answer);
    for (const QVariant& value : AdService::getBannerAdver(answer)) {
      ASSERT_EQ(value.typeId(), QMetaType::QString) << qPrintable(body);
    }
  }
}

}  // namespace
