#include "chat/screen/chat_view_controller.h"

#include "api/accountx.h"
#include "api/router.h"
#include "api/shell.h"
#include "api/singleton_object.h"
#include "chat/background/chat_backgrounds.h"
#include "chat/info/chat_info_manage_base_controller.h"
#include "chat/info/chat_info_manage_controller_factory.h"
#include "chat/info/chat_members.h"
#include "chat/info/temp_chat_title_view.h"
#include "chat/input/input_bar.h"
#include "chat/input/voice/record_view.h"
#include "chat/input/voice/voice_recording.h"
#include "chat/screen/actions/chat_actions.h"
#include "chat/screen/actions/chat_photos.h"
#include "chat/screen/chat_log_screen.h"
#include "chat/screen/chat_messages.h"
#include "chat/screen/chat_writing.h"
#include "chat/screen/sending/outgoing_pictures.h"
#include "chat/screen/sending/picture_sources.h"
#include "directory/person.h"
#include "platform/base/localized.h"
#include "platform/objects/save_context.h"
#include "platform/views/bars/navigation_item.h"
#include "platform/views/motion/animation.h"
#include "platform/views/touches/touch.h"
#include "platform/views/tree/application_notices.h"
#include "platform/views/tree/image_view.h"
#include "platform/views/tree/phone.h"
#include "protocol/codec/commands.h"
#include "protocol/session/session_context.h"
#include "store/account/account_store.h"
#include "store/conversations/group_chat.h"
#include "store/conversations/public_group_chat.h"
#include "store/conversations/recent_chat.h"
#include "store/conversations/single_chat.h"
#include "store/records/members/chat_exit_notification.h"
#include "ui_kit/navigation/bug_bar_button_item.h"
#include "ui_kit/people/contact_picker.h"
#include "ui_kit/people/person_popup.h"
#include "ui_kit/status/failed_save.h"
#include "utilities/data_util.h"
#include "utilities/geometry.h"
#include "utilities/images.h"

#include <QKeyEvent>

// Opening.

std::shared_ptr<ChatViewController> ChatViewController::withBaseChat(BaseChat* chat) {
  const std::shared_ptr<ChatViewController> screen(new ChatViewController(false));
  return screen->setUp(chat) ? screen : nullptr;
}

bool ChatViewController::setUp(BaseChat* chat) {
  BaseChat* const shown = accountStore().main().take(chat);
  if (!shown) return false;
  BaseChat* const conversation = shown->conversation();
  setSingleOrGroupChat(conversation ? conversation : shown);
  if (conversation) openedAt_ = shown;
  answer();
  return true;
}

std::shared_ptr<ChatViewController> ChatViewController::withPerson(Person* person) {
  return withBaseChat(chatWithPerson(person));
}

BaseChat* ChatViewController::chatWithPerson(Person* person) {
  ObjectId id;
  tellOfFailure(accountStore().save([&](SaveContext& save) {
    auto* partner = save.take(person);
    if (!partner) return;
    auto* chat = SingleChat::findOrCreateSingleChatWithPartner(partner, save);
    if (!chat->sender()) chat->setSender(Accountx::currentAccount()->personIn(save));
    id = chat->objectID();
  }));
  return accountStore().main().object<SingleChat>(id);
}

std::shared_ptr<ChatViewController> ChatViewController::newGroupWithPersonGroup(
    const QList<Person*>& persons) {
  ObjectId id;
  tellOfFailure(accountStore().save([&](SaveContext& save) {
    auto* chat = save.create<GroupChat>();
    for (const Person* person : persons) chat->addPartners(save.take(person));
    chat->setSender(Accountx::currentAccount()->personIn(save));
    chat->setCreater(chat->sender());
    chat->setChatId(DataUtil::getSecondsFromCurrentDate());
    id = chat->objectID();
  }));
  return withBaseChat(accountStore().main().object<GroupChat>(id));
}

ChatViewController::~ChatViewController() = default;

void ChatViewController::setSingleOrGroupChat(BaseChat* chat) {
  singleOrGroupChat_ = chat;
  type_ = !chat                                    ? kSingleChat
          : chat->kind() == kRecentGroupChat       ? kGroupChat
          : chat->kind() == kRecentPublicGroupChat ? kPublicGroupChat
                                                   : kSingleChat;
}

