#include "app/contacts/contacts_test.h"
#include "chat/screen/chat_view_controller.h"
#include "contacts/lists/all_person_controller.h"
#include "directory/department.h"
#include "directory/domain.h"
#include "directory/head_counts.h"
#include "platform/objects/save_context.h"
#include "platform/views/editing/text_input.h"
#include "platform/views/text/label.h"
#include "store/conversations/single_chat_detail.h"
#include "ui_kit/people/tree/org_delegate_object.h"
#include "utilities/theme.h"

#include <QInputMethodEvent>

using testing::ElementsAre;
using testing::IsEmpty;
using testing::UnorderedElementsAre;

namespace {

class ContactsTab : public ContactsTest {
 protected:
  static QStringList namesIn(TableView& table, const std::function<StoredObject*(IndexPath)>& itemAt) {
    QStringList names;
    for (int section = 0; section < table.numberOfSections(); ++section) {
      for (int row = 0; row < table.numberOfRows(section); ++row)
        names << itemAt({section, row})->valueForKey("name").text();
    }
    return names;
  }
  static QStringList namesInTree() {
    return namesIn(*tab().tableView(),
                   [](IndexPath path) { return tab().orgDelegate().itemAtIndexPath(path); });
  }
  static int rowsIn(TableView& table) {
    int rows = 0;
    for (int section = 0; section < table.numberOfSections(); ++section) rows += table.numberOfRows(section);
    return rows;
  }
  void unfoldAll() {
    for (Department* department : accountStore().main().find<Department>()) department->open = true;
    tab().tableView()->reloadData();
    phone.settle();
  }
  QString countBeside(const QString& title) const {
    View* const label = phone.viewShowing(title);
    return label ? label->enclosing<SectionView>()->rightLabelString() : "no header";
  }
  static std::pair<Person*, double> rowInTheMiddle(TableView& table) {
    const auto cell = std::dynamic_pointer_cast<PersonCell>(table.visibleCells()[2]);
    return {cell->person(), ScreenDriver::middleOf(*cell).y()};
  }
  void change(const QString& account, const std::function<void(Organisation::Person&)>& edit) {
    auto changed = atServer(account);
    edit(changed);
    changed.updateTime = ServerTime::now() + 100;
    service.organisation.change(changed);
  }
};

}  // namespace

TEST_F(ContactsTab, FoldsAndUnfoldsAndLeadsToPeople) {
  UserDefaults::standard().remove(contacts_guide::kShownKey);
  openTab("chenmo");
  phone.keepPicture("contacts-guide");
  phone.tap({296, 196});
  phone.advance(1);
  EXPECT_FALSE(TQAlertView::currentAletView());

  // Whoever clicks where it points goes on, too.
  UserDefaults::standard().remove(contacts_guide::kShownKey);
  phone.tap({40, 545});
  phone.tap({160, 545});
  phone.advance(1);
  EXPECT_TRUE(TQAlertView::currentAletView());
  phone.tap({160, 90});
  phone.advance(1);
  EXPECT_FALSE(TQAlertView::currentAletView());
  phone.keepPicture("contacts-tab");
  EXPECT_EQ(countBeside("研发中心"), "12");
  EXPECT_FALSE(phone.shows(Organisation::kDomain));  // the only organisation has no header

  tap("研发中心");
  EXPECT_THAT(namesInTree(), ElementsAre("林悦"));
  tap("客户端组");
  EXPECT_THAT(namesInTree(), ElementsAre("林悦", "陈默", "高飞", "欧阳若曦", "孙晓雨"));
  tap("组织结构");
  EXPECT_EQ(tab().tableView()->numberOfSections(), 1);
  tap("组织结构");
  EXPECT_EQ(namesInTree().size(), 5);
  phone.keepPicture("contacts-tree");

  tap("林悦");
  phone.keepPicture("contacts-popup");
  phone.tap({160, 60});
  phone.advance(1);
  EXPECT_FALSE(TQAlertView::currentAletView());
  tap("林悦");
  phone.key(Qt::Key_Escape);
  phone.advance(1);
  EXPECT_FALSE(TQAlertView::currentAletView());
  tap("林悦");
  tap("消息");
  EXPECT_EQ(topName(), "ChatViewController");
  back();
  tap("林悦");
  phone.key(Qt::Key_Return);
  phone.advance(1);
  EXPECT_EQ(topName(), "ChatViewController");
  back();
  tab().tableView()->setContentOffset({0, 200});
  phone.settle();
  tap("陈默");
  EXPECT_EQ(topName(), "ContactInfoViewController");
  EXPECT_TRUE(phone.shows("传送文件/照片到电脑"));
}

