#include "api/router.h"
#include "api/shell.h"
#include "app/tour/tour.h"
#include "platform/base/folders.h"
#include "service/site_values.h"
#include "settings/lock/pattern_lock.h"
#include "support/file_search.h"
#include "utilities/files.h"
#include "utilities/json_request_operation.h"
#include "utilities/utility.h"

namespace {

using Traces = Tour;

TEST_F(Traces, ADayLeavesNoSecretInAnyFileAndNoMessageInTheLog) {
  const Step enter = pressing(Qt::Key_Return);
  walk({"周明远", typing("报价是九万八千元"), enter, typing("还没写完的草稿")});
  leave();

  walk({"更多", "电子邮件"});
  const auto hasSignedInToMail = [this] {
    return std::ranges::any_of(service.http.requests,
                               [](const auto& each) { return each.path.contains("pcode"); });
  };
  ASSERT_TRUE(comesAbout(hasSignedInToMail));
  leave();

  walk({"更多", "关于", "意见反馈", {160, 300}, typing("很好用"), rightItem()});
  ASSERT_TRUE(comesToShow("我们已收到您的反馈"));
  phone.advance(1);
  leave();

  const QString pattern = "070401050306", mistyped = "Zq7-mistyped";
  pattern_lock::setPattern(pattern);
  minimiseAndRestore();
  phone.advance(1);
  go({"忘记手势密码？"});
  phone.type(mistyped);
  phone.key(Qt::Key_Return);
  phone.advance(1);
  EXPECT_TRUE(phone.shows("帐号或密码错误！"));
  phone.key(Qt::Key_Return);
  phone.advance(1);
  retype(LoopbackService::kPassword);
  phone.key(Qt::Key_Return);
  phone.advance(2);
  sendAway("linyue", 5);
  UserDefaults::standard().synchronize();

  QStringList secrets{pattern, mistyped};
  for (const QString& password : {mistyped, QString(LoopbackService::kPassword)}) {
    const QString digest = Utility::md5(password).toLower();
    secrets += {digest, digest.toUpper(), Utility::md5(pattern)};
  }
  const auto site = siteValuesOf(service);
  for (const char* key : {"accountApiSalt", "adSalt", "loginCodeSalt", "webMailSalt", "feedbackPassword"}) {
    secrets.append(site.value(key));
  }
  for (const auto& request : std::as_const(service.http.requests)) {
    if (request.path.contains("/pcode/"))
      secrets.append(request.path.section("/pcode/", 1).section('/', 0, 0));
  }
  for (const QString& secret : std::as_const(secrets)) {
    EXPECT_EQ(filesHolding({secret}, folders::home()), QStringList()) << secret.toStdString();
  }

  const QString logs = folders::caches() + "/Logs";
  const QStringList messages{"报价是九万八千元", "还没写完的草稿", "上线后给我发个简报",
                             "差旅报销单",       "新版本测试报告", "第一次出海"};
  EXPECT_NE(filesHolding({"Session state"}, logs), QStringList());
  EXPECT_NE(filesHolding(messages, folders::documents()), QStringList()) << "the search finds what is there";
  EXPECT_EQ(filesHolding(messages, logs), QStringList());
}

TEST_F(Traces, WhoSignsInNextFindsNothingOfTheAccountBefore) {
  // The page tells the server what it finds of an earlier visit.
  QStringList visits;
  service.http.answer("/portal", [&](const HttpServer::Request& request) {
    visits.append("cookie " + request.headers.value("cookie"));
    auto page = HttpServer::html(
        "<script>fetch('/found?stored=' + (localStorage.user || '')); localStorage.user = 'linyue'</script>");
    page.headers["Set-Cookie"] = "user=linyue; Max-Age=86400";
    return page;
  });
  service.http.answer("/found", [&](const HttpServer::Request& request) {
    visits.append("stored " + request.query.queryItemValue("stored"));
    return HttpServer::html({});
  });
  const auto visitPortal = [&] {
    visits.clear();
    const QUrl address = service.http.url("/portal");
    router::openWebPage(address.toString());
    EXPECT_TRUE(comesAbout([&] { return visits.size() == 2; }));
    leave();
    bool hasEnded = false;
    const auto end = [&](auto&&...) { hasEnded = true; };
    JSONRequestOperation::JSONRequestOperationWithRequest({.url = address}, end, end)->start();
    EXPECT_TRUE(comesTrue([&] { return hasEnded; }));
    return visits;
  };
  const QStringList asStranger = visitPortal();
  EXPECT_EQ(visitPortal(), (QStringList{"cookie user=linyue", "stored linyue", "cookie user=linyue"}));

  files::writeAtomically(Accountx::currentAccount()->accountPath() + "/doc/机密.txt", "x");
  const Step write = typing("机密"), search(160, 86);
  const std::vector<Step> places[] = {
      {},
      {"联系人", search},
      {"同事圈"},
      {"同事圈", {24, 254}},
      {"更多", "我的资料"},
      {"更多", "消息管理", "单人会话"},
      {"更多", "消息管理", "OA消息"},
      {"更多", "我的文件夹", "文档"},
      {[] { router::openChatWithPerson(person("周明远")); }},
      {"同事圈", rightItem()},
  };
  const auto seen = [&] {
    QStringList texts;
    for (const auto& steps : places) {
      walk(steps);
      texts += phone.texts();
      leave();
    }
    return texts.join('\n');
  };
  walk({"周明远", write});
  leave();
  const char* const hers[] = {"机密",    "上线后给我发个简报", "差旅报销单",
                              "linyue@", "新版本上线协调",     "阮心怡"};
  const QString before = seen();
  for (const char* text : hers) EXPECT_TRUE(before.contains(text)) << text;

  // She is sent away in the middle of a search and of a post.
  walk({"联系人", search, write, "同事圈", rightItem(), {160, 85}, write});
  sendAway("linyue", 5);
  phone.key(Qt::Key_Return);
  phone.advance(3);
  signIn("pengbo");
  phone.advance(3);
  ASSERT_TRUE(main());
  const QString after = seen();
  for (const char* text : hers) EXPECT_FALSE(after.contains(text)) << text;
  EXPECT_EQ(visitPortal(), asStranger);
}

}  // namespace