void ChatViewController::answer() {
  members_ = std::make_shared<ChatMembers>(*this);
  sender_ = std::make_shared<MessageSender>(*singleOrGroupChat_, isFromYWDataLine_);
  sender_->wantsMembers = [screen = weak(this)] {
    if (const auto kept = screen.lock()) kept->members().pick({});
  };
  pictures_ = std::make_shared<PictureSources>(*this, sender_);
  tableAnswers_.chatViewPressed = [this] { writing_->chatViewPressed(); };
  tableAnswers_.inputBar = [this]() -> View* { return inputBar_.get(); };
  sessionAnswers_.didRecvDataHandle = [this](SessionContext&, const std::shared_ptr<Parser>& record,
                                             quint16 cmd) {
    if (cmd != command::kChatExit) return;
    if (const auto* exit = dynamic_cast<const ChatExitNotification*>(record.get())) members_->didExit(*exit);
  };
}

// The view.

void ChatViewController::loadView() {
  const Phone& phone = Phone::shared();
  const auto background = std::make_shared<ImageView>(
      QRectF(0, 0, phone.size.width(), phone.applicationFrame().height() - phone.navigationBarHeight));
  background->setUserInteractionEnabled(true);
  background->setBackgroundColor(Qt::white);
  background->setContentMode(ContentMode::kAspectFill);
  background->setClipsToBounds(true);
  setView(background);
  loadTableView();
  loadInputBar();
  loadActions();
  loadRightBarButtonItem();
  setChatViewHeight();
}

void ChatViewController::loadTableView() {
  chatView_ = std::make_shared<ChatView>(view()->bounds());
  chatView_->controller = delegateOf(this, &ChatViewController::tableAnswers_);
  chatView_->canDownload = true;
  chatView_->setTableHeaderView(std::make_shared<View>(QRectF(0, 0, chatView_->width(), 8)));
  view()->addSubview(chatView_);
}

void ChatViewController::loadInputBar() {
  const double height = InputBar::restingHeight();
  inputBar_ = std::make_shared<InputBar>(QRectF(0, view()->height() - height, view()->width(), height));
  if (!isFromYWDataLine_) inputBar_->addVoiceButton();
  view()->addSubview(inputBar_);
  writing_ = ChatWriting::inScreen(*this, {.sender = sender_,
                                           .pictures = pictures_,
                                           .barDidMove = [this] { setChatViewY(); },
                                           .willRecord = [this] { actions_->stopPlay(); }});
}

void ChatViewController::loadActions() {
  actions_ = ChatActions::inScreen(*this, *singleOrGroupChat_,
                                   {.table = chatView_,
                                    .writing = writing_,
                                    .sender = sender_,
                                    .pictures = pictures_,
                                    .isFromYWDataLine = isFromYWDataLine_,
                                    .didMove = [this] { setChatViewY(); }});
  actions_->photos().didClose = [this] { messages_->judgeSoon(); };
}

void ChatViewController::loadRightBarButtonItem() {
  const QString name = type_ == kSingleChat ? "blue122/facility_icon_1" : "blue122/facility_icon_2";
  navigationItem()->setRightItem(std::make_shared<BugBarButtonItem>(
      images::pngImageNamed(name), images::pngImageNamed(name + 'a'), [this](BarButtonItem&) {
        const auto info = ChatInfoManageControllerFactory::chatInfoManageControllerWithType(
            type_, singleOrGroupChat_, ref(this));
        if (info) router::push(info);
      }));
}

void ChatViewController::viewDidLoad() {
  ViewController::viewDidLoad();
  messages_ = ChatMessages::inScreen(*this, tableAnswers_,
                                     {.isFromYWDataLine = isFromYWDataLine_,
                                      .target = openedAt_,
                                      .didMove = [this] { setChatViewY(); },
                                      .isHidden = [this] { return actions_->photos().isOpen(); }});
  updateBackgroundImage();
  named_ = StoreWatch({StoreWatch::of<BaseChat>({"partners"}), StoreWatch::of<PublicGroupChat>({"name"}),
                       StoreWatch::of<Person>({"name", "personState"})},
                      [this] { updateNavigationTitleView(); });
  // What was said "today" was said yesterday from now on.
  observations_.push_back(
      observe(kApplicationSignificantTimeChangeNotification, [this](const Notification&) { reloadRows(); }));
}

void ChatViewController::cleanRecord() {
  if (!isViewLoaded()) return;
  actions_->stopPlay();
  messages_->reload();
}