TEST_F(ContactsTab, ARefreshEndsWhenNothingComesAnyMore) {
  openTab("chenmo");
  const auto usual = std::exchange(network.fate, [](bool, const QByteArray& datagram) {
    const auto header = Messagex::fastParseWithData(datagram);
    const bool isListOfGroups = header && header->mCmd == 132;
    return isListOfGroups ? LoopbackNetwork::Copies{} : LoopbackNetwork::Copies{0};
  });
  main()->refresh();
  phone.advance(10);
  EXPECT_TRUE(main()->isRefreshing());
  phone.advance(10);
  EXPECT_FALSE(main()->isRefreshing());
  network.fate = usual;
  refreshDirectory();
  phone.advance(5);  // what was lost before is sent again first
  EXPECT_FALSE(main()->isRefreshing());
}

TEST_F(ContactsTab, ShowsNobodyWhomTheUserMayNotSee) {
  for (const quint32 serverMode : {1, 2}) {
    SCOPED_TRACE(serverMode);
    // The user's own department is hidden as well.
    const QString user = serverMode == 1 ? "pengbo" : "dingling";
    service.organisation.serverMode = serverMode;
    change(user, [&](auto& each) { each.bindMail = user + "@mail.example"; });  // else a reminder comes first
    restrictTo({103, 108});
    service.organisation.isolatedDepartments = {108};
    service.im.friends().befriend(idOf(user), idOf("suqing"));
    openTab(user);
    unfoldAll();
    EXPECT_THAT(namesInTree(),
                UnorderedElementsAre("陈默", "高飞", "欧阳若曦", "孙晓雨", "钱文静", "沈浩", "陆佳怡"));
    EXPECT_EQ(countBeside("客户端组"), "4");
    EXPECT_FALSE(phone.shows("服务端组"));
    const auto counts = HeadCounts::make([] {});
    phone.settle();
    for (Department* each : accountStore().main().find<Department>())
      EXPECT_EQ(counts->of(*each), each->numOfAllPerson());
    EXPECT_EQ(counts->of(*accountStore().main().first<Domain>()), 7);

    EXPECT_THAT(hits(tab().search(), "张伟"), IsEmpty());
    EXPECT_THAT(hits(tab().search(), "苏"), ElementsAre("苏晴"));
    if (serverMode == 1) EXPECT_EQ(hits(tab().search(), "yunshan").size(), 9);
    tap("全部");
    EXPECT_EQ(rowsIn(topTable()), 9);
    tap("陆佳怡");
    tap("通话");
    EXPECT_TRUE(phone.shows("您被禁止发送消息给陆佳怡，如有疑问，请联系管理员！"));
    phone.key(Qt::Key_Return);

    // The privilege is taken away under the open list.
    service.organisation.granted = {103};
    refreshDirectory();
    EXPECT_EQ(rowsIn(topTable()), 6);
    back();
    EXPECT_EQ(namesInTree().size(), 4);
    main()->dismissSelfAnimated(false);
    phone.advance(2);
  }
}

