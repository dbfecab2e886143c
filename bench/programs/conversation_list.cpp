#include "app/app_delegate.h"
#include "app/tabs/main_controller.h"
#include "directory/person.h"
#include "platform/views/controllers/table_view_controller.h"
#include "platform/views/tree/screen.h"
#include "store/conversations/recent_chat.h"
#include "store/conversations/single_chat.h"
#include "store/conversations/single_chat_detail.h"

#include "harness/first_paint.h"
#include "platform/objects/save_context.h"
#include "programs/client_home.h"
#include "reference/message_data.h"

#include <QApplication>

// The client as it starts for somebody who is signed in and has a store full of messages, up to the painted
// list of conversations. The arguments are its home folder and, to fill that first, the number of messages.

namespace {

constexpr int kChats = 90;

void fillStore(int messages) {
  accountStore().save([](SaveContext& save) {
    for (int i = 0; i <= kChats; ++i) {
      auto* person = save.create<Person>();
      person->setPersonId(i + 1);
      person->setName(i == 0 ? QStringLiteral("林悦") : QStringLiteral("同事%1").arg(i));
      person->setHeadPic(QString::number(i % 12));
      if (i > 0) SingleChat::findOrCreateSingleChatWithPartner(person, save);
    }
  });
  constexpr int kAtOnce = 10000;
  for (int first = 0; first < messages; first += kAtOnce) {
    accountStore().save([first](SaveContext& save) {
      const auto chats = save.find<SingleChat>();
      for (int i = first; i < first + kAtOnce; ++i) {
        const MessageData data = messageData(i);
        SingleChat* chat = chats[i % chats.size()];
        auto* message = save.create<SingleChatDetail>();
        message->setContent(data.content);
        message->setLogTime(data.logTime);
        message->setRecvSid(data.recvSid);
        message->setState(qint16(data.state));
        message->setSender(chat->partners().value(0));
        message->setSingleChat(chat);
        if (i + chats.size() < first + kAtOnce) continue;
        chat->setContent(data.content);
        chat->setLogTime(data.logTime);
        chat->setSender(message->sender());
        chat->setUnReadNum(i % 5);
        RecentChat::updateOrCreateWithChat(chat, save);
      }
    });
  }
}

bool showsConversations() {
  const auto main = AppDelegate::shareDelegate().tabController();
  const auto list =
      main ? std::dynamic_pointer_cast<TableViewController>(main->selectedViewController()) : nullptr;
  return list && list->isVisible() && !list->tableView()->visibleCells().empty();
}

}  // namespace

int main(int argc, char** argv) {
  QApplication application(argc, argv);
  const ClientHome home{.folder = QString::fromLocal8Bit(argv[1]),
                        .name = QStringLiteral("linyue@yunshan.example")};
  if (argc > 2) {
    home.make([argv] { fillStore(QByteArray(argv[2]).toInt()); });
    return 0;
  }
  folders::setHome(home.folder);
  endAtFirstPaint(showsConversations);
  home.remember(QStringLiteral("x"));
  Screen screen;
  AppDelegate::shareDelegate().didFinishLaunching(false);
  screen.show();
  return QApplication::exec();
}