void ChatViewController::updateNavigationTitleView() {
  if (isFromYWDataLine_) return setTitle(localized("我的电脑"));
  if (auto* group = dynamic_cast<PublicGroupChat*>(singleOrGroupChat_)) return setTitle(group->name());
  if (type_ == kGroupChat) {
    const int persons = singleOrGroupChat_->partnersExceptDeletedCount() + 1;
    return setTitle(
        QString("%1(%2%3)").arg(localized("chatGroupChat")).arg(persons).arg(localized("person")));
  }
  const Person* partner = singleOrGroupChat_ ? singleOrGroupChat_->partners().value(0) : nullptr;
  setTitle(partner ? partner->name() : QString());
  const auto temporary =
      partner && !partner->isInnerContacts() ? std::make_shared<TempChatTitleView>() : nullptr;
  if (temporary) temporary->setPersonName(title());
  navigationItem()->setTitleView(temporary);
}

void ChatViewController::updateBackgroundImage() {
  const auto screen = std::static_pointer_cast<ImageView>(view());
  if (const auto picture = chat_backgrounds::pictureFor(*singleOrGroupChat_, customGroup_))
    screen->setImage(*picture);
}

// Coming and going.

void ChatViewController::viewWillAppear(bool animated) {
  ViewController::viewWillAppear(animated);
  needResetDelegate_ = false;
  if (auto* stack = navigationController()) {
    stack->setNavigationBarHidden(false, false);
    resetBackBarButtonItem();
  }
  updateNavigationTitleView();
  SingletonObject::setCurrentController(ref(this));
  SessionContext::contextWithIdentifier(kWServerContext)
      .addDelegate(delegateOf(this, &ChatViewController::sessionAnswers_));
  actions_->screenWillAppear();
  messages_->screenWillAppear();
  writing_->screenWillAppear();
  if (!std::exchange(needScrollToBottom_, false) || chatView_->chatArray.isEmpty()) return;
  chatView_->scrollToRow({0, int(chatView_->chatArray.size()) - 1}, ScrollPosition::kBottom, false);
}

void ChatViewController::viewDidAppear(bool animated) {
  ViewController::viewDidAppear(animated);
  // Where no keyboard comes up for it, one can write at once.
  if (Phone::shared().keyboardHeight == 0) writing_->takeCaret();
  messages_->screenDidAppear();  // which still sees what is unread
  singleOrGroupChat_->clearUnReadNumAndSaveIfNeed();
}

void ChatViewController::viewWillDisappear(bool animated) {
  ViewController::viewWillDisappear(animated);
  messages_->screenWillDisappear(needResetDelegate_);
  SingletonObject::setCurrentController(nullptr);
  SessionContext::contextWithIdentifier(kWServerContext)
      .removeDelegate(delegateOf(this, &ChatViewController::sessionAnswers_));
  writing_->screenWillDisappear();
  actions_->screenWillDisappear(needResetDelegate_);
  // It may be closed while nobody looks: by a sign-out, or by a click on a desktop notice.
  if (Shell::shared()->isActive()) singleOrGroupChat_->clearUnReadNumAndSaveIfNeed();
}

void ChatViewController::reloadRows() {
  if (isViewLoaded()) chatView_->reloadData();
}

void ChatViewController::reloadAvatars() {
  if (isViewLoaded()) chatView_->updateSenders();
}

// The way back leads to where the first chat, or its past, was opened from, past the pickers; -1 without such
// a screen. It passes over nothing that the user has begun.
int ChatViewController::backTargetIn(const NavigationController& stack) {
  const auto& screens = stack.viewControllers();
  const auto begun = std::find_if(screens.rbegin(), screens.rend(), [](const auto& screen) {
    const auto* held = dynamic_cast<ShellScreen*>(screen.get());
    return held && held->holdsWork();
  });
  const auto first = std::find_if(begun.base(), screens.end(), [](const auto& screen) {
    return dynamic_cast<ChatViewController*>(screen.get()) || dynamic_cast<ChatLogScreen*>(screen.get());
  });
  const int last = std::max(int(begun.base() - screens.begin()) - 1, 0);
  int target = int(first - screens.begin()) - 1;
  while (target > last && dynamic_cast<PickerScreen*>(screens[size_t(target)].get())) --target;
  return target;
}

void ChatViewController::leavePassedOver(NavigationController& stack) {
  auto screens = stack.viewControllers();
  const int target = backTargetIn(stack);
  int upper = int(screens.size()) - 1;
  while (upper >= 0 && !dynamic_cast<ChatViewController*>(screens[size_t(upper)].get())) --upper;
  if (target < 0 || upper < target + 2) return;
  screens.erase(screens.begin() + target + 1, screens.begin() + upper);
  stack.setViewControllers(screens, false);
}