TEST_F(ContactsTab, SearchesNamesAccountsAndFromThreeLettersOnNumbers) {
  service.im.groups().create("客户端 周会", "", idOf("gaofei"), {idOf("gaofei"), idOf("chenmo")}, 77);
  service.im.groups().create("Zoë 生日", "", idOf("gaofei"), {idOf("gaofei"), idOf("chenmo")}, 78);
  service.im.groups().create("IT 订单1187 买买提•艾山", "", idOf("gaofei"), {idOf("gaofei"), idOf("chenmo")},
                             79);
  openTab("gaofei");
  openCard("suqing");  // which brings her numbers
  back();
  const std::pair<QString, QStringList> cases[] = {{"晓", {"范晓敏", "孙晓雨"}},
                                                   {"LinYue", {"林悦"}},
                                                   {" 林悦\u00a0\u3000", {"林悦"}},
                                                   {"15", {}},
                                                   {"015", {"苏晴"}},
                                                   {"13900001015", {"苏晴"}},  // stored in groups
                                                   {"+86 139 0000 1015", {"苏晴"}},
                                                   {"+86-139-0000-1015", {"苏晴"}},
                                                   {"（021）5550 1015", {"苏晴"}},
                                                   {"+86 (021) 5550 1015", {"苏晴"}},
                                                   {"０１５", {"苏晴"}},  // by an input method
                                                   {"50-1015", {"苏晴"}},
                                                   {"015-", {"苏晴"}},
                                                   {"1 5", {}},
                                                   {"周", {"周明远", "客户端 周会"}},
                                                   {"林\u3000悦", {"林悦"}},  // as in lists of names
                                                   {"\u2f65园", {"田园"}},    // as copied from a PDF
                                                   {"客户端周", {"客户端 周会"}},
                                                   {"it订单 1187", {"IT 订单1187 买买提•艾山"}},
                                                   {"买买提·艾山", {"IT 订单1187 买买提•艾山"}},
                                                   {"zoe", {"Zoë 生日"}},  // few keyboards have an ë
                                                   {"zoë", {"Zoë 生日"}},
                                                   {"%", {}},
                                                   {"林悦linyue", {}}};
  for (const auto& [text, names] : cases) EXPECT_EQ(hits(tab().search(), text), names) << qPrintable(text);

  tab().search().searchBar()->becomeFirstResponder();
  phone.type(QString(127, 'a'));
  QInputMethodEvent emoji;
  emoji.setCommitString("😀");
  tab().search().searchBar()->textField()->textInput()->inputMethodEvent(emoji);
  EXPECT_EQ(tab().search().searchBar()->text(), QString(127, 'a'));
}

TEST_F(ContactsTab, IsSearchedByKeyboardAloneWhilePinyinIsComposed) {
  openTab("luoxin");
  phone.key(Qt::Key_Tab);
  phone.advance(0.5);
  ASSERT_TRUE(tab().search().controller().isActive());
  phone.keepPicture("contacts-search-begun");
  TextInput& input = *tab().search().searchBar()->textField()->textInput();
  for (int time = 0; time < 2; ++time) {  // into the empty field, and over the text that is there
    phone.key(Qt::Key_A, Qt::ControlModifier);
    QInputMethodEvent composing("zhang wei", {});
    input.inputMethodEvent(composing);
    phone.settle();
    EXPECT_TRUE(phone.shows("张伟")) << time;
    QInputMethodEvent commit;
    commit.setCommitString("晓");
    input.inputMethodEvent(commit);
    phone.settle();
    EXPECT_FALSE(phone.shows("张伟")) << time;
  }

  phone.key(Qt::Key_Return);  // nothing is chosen yet
  for (const int key : {Qt::Key_Down, Qt::Key_Down, Qt::Key_Down}) phone.key(key);
  phone.keepPicture("contacts-search");
  phone.key(Qt::Key_Return);
  phone.advance(1);
  const auto chat = std::dynamic_pointer_cast<ChatViewController>(top());
  ASSERT_TRUE(chat);
  EXPECT_THAT(chat->singleOrGroupChat()->partners(), ElementsAre(person("sunxiaoyu")));
  back();
  EXPECT_FALSE(tab().search().controller().isActive());
  EXPECT_TRUE(tab().tableView()->isScrollEnabled());

  // Another tab ends it, too.
  phone.key(Qt::Key_Tab);
  phone.type("晓");
  phone.tap({50, 545});
  phone.tap({160, 545});
  phone.advance(1);
  EXPECT_FALSE(tab().search().controller().isActive());
  EXPECT_FALSE(phone.shows("范晓敏"));
}

