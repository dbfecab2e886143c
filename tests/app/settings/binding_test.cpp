#include "api/services/login/folder_owners.h"
#include "app/settings/settings_test.h"
#include "directory/custom_group.h"
#include "directory/person.h"
#include "platform/base/folders.h"
#include "platform/objects/save_context.h"
#include "protocol/codec/commands.h"
#include "settings/account/account_api.h"
#include "settings/account/my_account_view_controller.h"
#include "store/account/account_store.h"
#include "store/conversations/single_chat_detail.h"
#include "store/records/messages/base_chat_send_vo.h"
#include "utilities/web_requests.h"

#include <QJsonObject>

namespace {

class Binding : public SettingsTest {
 protected:
  Binding() {
    service.organisation.serverMode = 2;
    service.http.requests.clear();
    for (const char* name : {"ZiZhuZhuCeEmail", "ZiZhuZhuCeBinding", "kZiZhuZhuCeBindPhoneCountKey"}) {
      UserDefaults::standard().remove(name + ('-' + atServer().account));
    }
  }
  void open() {
    begin();
    go({"我的资料", "我的帐号"});
  }
  // Taps, waits until the account service's answer shows, and then until the screen is at rest.
  void ask(const QString& button, const QString& outcome) {
    phone.tapText(button);
    phone.advance(0.4);
    ASSERT_TRUE(comesToShow(outcome)) << phone.texts().join(" | ").toStdString();
    phone.advance(2.5);
  }
  void refuse(const QString& input, const QString& button, const QString& notice) {
    const auto before = requests();
    retype(input);
    phone.tapText(button);
    phone.advance(0.5);  // some notices stay for just a second
    EXPECT_TRUE(phone.shows(notice)) << input.toStdString();
    phone.advance(2.5);
    EXPECT_EQ(requests(), before);
  }
  // The program asks the same host for other things too.
  qsizetype requests() const {
    return std::ranges::count_if(service.http.requests, [](const auto& request) {
      return request.query.toString().startsWith("r=account/");
    });
  }
  void signInAs(const QString& name, const QString& typed = {}) {
    phone.advance(1);
    if (main()) main()->dismissSelfAnimated(false);
    phone.advance(1);
    form()->setName(typed.isEmpty() ? name : typed);
    form()->setPassword(false);
    phone.tapText("密码");
    phone.type(LoopbackService::kPassword);
    phone.key(Qt::Key_Return);
    phone.advance(1);
    ASSERT_TRUE(main());
    EXPECT_EQ(Accountx::currentAccount()->name(), name.toLower());
  }
  // Something that only this device knows.
  static void writeNote() {
    accountStore().save([](SaveContext& save) { save.create<CustomGroup>()->setName("只在本机"); });
  }
  // As if its owner had signed in when the server had another address.
  static void moveServerOf(const QString& folder) {
    auto owner = folder_owners::ofFolder(folder);
    owner.server = "before.example:1";
    folder_owners::note(folder, owner);
  }
  Organisation::Person passNumberOn(Organisation::Person& from, Organisation::Person to) {
    to.bindPhone = std::exchange(from.bindPhone, "");
    for (const auto& person : {from, to}) service.im.directory().change(person);
    return to;
  }
  static qsizetype countNotes() {
    return qsizetype(accountStore().main().find<CustomGroup>("name = '只在本机'").size());
  }
  QString body() const { return service.http.requests.last().body; }
  QString keys() const { return body().remove(QRegularExpression("=[^&]*")); }
  QString secret() const { return service.accounts.sent.last().secret; }
};

TEST_F(Binding, ANumberIsBoundWithItsCodeAndGivenUpAgain) {
  open();
  phone.keepPicture("accounts");
  EXPECT_TRUE(phone.shows("组织帐号"));
  go({"手机帐号"});
  phone.keepPicture("bind-number");
  for (const char* wrong : {"1381234567", "138123456789", "1381234567a", "+8613812345"}) {
    refuse(wrong, "下一步", "输入的手机号有误，请重新输入！");
  }
  retype("+86 138 1234-5678");  // as it may have been copied
  ask("下一步", "再次发送(59)");
  EXPECT_EQ(keys(), "id&mobile&ochecksum&org_id&pcode&user_id");
  phone.keepPicture("bind-code");
  refuse("12ab", "确定", "验证失败，请输入正确的验证码。");
  retype("12ab56");
  ask("确定", "验证码错误。");
  retype(secret());
  ask("确定", "绑定成功。");
  EXPECT_EQ(keys(), "auth_code&id&mobile&ochecksum&org_id&pcode&user_id");
  EXPECT_EQ(atServer().bindPhone, "13812345678");
  ASSERT_TRUE(on<MyAccountViewController>());

  go({"13812345678"});
  phone.keepPicture("bound-number");
  go({"解除绑定"});
  ask("确定", "解绑成功。");
  EXPECT_EQ(keys(), "id&ochecksum&org_id&pcode&user_id");
  EXPECT_EQ(phone.texts().count("未绑定"), 2);
}

TEST_F(Binding, ThreeCodesADayAndTheLimitEndsAtMidnight) {
  open();
  go({"手机帐号"});
  retype("13812345678");
  {
    const SiteSettingsOverride wrong(account_api::kSalt, QString(21, 'x'));
    ask("下一步", "请求未通过校验。");  // which counts for nothing
  }
  ask("下一步", "再次发送(59)");
  for (int again = 0; again < 2; ++again) {
    phone.advance(55);
    EXPECT_FALSE(phone.texts().contains("再次发送"));
    phone.advance(2);
    ask("再次发送", "再次发送(59)");
    EXPECT_TRUE(body().contains("&mobile=13812345678&"));
  }
  phone.advance(60);
  go({"再次发送"});
  EXPECT_TRUE(phone.shows("今日发送的验证码次数已达上限。"));
  EXPECT_EQ(requests(), 4);
  go({"确定"});
  phone.clock.setSince1970(double(phone.clock.now().date().addDays(1).startOfDay().toSecsSinceEpoch()) + 1);
  ask("再次发送", "再次发送(59)");
}

TEST_F(Binding, AnAddressWaitsForItsLinkAndItsCountdownRunsOnWithoutThePage) {
  open();
  go({"邮箱帐号"});
  retype(QString(70, 'a'));
  EXPECT_TRUE(phone.texts().contains(QString(64, 'a')));
  refuse("nobody", "完成", "邮箱格式不正确");
  retype("a%b#c@x.com");
  ask("完成", "验证邮件已发至您的邮箱");
  EXPECT_EQ(body(),
            "email=a%b#c@x.com&id=vok&ochecksum=b1641a810549394ce728be615305be87"
            "&org_id=1&pcode=b3c0d8860dd3e0f47dd99e32f8b7e7cd&user_id=1003");
  EXPECT_EQ(service.http.requests.last().query.toString(), "r=account/bindEmail");
  EXPECT_EQ(phone.texts().count("未绑定"), 2);

  go({"邮箱帐号"});
  phone.keepPicture("awaited-address");
  for (int i = 0; i < 100 && !phone.shows("重新发送(41)"); ++i) phone.advance(0.25);  // 40 ticks to go
  back();
  phone.advance(14);
  phone.tapText("邮箱帐号");
  // When it was left is kept in whole seconds, so a part of one may be missing.
  EXPECT_TRUE(phone.shows("重新发送(25)") || phone.shows("重新发送(24)"))
      << phone.texts().join(" | ").toStdString();
  phone.advance(26);
  ask("重新发送验证邮件", "重新发送(59)");
  go({"更改绑定邮箱", "确定"});
  retype("yue@example.org ");  // as it was copied
  ask("完成", "验证邮件已发至您的邮箱");
  ASSERT_TRUE(on<MyAccountViewController>());

  const auto openLink = [this] {
    web::send({.url = secret()}, {});
    ASSERT_TRUE(comesTrue([this] { return !atServer().bindMail.isEmpty(); }));
    phone.advance(3);
  };
  go({"邮箱帐号"});
  openLink();
  ASSERT_TRUE(on<MyAccountViewController>());
  go({"yue@example.org", "解除绑定"});
  ask("确定", "解绑成功。");
  go({"邮箱帐号"});
  EXPECT_TRUE(phone.shows("请输入您的邮箱帐号"));

  retype("yue@example.org");
  ask("完成", "验证邮件已发至您的邮箱");
  go({"邮箱帐号", "更改绑定邮箱", "确定"});
  retype("lin@example");
  openLink();
  EXPECT_TRUE(phone.shows("lin@example"));
  back();
  phone.advance(1);
  EXPECT_TRUE(on<MyAccountViewController>());
}

TEST_F(Binding, GivingUpTheNameThatWasSignedInWithEndsAtTheLoginScreen) {
  Organisation::Person bound = atServer();
  bound.bindMail = bound.account;
  service.im.directory().change(bound);
  open();
  go({"邮箱帐号", "解除绑定"});
  ask("确定", "登录帐号信息改变，请重新登录！");
  EXPECT_FALSE(main());
  go({"确定"});
  phone.type("chen");
  EXPECT_EQ(form()->name(), "chen");
}

// Until the next login texts would still go out, but no picture and no file.
TEST_F(Binding, ALoginNameThatIsLostElsewhereEndsAtTheLoginScreenButNoOtherNameDoes) {
  Organisation::Person person = atServer();
  const auto change = [&](QString Organisation::Person::*name, const QString& value) {
    person.*name = value;
    service.im.directory().change(person);
  };
  change(&Organisation::Person::bindPhone, "13812345678");
  signInAs("13812345678", "138 1234 5678");
  signInAs(person.account);
  change(&Organisation::Person::bindPhone, "13887654321");  // on another device
  phone.advance(30);
  EXPECT_TRUE(main());

  const auto expectLogout = [this] {
    EXPECT_TRUE(comesToShow("登录帐号信息改变，请重新登录！"));
    phone.advance(1);
    EXPECT_FALSE(main());
    go({"确定"});
  };
  signInAs(person.bindPhone);
  change(&Organisation::Person::bindPhone, "");
  expectLogout();
  signInAs(person.account);
  change(&Organisation::Person::account, "lin.yue@yunshan.example");  // by the organisation
  expectLogout();
}

// The old number may have been given up: nobody could sign in with it any more to get at what it has kept.
TEST_F(Binding, WhoSignsInWithABoundNumberFindsWhatTheOtherNameHasKept) {
  const auto forgetOwners = [](const QString& server) {
    const auto accounts = Accountx::getAllAccounts();
    for (const auto& account : accounts) account->setServer(server);
    Accountx::saveAllAccount(accounts);
    Accountx::waitUntilSaved();
    ASSERT_TRUE(QFile::remove(folders::conf() + "/folderOwners.plist"));
  };
  Organisation::Person bound = atServer();
  signInAs(bound.account);
  writeNote();
  const QString folder = Accountx::currentAccount()->accountPath();
  main()->dismissSelfAnimated(false);
  phone.advance(1);

  bound.bindPhone = "13812345678";  // on another device
  bound.bindMail = "Yue@Example.org";
  service.im.directory().change(bound);
  for (const QString& name : {bound.bindPhone, bound.account, bound.bindPhone, bound.bindMail}) {
    if (name == bound.bindMail) forgetOwners({});  // as before they were noted
    signInAs(name);
    EXPECT_EQ(Accountx::currentAccount()->accountPath(), folder);
    EXPECT_EQ(countNotes(), 1);
  }

  // The same person had another id here, with a former employer or until the account was made anew.
  const qint64 present = Accountx::currentAccount()->orgId();
  for (const auto& [name, orgId] :
       {std::pair(bound.bindPhone, present + 1), {bound.account, present}, {bound.bindPhone, present}}) {
    accountStore().save([&](SaveContext& save) {
      auto* person = save.create<Person>();
      person->setPersonId(900);
      person->setAccount(bound.account);
      person->setName(bound.name);
    });
    folder_owners::note(bound.account, {Accountx::currentAccount()->server(), orgId, 900});
    if (name == bound.account) Accountx::saveAllAccount({});  // as when an account is deleted
    signInAs(name);
    EXPECT_EQ(countNotes(), 1) << name.toStdString();
  }

  // Another organisation may have given its own user the same ids.
  main()->dismissSelfAnimated(false);
  phone.advance(1);
  forgetOwners("elsewhere.example:1");
  Organisation::Person other = bound;
  other.account = "somebody@elsewhere.example";
  other.name = "别家的人";
  other.bindPhone = other.mobile = "13900000000";
  service.im.directory().change(other);
  signInAs(other.bindPhone);
  EXPECT_EQ(countNotes(), 0);
}

// With the number often comes the desk, and everybody's first password may be the same.
TEST_F(Binding, WhoeverGetsANumberFindsNothingOfItsFormerOwner) {
  Organisation::Person bound = atServer();
  bound.bindPhone = "13812345678";
  service.im.directory().change(bound);
  signInAs(bound.bindPhone);
  writeNote();
  main()->dismissSelfAnimated(false);

  const Organisation::Person before = *service.organisation.personWithId(idOf("chenmo"));
  const Organisation::Person owner = passNumberOn(bound, before);
  Accountx::waitUntilSaved();
  ASSERT_TRUE(QFile::remove(folders::conf() + "/folderOwners.plist"));  // he came before they were noted
  for (const bool areNamesRemoved : {false, true}) {
    if (areNamesRemoved) Accountx::saveAllAccount({});
    for (const QString& name : {owner.bindPhone, owner.account, owner.bindPhone}) {
      signInAs(name);
      EXPECT_EQ(countNotes(), 0) << name.toStdString();
    }
  }
  main()->dismissSelfAnimated(false);
  service.im.directory().change(before);
  signInAs(bound.account);
  EXPECT_EQ(countNotes(), 1);
}

TEST_F(Binding, WhoeverSignsInIsToldFromOthersAlsoWhenTheServerHasMoved) {
  const auto moveServer = [this] {
    const auto account = Accountx::currentAccount();
    account->setServer("before.example:1");
    account->saveToFile();
    moveServerOf(account->folder());
    main()->dismissSelfAnimated(false);
    phone.advance(1);
  };
  Organisation::Person bound = atServer();
  bound.bindPhone = "13812345678";
  service.im.directory().change(bound);
  signInAs(bound.bindPhone);
  writeNote();
  accountStore().save([&](SaveContext& save) {
    auto* person = save.create<Person>();
    person->setPersonId(900);
    person->setAccount(bound.account);
    person->setName(bound.name);
  });
  Accountx::currentAccount()->setPersonId(900);  // as the former server knew him
  moveServer();
  ASSERT_TRUE(QFile::remove(folders::conf() + "/folderOwners.plist"));  // he came before they were noted
  signInAs(bound.bindPhone);
  EXPECT_EQ(countNotes(), 1);

  moveServer();
  bound.bindMail = "yue@example.org";  // on another device
  service.im.directory().change(bound);
  signInAs(bound.bindMail);
  EXPECT_EQ(countNotes(), 1);

  moveServer();
  const Organisation::Person before = *service.organisation.personWithId(idOf("chenmo"));
  const Organisation::Person owner = passNumberOn(bound, before);
  signInAs(owner.bindPhone);
  EXPECT_EQ(countNotes(), 0);
  service.im.directory().change(before);
}

// The directory tells the new name only after the login with it.
TEST_F(Binding, WhoeverWasRenamedFindsWhatHeHasKeptAlsoWhenTheServerHasMoved) {
  using Person = Organisation::Person;
  Person user = atServer();
  user.bindPhone = "13812345678";
  for (const auto& [serverMode, name, isMovedAtOnce] : {std::tuple(1u, &Person::account, false),
                                                        {1u, &Person::account, true},
                                                        {2u, &Person::account, false},
                                                        {2u, &Person::account, true},
                                                        {2u, &Person::bindPhone, false}}) {
    service.organisation.serverMode = serverMode;
    service.im.directory().change(user);
    renewPhone();
    signInAs(user.*name);
    writeNote();
    const QString folder = Accountx::currentAccount()->folder();
    main()->dismissSelfAnimated(false);
    phone.advance(1);

    user.account.prepend("new-");
    service.im.directory().change(user);
    if (isMovedAtOnce) moveServerOf(folder);
    signInAs(user.*name);
    for (const bool isNameRemoved : {false, true}) {
      moveServerOf(folder);
      if (isNameRemoved) Accountx::saveAllAccount({});
      signInAs(user.*name);
      EXPECT_EQ(countNotes(), 1) << serverMode << ' ' << (user.*name).toStdString() << isMovedAtOnce
                                 << isNameRemoved;
    }
    main()->dismissSelfAnimated(false);
    phone.advance(1);
  }
}

// Nothing but the directory in the store tells that it is somebody else.
TEST_F(Binding, WhoeverGetsTheIdOfAColleagueFromAServerSetUpAnewFindsNothingOfHis) {
  Organisation::Person user = atServer(), colleague = *service.organisation.personWithId(idOf("chenmo"));
  user.bindMail = "linyue";  // without the domain
  colleague.bindMail = "chenmo";
  for (const quint32 serverMode : {1, 2}) {
    for (const QString& name : {colleague.account, colleague.bindMail}) {
      for (const bool isColleagueFirst : {true, false}) {
        const auto message = [&] {
          return testing::Message() << serverMode << name.toStdString() << isColleagueFirst;
        };
        service.organisation.serverMode = serverMode;
        for (const auto& person : {user, colleague}) service.im.directory().change(person);
        renewPhone();
        signInAs(user.bindMail);
        writeNote();
        main()->dismissSelfAnimated(false);
        phone.advance(1);

        std::swap(user.id, colleague.id);
        for (const auto& person : {user, colleague}) service.im.directory().change(person);
        if (!isColleagueFirst) signInAs(user.bindMail);
        signInAs(name);
        EXPECT_EQ(countNotes(), 0) << message();
        signInAs(user.bindMail);
        EXPECT_EQ(countNotes(), 1) << message();
        main()->dismissSelfAnimated(false);
        phone.advance(1);
      }
    }
  }
}

TEST_F(Binding, LoginNamesPassOnWithoutTheirFiles) {
  Organisation::Person user = atServer(), colleague = *service.organisation.personWithId(idOf("chenmo"));
  const auto note = [](ObjectContext& store) { return store.first<CustomGroup>("name = '只在本机'"); };
  for (const quint32 serverMode : {1, 2}) {
    service.organisation.serverMode = serverMode;
    renewPhone();
    signInAs(user.account);
    ASSERT_TRUE(comesTrue([&] { return accountStore().main().count<Person>() > 2; }));
    writeNote();
    accountStore().save([&](SaveContext& save) {
      note(save)->addMembers(save.first<Person>({"personId = %u", colleague.id}));
    });
    main()->dismissSelfAnimated(false);
    phone.advance(1);

    std::swap(user.account, colleague.account);
    for (const auto& person : {user, colleague}) service.im.directory().change(person);
    for (const bool areNamesRemoved : {false, true}) {
      if (areNamesRemoved) Accountx::saveAllAccount({});
      signInAs(user.account);
      ASSERT_EQ(countNotes(), 1) << serverMode << areNamesRemoved;
      EXPECT_EQ(note(accountStore().main())->members().value(0)->name(), colleague.name);
      signInAs(colleague.account);
      EXPECT_EQ(countNotes(), 0) << serverMode << areNamesRemoved;
    }
    main()->dismissSelfAnimated(false);
    phone.advance(1);
  }
}

// The store still has the colleague whose number the user has now.
TEST_F(Binding, WhenAServerCountsItsPeopleAnewNobodyFindsWhatAColleagueHasKept) {
  Organisation::Person user = atServer(), colleague = *service.organisation.personWithId(idOf("chenmo"));
  signInAs(user.account);
  writeNote();
  Accountx::currentAccount()->setServer("before.example:1");
  Accountx::currentAccount()->saveToFile();
  moveServerOf(Accountx::currentAccount()->folder());
  main()->dismissSelfAnimated(false);
  phone.advance(1);

  std::swap(user.id, colleague.id);
  service.im.directory().change(user);
  service.im.directory().change(colleague);
  signInAs(user.account);
  EXPECT_EQ(countNotes(), 1);
  EXPECT_EQ(Accountx::currentAccount()->person()->name(), user.name);
  signInAs(colleague.account);
  EXPECT_EQ(countNotes(), 0);
}

// A colleague has now the id that the user had, and then gets his mobile number as well.
TEST_F(Binding, WhoeverIsSignedInMeanwhileIsNotTakenForAColleagueEither) {
  Organisation::Person user = atServer(), colleague = *service.organisation.personWithId(idOf("chenmo"));
  user.bindPhone = "13812345678";
  service.im.directory().change(user);
  signInAs(user.bindPhone);
  writeNote();
  Accountx::currentAccount()->setServer("before.example:1");
  moveServerOf(Accountx::currentAccount()->folder());

  std::swap(user.id, colleague.id);
  for (const auto& person : {user, colleague}) service.im.directory().change(person);
  phone.advance(1);
  EXPECT_TRUE(phone.shows("登录帐号信息改变，请重新登录！"));
  ASSERT_FALSE(main()) << "writes in the colleague's name";
  go({"确定"});

  colleague = passNumberOn(user, colleague);
  signInAs(colleague.bindPhone);
  EXPECT_EQ(countNotes(), 0);
  signInAs(user.account);
  EXPECT_EQ(countNotes(), 1);
}

// The colleague is new, or no friend of hers: her store doesn't know him.
TEST_F(Binding, AFolderStaysWithItsOwnerWhateverTheOrganisationChanges) {
  using Colleague = Organisation::Person;
  const struct {
    const char* what;
    void (*happens)(Colleague& user, Colleague& colleague);
  } cases[] = {
      {"she marries",
       [](Colleague& user, Colleague&) {
         user.account = "chenyue@yunshan.example";
         user.name = "陈悦";
       }},
      {"he gets her login name",
       [](Colleague& user, Colleague& colleague) {
         colleague.account = std::exchange(user.account, "chenyue@yunshan.example");
       }},
      {"he gets her id", [](Colleague& user, Colleague& colleague) { std::swap(user.id, colleague.id); }},
      {"another company takes hers over",
       [](Colleague& user, Colleague&) {
         auto owner = folder_owners::ofFolder(user.account);
         owner.orgId = 7;  // until then
         folder_owners::note(user.account, owner);
         user.account = "yue.lin@yunshan.example";
       }},
  };
  const Colleague user = atServer(), colleague = *service.organisation.personWithId(idOf("chenmo"));
  for (const auto& [what, happens] : cases) {
    for (const quint32 serverMode : {1, 2}) {
      service.organisation.serverMode = serverMode;
      renewPhone();
      signInAs(user.account);
      ASSERT_TRUE(comesTrue([] { return accountStore().main().count<Person>() > 2; }));
      writeNote();
      accountStore().save([&](SaveContext& save) {
        save.remove(save.first<Person>({"personId = %u", colleague.id}));
      });
      main()->dismissSelfAnimated(false);
      phone.advance(1);

      Colleague userThen = user, colleagueThen = colleague;
      happens(userThen, colleagueThen);
      for (const auto& person : {userThen, colleagueThen}) service.im.directory().change(person);
      if (serverMode == 2) Accountx::saveAllAccount({});
      signInAs(colleagueThen.account);
      EXPECT_EQ(countNotes(), 0) << what << serverMode;
      signInAs(userThen.account);
      EXPECT_EQ(countNotes(), 1) << what << serverMode;
      main()->dismissSelfAnimated(false);
      phone.advance(1);
      for (const auto& person : {user, colleague}) service.im.directory().change(person);
    }
  }
}

// Where people sign up themselves, they also write their names and numbers themselves.
TEST_F(Binding, WhoeverChangesHisCardFindsWhatHeHasKeptByEachOfHisNames) {
  Organisation::Person user = atServer();
  user.bindPhone = "13812345678";
  for (const auto first : {&Organisation::Person::account, &Organisation::Person::bindPhone}) {
    renewPhone();
    service.im.directory().change(user);
    signInAs(user.*first);
    writeNote();
    user.name += "悦";
    user.mobile += "1";
    service.im.directory().change(user);
    signInAs(user.bindPhone);
    EXPECT_EQ(countNotes(), 1) << (user.*first).toStdString();
  }
}

// Only the card tells whose files he may see, and a message may be faster.
TEST_F(Binding, WhatComesBeforeTheUsersCardIsKeptWithHisOwnFilesAlone) {
  Organisation::Person user = atServer(), colleague = *service.organisation.personWithId(idOf("chenmo"));
  const auto messages = [] { return accountStore().main().count<SingleChatDetail>("content = '欢迎你'"); };
  signInAs(user.account);
  signInAs(user.account);
  EXPECT_EQ(sent(command::kPersonCard).size(), 1) << "who comes back needn't wait for it";
  main()->dismissSelfAnimated(false);
  phone.advance(1);

  colleague.account = std::exchange(user.account, "left@yunshan.example");
  for (const auto& person : {user, colleague}) service.im.directory().change(person);
  lost = {command::kPersonCard};
  form()->setPassword(false);
  phone.tapText("密码");
  phone.type(LoopbackService::kPassword);
  phone.key(Qt::Key_Return);
  phone.advance(0.5);
  BaseChatSendVo welcome;
  welcome.type = 1;
  welcome.recverIds = {colleague.id};
  welcome.context = "欢迎你";
  service.im.chat().sendText(idOf("suqing"), welcome);
  phone.advance(40);
  EXPECT_FALSE(main());
  phone.tapText("确定");
  lost.clear();
  signInAs(colleague.account);
  phone.advance(1);
  EXPECT_EQ(messages(), 1);
  signInAs(user.account);
  EXPECT_EQ(messages(), 0);
}

TEST_F(Binding, TheReminderComesOnceAndABindingInsideItClosesItWhole) {
  signIn("linyue");
  phone.advance(1);
  phone.keepPicture("reminder");
  go({"绑定"});
  EXPECT_TRUE(phone.shows("绑定提醒"));
  go({"手机帐号"});
  retype("13812345678");
  ask("下一步", "再次发送(59)");
  retype(secret());
  ask("确定", "绑定成功。");
  EXPECT_FALSE(main()->presentedViewController());

  go({"更多", "我的资料", "我的帐号", "手机帐号", "解除绑定"});
  ask("确定", "解绑成功。");
  main()->dismissSelfAnimated(false);
  phone.advance(1);
  signIn("linyue");
  phone.advance(1);
  EXPECT_FALSE(phone.shows("绑定提醒"));
}

TEST_F(Binding, TheReminderSparesWhoHasBoundSomethingOrIsAboutTo) {
  const Organisation::Person unbound = atServer();
  const auto expectPeace = [this] {
    signIn("linyue");
    phone.advance(2);
    EXPECT_FALSE(phone.shows("跳过"));
    main()->dismissSelfAnimated(false);
    phone.advance(1);
  };
  Organisation::Person bound = unbound;
  bound.bindPhone = "13812345678";
  service.im.directory().change(bound);
  expectPeace();
  service.im.directory().change(unbound);
  const QString awaited = "ZiZhuZhuCeEmail-" + unbound.account;
  UserDefaults::standard().set(awaited, "yue@example.org");
  expectPeace();
  UserDefaults::standard().remove(awaited);
}

TEST_F(Binding, ANameIsStoredOnlyAfterAnAnswerThatAcceptsIt) {
  const auto name = [] { return Accountx::currentAccount()->person()->name(); };
  begin();
  EXPECT_FALSE(phone.shows("电子邮件")) << "who has signed up on their own has no web mail";
  go({"我的资料", "姓名"});
  retype("林小悦");
  const struct {
    HttpServer::Response answer;
    const char* notice;
  } failures[] = {{HttpServer::json({{"ret", "7"}, {"msg", "名字太长"}}), "名字太长"},
                  {HttpServer::html("<p>维护中</p>"), "连接服务器失败！"},
                  {{.status = 500, .contentType = "text/json", .body = "{}"}, "连接服务器失败！"}};
  for (const auto& [answer, notice] : failures) {
    service.http.answer("/broken/", [answer](const auto&) { return answer; });
    const SiteSettingsOverride broken(account_api::kAddress, service.http.url("/broken").toString());
    ask("确定", notice);
  }
  {
    const SiteSettingsOverride wrong(account_api::kSalt, QString(21, 'x'));
    ask("确定", "请求未通过校验。");
    const SiteSettingsOverride missing(account_api::kSalt, "");
    refuse("林小悦", "确定", "连接服务器失败！");
  }
  EXPECT_EQ(name(), "林悦");

  phone.tapText("确定");
  // The directory may bring the new name before the answer does.
  ASSERT_TRUE(comesToShow("二维码名片"));
  EXPECT_EQ(name(), "林小悦");
  EXPECT_EQ(atServer().name, "林小悦");
}

}  // namespace
