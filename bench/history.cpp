#include "api/accountx.h"
#include "chat/history/history_view_controller.h"
#include "chat/history/message_pages_controller.h"
#include "chat/management/chat_manage_controller.h"
#include "chat/management/list_search.h"
#include "chat/screen/history_clearing.h"
#include "chat/screen/rows/chat_view.h"
#include "directory/person.h"
#include "harness/bar.h"
#include "platform/base/folders.h"
#include "platform/objects/save_context.h"
#include "platform/views/controllers/view_controller.h"
#include "platform/views/controls/button.h"
#include "platform/views/controls/control.h"
#include "platform/views/tree/screen.h"
#include "platform/views/tree/window.h"
#include "reference/searches.h"
#include "store/account/account_store.h"
#include "store/account/db_manager.h"
#include "store/account/system_setting.h"
#include "store/conversations/chat_state.h"
#include "store/conversations/single_chat.h"
#include "store/conversations/single_chat_detail.h"
#include "store/history/chat_query_manager.h"
#include "store/history/conversation_messages.h"
#include "store/history/message_pages.h"
#include "ui_kit/navigation/sb_navigation_controller.h"

#include <algorithm>
#include <array>
#include <QApplication>
#include <QEventLoop>
#include <QKeyEvent>
#include <QTemporaryDir>

namespace {

constexpr int kLong = 100000, kShort = 100;
constexpr qint64 kNewest = std::numeric_limits<qint64>::max();

// An account with one chat, long or short, and a phone.
struct Histories {
  QTemporaryDir home;
  Screen screen;
  std::shared_ptr<Window> window = std::make_shared<Window>();
  std::shared_ptr<SBNavigationController> stack =
      SBNavigationController::withRoot(std::make_shared<ViewController>());

  Histories() {
    folders::setHome(home.path());
    const auto account = std::make_shared<Accountx>();
    account->setAccount("linyue@yunshan.example");
    account->setPersonId(1);
    Accountx::setCurrentAccount(account);
    if (!DbManager::setupDbWithAccount()) fail("no store");
    accountStore().save([](SaveContext& save) {
      save.create<Person>()->setPersonId(1);
      auto* partner = save.create<Person>();
      partner->setPersonId(2);
      save.create<SingleChat>()->setPartners({partner});
      save.create<SystemSetting>()->setLastRecvSid(kLong);  // a login has named all of them
    });
    window->setRootViewController(stack);
    window->makeKeyAndVisible();
    screen.show();
  }

  static SingleChat* chat() { return accountStore().main().first<SingleChat>(); }
  static int stored() { return ConversationMessages::of(chat()).count(accountStore().main()); }

  // One message in a thousand speaks of the weather.
  static void fill(int count) {
    static const QString kTexts[] = {"收到，我下午把方案发给大家。", "好的",
                                     "会议改到 15:30，地点不变，请提前十分钟到。",
                                     "OK，代码已经提交，麻烦帮忙看一下 🙏"};
    if (stored() == count) return;
    accountStore().save([count](SaveContext& save) {
      auto* conversation = save.first<SingleChat>();
      ConversationMessages::clear(*conversation, kNewest, save);
      for (int i = 0; i < count; ++i) {
        auto* message = save.create<SingleChatDetail>();
        message->setSingleChat(conversation);
        message->setSender(conversation->partners().first());
        message->setContent(i % 1000 == 0 ? "今天天气不错" : kTexts[i % 4] + QString::number(i));
        message->setLogTime(700000000 + i * 20.0);
        message->setRecvSid(i + 1);
        message->setState(kChatStateRecv | kChatStateSucc);
      }
    });
  }

  void paint() {
    QApplication::processEvents();
    screen.repaint();
  }
  double secondsToOpen(const std::shared_ptr<ViewController>& shown) {
    stack->popToRootViewControllerAnimated(false);
    paint();
    return secondsOf([&] {
      stack->pushViewController(shown, false);
      paint();
    });
  }