TEST_F(ContactsTab, ListsEverybodyByLetters) {
  change("liuyang", [](auto& each) { each.name = "007 号值班员"; });
  openTab("dengkai");
  tap("全部");
  phone.keepPicture("contacts-all");
  TableView& table = topTable();
  EXPECT_EQ(rowsIn(table), 32);
  const auto jump = table.dataSource().lock()->sectionForIndexTitle;
  EXPECT_EQ(jump(table, "#", 28), table.numberOfSections() - 1);
  EXPECT_EQ(jump(table, "I", 10), std::nullopt);
  jump(table, "+", 1);
  EXPECT_EQ(table.contentOffset().y(), 44);

  // A finger that slides along the letters takes the list with it.
  phone.drag({313, 250}, {311, 480}, 0.5);
  phone.settle();
  EXPECT_EQ(topName(), "AllPersonController");
  EXPECT_EQ(table.contentOffset(), table.restingOffset({0, 1e6}));
}

TEST_F(ContactsTab, AllContactsKeepTheirPlaceWhenAnotherOrganisationJoins) {
  openTab("pengbo");
  tap("全部");
  TableView& table = topTable();
  table.setContentOffset({0, 700});
  phone.settle();
  const auto before = rowInTheMiddle(table);
  const int rows = rowsIn(table);
  accountStore().save([](SaveContext& save) {
    auto* partner = save.create<Domain>();
    partner->setName("new.example");
    partner->setOrderId(9);
    for (const int id : {7001, 7002, 7003}) {
      Person* const each = Person::findOrCreateByPersonId(id, save);
      each->setName(QString("Aaron %1").arg(id));
      each->setDomainName("new.example");
      each->setPersonState(0);
    }
  });
  phone.advance(1);
  EXPECT_EQ(rowsIn(table), rows + 3);
  EXPECT_EQ(rowInTheMiddle(table), before);
}

// Each changed card has a notice of its own. They alone take four seconds each time.
TEST_F(ContactsTab, MessagesDontWaitForTheDirectoryWhileDepartmentsAreMerged) {
  constexpr int kMoved = 100;
  service.organisation.grow(10, 1000);
  network.fate = [](bool, const QByteArray&) { return LoopbackNetwork::Copies{0.02}; };
  signIn("chenmo");
  for (const quint32 departmentId : {104, 110}) {  // while the directory comes for the first time, and later
    for (int i = 0; i < kMoved; ++i) {
      Organisation::Person moved = service.organisation.persons()[500 + i];
      moved.departmentId = departmentId;
      service.im.directory().change(moved);
    }
    phone.advance(1);
    BaseChatSendVo message;
    message.type = 1;
    message.recverIds = {idOf("chenmo")};
    message.context = QString("merged into %1").arg(departmentId);
    service.im.chat().sendText(idOf("suqing"), message);
    phone.advance(9);
    EXPECT_EQ(accountStore().main().count<SingleChatDetail>({"content = %@", message.context}), 1);
    phone.advance(10);
    const quint32 first = service.organisation.persons()[500].id;
    EXPECT_EQ(
        accountStore().main().count<Person>({"department.deptId = %u and personId >= %u and personId < %u",
                                             departmentId, first, first + kMoved}),
        kMoved);
  }
}

TEST_F(ContactsTab, DropsWhoHasLeftAlsoOnAClientThatStaysSignedIn) {
  openTab("huangting");
  unfoldAll();
  EXPECT_TRUE(namesInTree().contains("关昊"));
  service.organisation.remove(idOf("guanghao"));
  service.im.directory().change(atServer("tianyuan"));  // news of somebody else
  phone.advance(3);
  EXPECT_FALSE(namesInTree().contains("关昊"));
}