void ChatViewController::resetBackBarButtonItem() {
  const int target = backTargetIn(*navigationController());
  if (target < 0) return;
  previousVc_ = navigationController()->viewControllers()[size_t(target)];
  if (auto* stack = dynamic_cast<SBNavigationController*>(navigationController())) {
    stack->resetScreenShots(target);
  }
}

void ChatViewController::back(bool animated) {
  needResetDelegate_ = true;
  if (auto* stack = navigationController()) stack->popToViewController(previousVc_.lock(), animated);
}

bool ChatViewController::sbNavShouldPopViewControllerAnimated(SBNavigationController&, bool animated) {
  back(animated);
  return false;
}

bool ChatViewController::sbNavShouldPanWithTouch(SBNavigationController&, const Touch& touch) {
  return touch.view() != inputBar_->recordButton().get() &&
         touch.location(view().get()).y() <= frame::maxY(*inputBar_);
}

QString ChatViewController::sbNavBackTitleForController(SBNavigationController& stack, ViewController&) {
  const int target = backTargetIn(stack);
  return target < 0 ? QString() : stack.viewControllers()[size_t(target)]->title();
}

// The table and the bar.

void ChatViewController::setChatViewHeight() {
  const double height = view()->height() - frame::height(*inputBar_);
  if (frame::height(*chatView_) == height) return;
  // The newest message goes on standing right above the bar, also when it was still on its way there.
  const bool follows = chatView_->isScrollingAtBottom();
  frame::setHeight(*chatView_, height);
  // At once, also while the bar moves slowly: the next line may come before it has arrived.
  const QPointF end(0, chatView_->contentHigh());
  if (follows) withoutAnimation([&] { chatView_->setContentOffset(chatView_->restingOffset(end)); });
}

void ChatViewController::setChatViewY() {
  const double bar = frame::minY(*inputBar_);
  setChatViewHeight();  // also above an open panel: to close that must not end the drag that does it
  const double content = chatView_->contentHigh(), table = frame::height(*chatView_);
  frame::setY(*chatView_, content >= table ? bar - table : std::min(0.0, bar - content));
  if (messages_) messages_->setBarTop(bar);
}

// Sending.

bool ChatViewController::sendText(const QString& text, const QString& atInfos) {
  return sender_->validateFirbid({.text = text, .atInfos = atInfos});
}

void ChatViewController::compressAndSend(const QString& path, double rotation) {
  outgoing_pictures::compressAndSend(sender_, path, rotation);
}

void ChatViewController::sendBusinessCardEvent() {
  if (type_ != kSingleChat || singleOrGroupChat_->partners().isEmpty()) return;
  const auto chooser = router::chooseBusinessCard.make(singleOrGroupChat_->partners().first());
  businessCard_ = observe(
      person_popup::kSendBusinessCardNotification,
      [this, chooser = std::weak_ptr(chooser)](const Notification& notice) {
        // Several chats may lie on the stack: the card is for the one whose chooser is on top.
        if (!navigationController() || navigationController()->topViewController() != chooser.lock()) return;
        if (const auto* person = accountStore().main().object<Person>(notice.object.value<ObjectId>()))
          sendText(person->name(), {});
      });
  router::push(chooser);
}

// Fingers and keys.

void ChatViewController::touchesBegan(Touch& touch) {
  if (!writing_->recording().touchesBegan(touch)) ViewController::touchesBegan(touch);
}

void ChatViewController::touchesMoved(Touch& touch) {
  if (!writing_->recording().touchesMoved(touch)) ViewController::touchesMoved(touch);
}

void ChatViewController::touchesEnded(Touch& touch) {
  if (!writing_->recording().touchesEnded(touch)) ViewController::touchesEnded(touch);
}

void ChatViewController::touchesCancelled(Touch& touch) {
  if (!writing_->recording().touchesCancelled(touch)) ViewController::touchesCancelled(touch);
}

std::shared_ptr<View> ChatViewController::fieldToWriteIn() const {
  const bool isReady = writing_ && !writing_->recording().isRecording();
  return isReady ? inputBar_->inputTextView()->textView() : nullptr;
}

bool ChatViewController::keyPressed(const QKeyEvent& event) {
  if (writing_->keyPressed(event)) return true;
  if (event.key() != Qt::Key_PageUp && event.key() != Qt::Key_PageDown)
    return ViewController::keyPressed(event);
  chatView_->scrollByPage(event.key() == Qt::Key_PageUp);
  return true;
}
