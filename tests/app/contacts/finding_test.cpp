#include "app/contacts/contacts_test.h"
#include "contacts/search/search_contacts_by_name_controller.h"
#include "directory/department.h"
#include "directory/directory_state.h"
#include "directory/domain.h"
#include "platform/objects/save_context.h"
#include "platform/views/text/label.h"
#include "support/wire.h"
#include "ui_kit/people/contact_picker.h"
#include "ui_kit/scanning/scanned_text.h"
#include "utilities/digests.h"

namespace {

struct NotedScanner : Scanner {
  void pauseCapture() override { isCapturing = false; }
  void continueCapture() override { isCapturing = true; }
  void showErrorNotice(const QString& text) override { notice = text; }
  bool isCapturing = true;
  QString notice;
};

class Finding : public ContactsTest {
 protected:
  void openSearch() {
    phone.tap({298, 42});
    phone.advance(0.6);
    phone.keepPicture("find-menu");
    tap("查找联系人");
  }
  void search(const QString& key) {
    TextField& field = *dynamic_cast<SearchContactsByNameController&>(*top()).textField();
    field.setText({});
    field.becomeFirstResponder();
    phone.type(key);
    phone.key(Qt::Key_Return);
    phone.advance(1);
  }
  void scrollToTheEnd() {
    topTable().setContentOffset(topTable().restingOffset({0, 1e6}));
    phone.advance(2.5);
  }
};

}  // namespace

TEST_F(Finding, AtTheServerShowsDepartmentsFirstAndThirtyAtATime) {
  openTab("zhangwei");
  // Fifty whom the client hasn't heard of.
  service.organisation.grow(10, 82);
  for (auto found : service.organisation.persons().mid(32)) {
    found.name = QString("项目专员 %1").arg(found.id);
    service.organisation.change(found);
  }
  accountStore().save([](SaveContext& save) {
    for (int i = 0; i < 14; ++i) {  // the last two have been dissolved, or left with their organisation
      auto* department = save.create<Department>();
      department->setName(QString("第 %1 项目部").arg(i));
      if (i < 13) department->setDomain(save.first<Domain>());
      if (i == 12) department->setState(kStateDeleted);
    }
  });
  openSearch();
  search("   ");
  EXPECT_TRUE(sent[206].isEmpty());
  search("Zhang@Firm.com");
  ASSERT_EQ(sent[206].size(), 1);
  EXPECT_EQ(sent[206][0].size(), 848);
  EXPECT_EQ(sent[206][0].count("zhang@firm.com"), 1);
  phone.keepPicture("find-nothing");
  EXPECT_TRUE(phone.shows("无结果！"));

  search("项目");
  for (const int rows : {30, 60, 62, 62}) {
    EXPECT_EQ(topTable().numberOfRows(0), rows);
    scrollToTheEnd();
  }
  EXPECT_EQ(accountStore().main().count<Person>({"name CONTAINS %@", "项目专员"}), 50);

  // A page that is on its way belongs to the search before.
  search("项目");
  EXPECT_EQ(topTable().contentOffset().y(), 0);  // the best hits come first
  topTable().setContentOffset(topTable().restingOffset({0, 1e6}));
  search("华");
  phone.advance(3);
  EXPECT_EQ(topTable().numberOfRows(0), 2);
  search("周");
  phone.keepPicture("find-person");
  const auto* department = dynamic_cast<const Label*>(phone.viewShowing("总经理办公室"));
  EXPECT_TRUE(department && !department->isTruncated());
  tap("周明远 (zhoumingyuan@yunshan.example)");
  EXPECT_EQ(topName(), "ContactInfoViewController");
}

TEST_F(Finding, ShowsOnlyWhomTheLastSearchHasFoundWhenAnEarlierAnswerComesLate) {
  openTab("zhangwei");
  openSearch();
  const auto noting = network.fate;
  network.fate = [](bool, const QByteArray& datagram) {
    const auto header = Messagex::fastParseWithData(datagram);
    return header && header->mCmd == 207 ? LoopbackNetwork::Copies{} : LoopbackNetwork::Copies{0};
  };
  search("liuyang");
  phone.advance(17);
  search("gaofei");
  network.fate = noting;
  phone.advance(10);
  EXPECT_TRUE(phone.shows("高飞"));
  EXPECT_FALSE(phone.shows("刘洋"));
}

