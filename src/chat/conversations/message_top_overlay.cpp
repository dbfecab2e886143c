#include "chat/conversations/message_top_overlay.h"

#include "api/accountx.h"
#include "api/router.h"
#include "api/shell.h"
#include "api/shell_screen.h"
#include "api/singleton_object.h"
#include "directory/person.h"
#include "platform/base/localized.h"
#include "platform/objects/object_context.h"
#include "platform/views/controllers/view_controller.h"
#include "platform/views/text/label.h"
#include "platform/views/tree/phone.h"
#include "store/account/account_store.h"
#include "store/conversations/recent_chat.h"
#include "store/display/bubble_view.h"
#include "store/display/display_content_info.h"
#include "store/items/sys_chat.h"
#include "transfer/file_translation.h"
#include "utilities/emoticon_manager.h"

#include <algorithm>
#include <QRegularExpression>

namespace {

constexpr double kLeft = 210;

QString inBrackets(const QString& key) { return '[' + localized(key) + ']'; }

// Null while the user is elsewhere.
const BaseChat* openConversation() {
  const auto* screen = dynamic_cast<ShellScreen*>(SingletonObject::getCurrentController().get());
  return screen ? screen->openConversation() : nullptr;
}

BaseChat* conversationOf(BaseChat& message) {
  return message.isConversation() ? &message : message.conversation();
}

bool isEmoticon(const QString& piece) {
  // Newer programs have more of them, with one letter or digit.
  static const QRegularExpression foreign("^\\[/:[0-9A-Z]\\]$");
  return EmoticonManager::shareManager().isToken(piece) || foreign.match(piece).hasMatch();
}

QString contentOf(const BaseChat& message) {
  if (message.mapInfo()) return inBrackets("位置");
  const auto files = message.fileTranslations();
  QString text;
  for (const QString& piece : BubbleView::getImageRange(message.displayContentInfo().displayContent)) {
    const auto isFile = [&](const QString& flag) {
      return piece.startsWith(flag) && BubbleView::validateAttach(piece, flag, files);
    };
    if (isEmoticon(piece)) {
      text += inBrackets("messageExpression");
    } else if (isFile("[\\INSPICID:")) {
      text += inBrackets("messagePicture");
    } else if (isFile("[\\INSAUDIOID:")) {
      return text + inBrackets("messageAudio");  // its length follows
    } else if (isFile("[\\INSVIDEOID:")) {
      text += inBrackets("messageVideo");
    } else if (!files.isEmpty() && files.first()->isOfflineFile()) {
      text += inBrackets("文件");
    } else {
      text += piece;
    }
  }
  return text;
}

}  // namespace

QString MessageTopOverlay::getMessageFromBase(const BaseChat& message) {
  if (const auto* notice = dynamic_cast<const SysChat*>(&message)) return notice->subject();
  QString text = message.sender() ? message.sender()->name() : QString();
  if (message.kind() == kRecentBroadCast) text += localized("sendedABroadCast");
  return text + "：" + contentOf(message);
}

MessageTopOverlay& MessageTopOverlay::shared() {
  static auto* overlay = new MessageTopOverlay;  // the strip may end after the statics
  return *overlay;
}

MessageTopOverlay::MessageTopOverlay() {
  const Phone& phone = Phone::shared();
  statusBarOverlay_->setFrame({kLeft, 0, phone.size.width() - kLeft, phone.statusBarHeight});
  delegate_->didRecognizeGesture = [this](GestureRecognizer&) { openShown(); };
  delegate_->didSwitch = [this](const QString&, const QString& text) { didSwitch(text); };
  // A message may have come while the last one was fading.
  delegate_->didHide = [this] {
    if (statusBarOverlay_->visibleStatusLabel()->text().isEmpty()) posted_.clear();
  };
  statusBarOverlay_->delegate = delegate_;
}

void MessageTopOverlay::postMessageOfBaseChat(BaseChat& message, double seconds) {
  // The strip would wait and tell of it when the window comes back, perhaps hours later.
  if (Shell::shared()->isInBackground()) return;
  const BaseChat* open = openConversation();
  const Person* sender = message.sender();
  if (!open || (sender && sender->personId() == Accountx::currentAccount()->personId())) return;
  const BaseChat* conversation = conversationOf(message);
  if (conversation && conversation->objectID() == open->objectID()) return;
  shared().post(message, seconds);
}

void MessageTopOverlay::post(const BaseChat& message, double seconds) {
  const QString text = getMessageFromBase(message);
  posted_.push_back({text, message.objectID()});
  statusBarOverlay_->postImmediateMessage(text, NRStatusBarOverlay::Type::kPlain, seconds, true);
}

void MessageTopOverlay::clear() {
  shared().posted_.clear();
  shared().statusBarOverlay_->clearAndHide();
}

// Messages that were skipped, because a newer one came or the same text showed already, go as well.
void MessageTopOverlay::didSwitch(const QString& text) {
  const auto shown =
      std::ranges::find_if(posted_, [&text](const Posted& posted) { return posted.text == text; });
  if (shown != posted_.end()) posted_.erase(posted_.begin(), shown);
}

void MessageTopOverlay::openShown() {
  const BaseChat* open = openConversation();
  if (posted_.empty() || !open) return;
  auto* message = accountStore().main().object<BaseChat>(posted_.front().message);
  if (!message) return;
  if (message->kind() == kRecentBroadCast) return router::openItem(message);
  BaseChat* conversation = conversationOf(*message);
  if (conversation && conversation->objectID() != open->objectID()) router::openChat(conversation);
}