TEST_F(ContactsTab, FollowsARefreshWithoutAJump) {
  service.organisation.grow(10, 200);
  openTab("huangting");
  unfoldAll();
  int round = 0;
  const auto refreshUnder = [&](TableView& table) {
    table.setContentOffset({0, 1500});
    phone.settle();
    const auto before = rowInTheMiddle(table);
    const int rows = rowsIn(table);
    // One goes from far above, one moves there.
    const auto first = round == 0 ? "hejing" : "caimeiling";
    service.organisation.remove(idOf(first));
    service.organisation.remove(idOf(round == 0 ? "guanghao" : "chenmo"));
    change(round++ == 0 ? "tianyuan" : "yejunjie", [](auto& each) {
      each.name = "安" + each.name;
      each.departmentId = 101;
    });
    refreshDirectory();
    EXPECT_EQ(rowsIn(table), rows - 2);
    EXPECT_EQ(rowInTheMiddle(table), before);
  };
  refreshUnder(*tab().tableView());
  tab().tableView()->setContentOffset({0, 0});
  phone.settle();
  tap("全部");
  refreshUnder(topTable());

  auto& search = dynamic_cast<AllPersonController&>(*top()).search();
  search.searchBar()->becomeFirstResponder();
  phone.type("安");
  phone.settle();
  EXPECT_EQ(search.results().count(), 2);
  change("malong", [](auto& each) { each.name = "马安"; });
  service.organisation.remove(idOf("tianyuan"));
  refreshDirectory();
  EXPECT_EQ(search.results().count(), 2);
  EXPECT_TRUE(phone.shows("马安"));
  EXPECT_FALSE(phone.shows("安田园"));
}

TEST_F(ContactsTab, KeepsRoomForNamesInADeepTreeOfTwoOrganisations) {
  service.organisation.addPartnerCompany();
  openTab("xujiahui");
  EXPECT_EQ(countBeside(Organisation::kName), "32");
  accountStore().save([&](SaveContext& save) {
    Department* parent = nullptr;
    for (int level = 1; level <= 12; ++level) {
      auto* department = save.create<Department>();
      department->setName(QString("第 %1 级华东大区政企事业部").arg(level));
      department->setAccount("0");
      department->setParentDepartment(parent);
      if (!parent) department->setDomain(save.first<Domain>({}, "orderId"));
      parent = department;
    }
    save.take(person("gaofei"))->setDepartment(parent);
    save.take(person("gaofei"))->setName("阿卜杜拉·穆罕默德·艾力江 Abdullah");
  });
  unfoldAll();
  for (const int skin : {1, 2, 3, 0}) {
    UserDefaults::standard().set(kSkinSetting, QStringList{"blue", "green", "pink", "purple"}[skin]);
    ThemeManager::setThemeColor(skin);
    ThemeManager::setTheme();
    postNotification(kChangeBackgroundSuiteNotification);
    tab().tableView()->reloadData();
    tab().tableView()->setContentOffset({0, 480});
    phone.advance(0.5);
    phone.keepPicture(QString("contacts-deep-%1").arg(skin));
  }
  const View* const name = phone.viewShowing("阿卜杜拉·穆罕默德·艾力江 Abdullah");
  ASSERT_TRUE(name);
  EXPECT_GE(name->width(), 90);
  EXPECT_EQ(countBeside("第 12 级华东大区政企事业部"), "1");
}

TEST_F(ContactsTab, SendsACardOnlyToTheChatThatAskedForIt) {
  openTab("shenhao");
  for (const char* partner : {"suqing", "hejing"}) {
    router::openChatWithPerson(person(partner));
    phone.advance(1);
    dynamic_cast<ChatViewController&>(*top()).sendBusinessCardEvent();
    phone.advance(1);
  }
  EXPECT_FALSE(phone.shows("联系组"));
  tap("总经理办公室");
  phone.tapView(*topTable().visibleCells()[1]);  // the partner herself
  phone.advance(1);
  EXPECT_FALSE(TQAlertView::currentAletView());
  tap("周明远");
  phone.keepPicture("contacts-send-card");
  EXPECT_TRUE(phone.shows("您确定发送名片给 何静?"));
  tap("发送");
  phone.advance(1);
  const auto messages = accountStore().main().find<SingleChatDetail>({"content = %@", "周明远"});
  ASSERT_EQ(messages.size(), 1);
  EXPECT_EQ(messages.first()->conversation(), dynamic_cast<ChatViewController&>(*top()).singleOrGroupChat());
}