// A click on the wrong one writes to a stranger.
TEST_F(Finding, NamesakesFromDepartmentsOfOneKindCanBeToldApart) {
  auto namesake = *service.organisation.personWithId(idOf("dengkai"));
  namesake.name = "张伟";
  service.organisation.change(namesake);
  openTab("linyue");
  const QString names[] = {"客户服务中心第一业务部", "客户服务中心第二业务部"};
  accountStore().save([&](SaveContext& save) {
    save.first<Department>({"name = %@", "服务端组"})->setName(names[0]);
    save.first<Department>({"name = %@", "测试组"})->setName(names[1]);
  });
  tap("群组搜索");
  phone.type("张伟");
  phone.advance(1);
  phone.keepPicture("find-namesakes");
  for (const QString& name : names) {
    const auto* department = dynamic_cast<const Label*>(phone.viewShowing(name));
    ASSERT_TRUE(department);
    EXPECT_FALSE(department->isTruncated());
  }
  const QString longer[] = {"华东大区上海分公司客户服务中心一组", "华东大区上海分公司客户服务中心二组"};
  accountStore().save([&](SaveContext& save) {
    for (int i = 0; i < 2; ++i) save.first<Department>({"name = %@", names[i]})->setName(longer[i]);
  });
  phone.key(Qt::Key_A, Qt::ControlModifier);
  phone.type("张伟");
  phone.advance(1);
  const auto expectApart = [&] {
    QImage shown[2];
    for (int i = 0; i < 2; ++i) {
      const View* department = phone.viewShowing(longer[i]);
      ASSERT_TRUE(department);
      shown[i] = phone.picture(1).copy(department->convert(department->bounds(), nullptr).toRect());
    }
    EXPECT_FALSE(shown[0] == shown[1]);
  };
  expectApart();
  phone.key(Qt::Key_Escape);
  router::pickContacts(ContactPicker{});
  phone.advance(1);
  tap("群组搜索");
  phone.type("张伟");
  phone.advance(1);
  phone.keepPicture("pick-namesakes");
  expectApart();
}

TEST_F(Finding, ADepartmentListsAllItsMembers) {
  restrictTo({108});
  for (const char* account : {"huangting", "dengkai", "luoxin"}) service.organisation.remove(idOf(account));
  openTab("fanxiaomin");
  openSearch();
  for (const auto& [name, members] :
       {std::pair("华东区", 3), std::pair("研发中心", 1), std::pair("测试组", 0)}) {
    search(QString(name).left(2));
    tap(name);
    phone.keepPicture(QString("find-department-%1").arg(members));
    EXPECT_EQ(topTable().numberOfRows(0), members);
    EXPECT_EQ(phone.shows("无部门成员"), members == 0);
    back();
  }
}