  // The slowest of opening in the middle and of the four turns.
  double secondsForPage(int count) {
    fill(count);
    const auto history = std::make_shared<HistoryViewController>(chat());
    history->chatToJumpTo = accountStore().main().first<SingleChatDetail>({"recvSid = %d", count / 2});
    double longest = secondsToOpen(history);
    using Pages = MessagePagesController;
    for (const auto turn : {Pages::kPrevious, Pages::kNext, Pages::kFirst, Pages::kLast}) {
      longest = std::max(longest, secondsOf([&] {
                           history->button(turn).sendActions(ControlEvent::kTouchUpInside);
                           paint();
                         }));
      if (history->chatView()->chatArray.size() != MessagePages::kPage) fail("a page is missing");
    }
    return longest;
  }

  double secondsForList(int count) {
    fill(count);
    const auto list = std::make_shared<ChatManageController>(ChatQueryManager::kSingleChats);
    const double seconds = secondsToOpen(list);
    if (list->shownChats().size() != 1) fail("the conversation is missing");
    return seconds;
  }

  double longestStallOfTyping() {
    secondsForList(kLong);
    auto& list = static_cast<ChatManageController&>(*stack->topViewController());
    list.search().searchBar()->becomeFirstResponder();
    double longest = 0;
    for (const QChar letter : QString("今天天气不错吗")) {
      const QKeyEvent key(QEvent::KeyPress, Qt::Key_unknown, Qt::NoModifier, letter);
      longest = std::max(longest, secondsOf([&] {
                           list.search().searchBar()->textField()->keyPressed(key);
                           paint();
                         }));
    }
    if (list.search().text().size() != 7) fail("the text wasn't typed");
    while (!list.shownChats().isEmpty())
      longest = std::max(longest, secondsOf([] { QApplication::processEvents(); }));
    return longest;
  }

  static double secondsToSearch(const QString& word) {
    fill(kLong);
    ChatQueryManager manager;
    const double seconds = secondsOf([&] { manager.queryWithString(word, ChatQueryManager::kSingleChats); });
    if (manager.searchResult.size() != 1) fail("nothing was found");
    return seconds;
  }
  static double secondsToScan(const QString& word) {
    return plain::scanMessages(accountStore().path(), word).seconds;
  }

  double secondsToClear() {
    stack->popToRootViewControllerAnimated(false);
    fill(kLong);
    const double seconds = secondsOf([] {
      QEventLoop loop;
      clearHistory(*chat(), kNewest, [&loop](bool) { loop.quit(); });
      loop.exec();
    });
    if (stored() != 0) fail("messages are left");
    return seconds;
  }
  static double secondsToDelete() {
    fill(kLong);
    const QString path = accountStore().path();
    const qint64 key = chat()->objectID().key();
    accountStore().close();
    const plain::Scan deleted = plain::deleteMessages(path, key);
    if (deleted.rows != kLong || !DbManager::setupDbWithAccount()) fail("messages are left");
    return deleted.seconds;
  }
};

Histories& histories() {
  static auto* histories = new Histories;  // the store's threads end with the process
  return *histories;
}

// Half as long again as with a short chat, or 20 ms. Measured once: the store has to be filled anew for it.
template <auto measure>
double limitOf() {
  static const double limit = [] {
    std::array<double, 5> seconds{};
    for (double& each : seconds) each = (histories().*measure)(kShort);
    std::ranges::sort(seconds);
    return std::max(0.02, 1.5 * seconds[2]);
  }();
  return limit;
}

const Bar rare{"history.search_rare", 1.5, [] { return histories().secondsToSearch("气"); },
               [] { return histories().secondsToScan("气"); }};
const Bar common{"history.search_common", 1.4, [] { return histories().secondsToSearch("下午"); },
                 [] { return histories().secondsToScan("下午"); }};
const Bar typing{"history.typing_stall", 1, [] { return histories().longestStallOfTyping(); },
                 [] { return 0.05; }};
const Bar page{"history.page", 1, [] { return histories().secondsForPage(kLong); },
               limitOf<&Histories::secondsForPage>};
const Bar list{"history.list", 1, [] { return histories().secondsForList(kLong); },
               limitOf<&Histories::secondsForList>};
const Bar clear{"history.clear",
                2,
                [] { return histories().secondsToClear(); },
                [] { return histories().secondsToDelete(); },
                "s",
                5};

}  // namespace