TEST_F(Finding, ByAScannedTextOpensACardOrRefuses) {
  restrictTo({103});
  openTab("xiaran");
  accountStore().save([](SaveContext& save) { Person::findOrCreateByPersonId(7002, save); });
  const QString wrong = "二维码类型错误！", refused = "无法添加该联系人！", asText = "text";
  const QString card = "ContactInfoViewController", scanned = "PersonInfoController";
  const QString link = "http://x.example/card?type=1&flag&account=chenmo%40yunshan.example&id=";
  const struct {
    QString text, whenAdding, elsewhere;
    int newPersons = 0;
  } cases[] = {
      {link + "1004", card, card},
      {link + "1005", refused, asText},
      {"http://x.example/?id=1004", refused, asText},
      {QString(link).replace("http", "https") + "1004", wrong, asText},
      {"Other_a_b_c_d", wrong, asText},
      {"YarrowenWLogin_a_b_c", wrong, asText},
      {"陈默|chenmo@yunshan.example|男|||1004", wrong, asText},
      {"陈默|chenmo@yunshan.example|男||||1004", card, card},
      {"苏晴|suqing@yunshan.example|女|设计|总监||1015", scanned, scanned},
      {"甲|jia|||||7001", refused, refused},
      {"甲|jia@Yunshan.example|||||7001", refused, refused},
      {"假冒|fake@yunshan.example|||||1001", refused, refused},
      {"假冒|fake@yunshan.example|||||4294968297", refused, refused},
      {"假冒|fake@yunshan.example|||||abc", refused, refused},
      {"新人|new@yunshan.example|男|市场部|专员|你好|7001", scanned, scanned, 1},
      {"旧识|old@yunshan.example|||||7002", scanned, scanned},
  };
  for (const auto& [text, whenAdding, elsewhere, newPersons] : cases) {
    SCOPED_TRACE(qPrintable(text));
    const int before = accountStore().main().count<Person>();
    for (const auto opener : {ScannedText::kAddContact, ScannedText::kConversations}) {
      const auto scanner = std::make_shared<NotedScanner>();
      sent.clear();
      ScannedText::handler(opener)(scanner, text);
      phone.advance(0.5);
      const QString shown = topName() == card || topName() == scanned ? topName() : asText;
      EXPECT_EQ(top() == main() ? scanner->notice : shown,
                opener == ScannedText::kAddContact ? whenAdding : elsewhere);
      EXPECT_FALSE(scanner->isCapturing);
      if (text.contains('|')) EXPECT_TRUE(sent[82].isEmpty());
      if (newPersons) {
        main()->reloadPerson(7001);  // as when the portrait has come
        phone.settle();
        EXPECT_TRUE(phone.shows("市场部"));
      }
      back();
    }
    EXPECT_EQ(accountStore().main().count<Person>(), before + newPersons);
  }
  EXPECT_EQ(person("zhoumingyuan")->name(), "周明远");
  EXPECT_EQ(person("old")->personId(), 7002);
  EXPECT_EQ(person("old")->personState(), 0);

  // Somebody new has got the address of somebody who has left.
  accountStore().save([](SaveContext& save) {
    for (const auto& [id, name] : {std::pair(7003, "前任"), std::pair(7004, "后任")}) {
      Person* const holder = Person::findOrCreateByPersonId(id, save);
      holder->setAccount("sales@yunshan.example");
      holder->setName(name);
    }
  });
  ScannedText::handler(ScannedText::kAddContact)(std::make_shared<NotedScanner>(),
                                                 "后任|sales@yunshan.example|||||7004");
  phone.advance(0.5);
  EXPECT_TRUE(phone.shows("后任"));
}

TEST_F(Finding, ALoginCodeIsSentOnlyWithItsChecksum) {
  openTab("qianwenjing");
  const SiteSettingsOverride site(kLoginCodeSalt, "0123456789abcdefghi");
  int sends = 0;
  network.fate = [&](bool, const QByteArray& datagram) {
    if (!datagram.contains("c0de")) return LoopbackNetwork::Copies{0};
    ++sends;
    return LoopbackNetwork::Copies{};
  };
  const QString port = QString::number(service.routePort());
  const QString code = "YarrowenWLogin_c0de_2130706433_" + port + '_';
  const QString sum = digests::md5("c0de2130706433" + port + "0123456789abcdefghi").toLower();
  const std::tuple<ScannedText::Opener, QString, QString> refusals[] = {
      {ScannedText::kAddContact, sum, "二维码类型错误！"},
      {ScannedText::kConversations, sum.toUpper(), ""},
      {ScannedText::kFunctions, "0", "登录失败！"}};
  for (const auto& [opener, checksum, notice] : refusals) {
    const auto scanner = std::make_shared<NotedScanner>();
    const ScanHandler handler = ScannedText::handler(opener);
    handler(scanner, code + checksum);
    phone.advance(1);
    EXPECT_EQ(scanner->notice, notice);
  }
  EXPECT_EQ(sends, 0);

  const auto scanner = std::make_shared<NotedScanner>();
  const ScanHandler handler = ScannedText::handler(ScannedText::kConversations);
  handler(scanner, code + sum);
  phone.advance(12);
  EXPECT_EQ(sends, 5);
  EXPECT_EQ(scanner->notice, "连接服务器失败！");
}
