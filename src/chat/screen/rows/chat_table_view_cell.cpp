#include "chat/screen/rows/chat_table_view_cell.h"

#include "api/singleton_object.h"
#include "chat/screen/rows/bubble_layout.h"
#include "chat/screen/rows/sharp_angle_view.h"
#include "directory/person.h"
#include "platform/base/clock.h"
#include "platform/base/localized.h"
#include "platform/device/sound/pcm_sound.h"
#include "platform/views/controls/button.h"
#include "platform/views/controls/spinner.h"
#include "platform/views/editing/edit_menu.h"
#include "platform/views/touches/long_press_gesture_recognizer.h"
#include "platform/views/touches/tap_gesture_recognizer.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/image_view.h"
#include "platform/views/tree/phone.h"
#include "store/conversations/chat_state.h"
#include "store/conversations/single_chat_detail.h"
#include "transfer/file_translation.h"
#include "ui_kit/alerts/link_offer.h"
#include "ui_kit/cells/cell_look.h"
#include "utilities/dates.h"
#include "utilities/geometry.h"
#include "utilities/images.h"
#include "utilities/text.h"

#include <QFileInfo>

namespace {

using Call = ChatTableViewCellDelegate::Call;

constexpr double kMargin = 10;
constexpr double kAvatarSide = 40;
constexpr double kBubbleGap = 7;  // between avatar and bubble
constexpr double kMarkGap = 5;
constexpr double kImageInfoRoom = 18;

std::weak_ptr<ChatTableViewCellDelegate>& sharedDelegate() {
  static std::weak_ptr<ChatTableViewCellDelegate> delegate;
  return delegate;
}

// The commands of the menu, as they stand in it.
struct Command {
  int bit;
  const char* title;
  QString action;
  Call ChatTableViewCellDelegate::*call;
};
const std::vector<Command>& commands() {
  using Cell = ChatTableViewCell;
  using Delegate = ChatTableViewCellDelegate;
  static const std::vector<Command> all = {
      {Cell::kMenuCopy, "copy1", "copyHandle", &Delegate::cellCopy},
      {Cell::kMenuTransmit, "转发", "transmitHandle", &Delegate::cellTransmit},
      {Cell::kMenuAddToEmoticon, "添加至表情", "addToEmoticonHandle", &Delegate::cellAddToEmoticon},
      {Cell::kMenuSearchResult, "查看前后消息", "searchResultHandle", &Delegate::cellSearchResult},
      {Cell::kMenuTuya, "涂鸦", "tuyaHandle", &Delegate::cellTuya},
      {Cell::kMenuDelete, "删除", "deleteHandle", &Delegate::cellDelete},
  };
  return all;
}
const Command* commandOf(const QString& action) {
  const auto found = std::ranges::find(commands(), action, &Command::action);
  return found == commands().end() ? nullptr : &*found;
}

// White on a dark pill.
std::shared_ptr<Label> makePill() {
  auto label = std::make_shared<Label>();
  label->setFont(Font::system(14));
  label->setTextColor(Qt::white);
  label->setAlignment(TextAlignment::kCenter);
  label->setBackgroundColor(white(0, 0.26));
  const double height = label->font().lineHeight() + 4;
  label->setFrame({0, 0, 0, height});
  label->setCornerRadius(height / 2);
  label->setClipsToBounds(true);
  label->setHidden(true);
  return label;
}

double textWidth(const Label& label) { return label.sizeThatFits({}).width(); }

const FileTranslation* onlyPicture(const BaseChat& chat) {
  const auto files = chat.fileTranslations();
  return files.size() == 1 && files.first()->type() == "png" ? files.first() : nullptr;
}

void onTap(View& view, std::function<void()> action) {
  const auto tap = std::make_shared<TapGestureRecognizer>();
  tap->addAction([action = std::move(action)](GestureRecognizer&) { action(); });
  view.setUserInteractionEnabled(true);
  view.addGestureRecognizer(tap);
}

}  // namespace

ChatTableViewCellDelegate::ChatTableViewCellDelegate()
    : LinkLabelDelegate{
          [](LinkLabel& label, const LabelLink& link) { link_offer::show(link, label.text()); }} {}

void ChatTableViewCell::setDelegate(std::weak_ptr<ChatTableViewCellDelegate> delegate) {
  sharedDelegate() = std::move(delegate);
}

const std::weak_ptr<ChatTableViewCellDelegate>& ChatTableViewCell::delegate() { return sharedDelegate(); }

ChatTableViewCell::ChatTableViewCell(bool isMy, bool hasNoticeButton)
    : TableViewCell(CellStyle::kDefault, kReuseIdentifier),
      isMy_(isMy),
      avatarView_(std::make_shared<ImageView>(QRectF(kMargin, 0, kAvatarSide, kAvatarSide))),
      timeLabel_(makePill()),
      baseView_(std::make_shared<SharpAngleView>(isMy, hasNoticeButton)),
      audioDurationView_(makePill()),
      audioUnreadView_(std::make_shared<ImageView>(images::pngImageNamed("blue122/bottombar-new"))) {
  setSelectionStyle(CellSelectionStyle::kNone);
  setBackgroundColor(Qt::transparent);
  cells::roundFace(*avatarView_, kAvatarSide);
  onTap(*avatarView_, [this] { avatarPress(); });
  contentView()->addSubview(avatarView_);
  baseView_->setChatTableViewCell(this);
  contentView()->addSubview(baseView_);
  audioUnreadView_->setHidden(true);
  for (const std::shared_ptr<View>& mark :
       std::initializer_list<std::shared_ptr<View>>{timeLabel_, audioDurationView_, audioUnreadView_}) {
    addSubview(mark);
  }
  const auto press = std::make_shared<LongPressGestureRecognizer>();
  press->addAction([this](GestureRecognizer& recognizer) { longPressHandle(recognizer); });
  addGestureRecognizer(press);
}

ChatTableViewCell::~ChatTableViewCell() = default;

void ChatTableViewCell::setIsMy(bool isMy) {
  isMy_ = isMy;
  baseView_->setIsMy(isMy);
}

void ChatTableViewCell::setHasNoticeButton(bool has) { baseView_->setHasNoticeButton(has); }
void ChatTableViewCell::setButtonCanPress(bool can) { baseView_->setButtonCanPress(can); }
void ChatTableViewCell::setCanDownload(bool can) { baseView_->setCanDown(can); }

void ChatTableViewCell::prepareForReuse() {
  TableViewCell::prepareForReuse();
  if (indicatoer_) indicatoer_->stopAnimating();
}

void ChatTableViewCell::clear() {
  if (indicatoer_) indicatoer_->stopAnimating();
  chatRecord_ = nullptr;
  baseView_->clear();
  if (statusImageView_) statusImageView_->removeFromSuperview();
  statusImageView_.reset();
}

// Heights and times.

bool ChatTableViewCell::hasTimeLabel(const BaseChat& chat, const BaseChat* preChat) {
  const auto minute = [](const BaseChat& message) { return qint64(message.logTime() / 60); };
  return !preChat || minute(chat) != minute(*preChat);
}

double ChatTableViewCell::cellHighFromChat(const BaseChat& chat, const BaseChat* preChat,
                                           CellAttributes& attributes, bool hasButton, bool isLimit) {
  const bool hasTime = hasTimeLabel(chat, preChat);
  double height = bubble_layout::viewSizeFromChat(chat, attributes, hasTime, hasButton, isLimit);
  height += bubble_layout::kRowGap;
  if (hasTime) height += bubble_layout::kTimeLabelRoom;
  if (!bubble_layout::isMine(chat) && onlyPicture(chat)) height += kImageInfoRoom;
  attributes.cellHeight = height;
  return height;
}

QString ChatTableViewCell::timeText(double logTime) {
  const double time = logTime + kSecondsFrom1970To2001;
  const double now = Clock::shared().since1970();
  const QString timeOfDay = dates::stringWithFormat(time, "HH:mm");
  if (dates::getYear(time) == dates::getYear(now) && dates::getMonth(time) == dates::getMonth(now)) {
    const int daysAgo = dates::getDay(now) - dates::getDay(time);
    if (daysAgo == 0) return localized("today") + ' ' + timeOfDay;
    if (daysAgo == 1) return localized("yesterday") + ' ' + timeOfDay;
  }
  return dates::stringWithFormat(time, "yyyy-MM-dd HH:mm");
}

bool ChatTableViewCell::updateTimeLabel(const BaseChat& chat, const BaseChat* preChat) {
  const bool isShown = hasTimeLabel(chat, preChat);
  timeLabel_->setHidden(!isShown);
  if (!isShown) return false;
  timeLabel_->setText(timeText(chat.logTime()));
  const double width = textWidth(*timeLabel_) + 20;
  timeLabel_->setFrame({(Phone::shared().size.width() - width) / 2, 2, width, timeLabel_->height()});
  return true;
}

// A message.

void ChatTableViewCell::updateCell(BaseChat& chat, const BaseChat* preChat,
                                   const CellAttributes& attributes) {
  chatRecord_ = &chat;
  shownState_ = chat.state();
  // The table may be loaded anew under an open menu: it never gets to work on another message.
  if (menuRecord_ && menuRecord_ != &chat) EditMenu::shared().hide(false);
  baseView_->setIsBlink(menuRecord_);
  const bool hasTime = updateTimeLabel(chat, preChat);
  const auto* single = dynamic_cast<const SingleChatDetail*>(&chat);
  const int link = single ? single->usbLink() : -1;
  const bool isFromPC = link == 7;
  if (link == 7 || link == 9) {
    avatarView_->setImage(
        images::pngImageNamed(isFromPC ? "blue122/Category_icon_10" : "blue122/Category_icon_11"));
  } else {
    avatarView_->setImage(chat.sender() ? chat.sender()->avatar()
                                        : images::pngImageNamed(Person::defaultAvatarName()));
  }
  const bool isOnRight = isMy_ && !isFromPC;
  avatarView_->setFrame({isOnRight ? Phone::shared().size.width() - kMargin - kAvatarSide : kMargin,
                         hasTime ? bubble_layout::kTimeLabelRoom : 0, kAvatarSide, kAvatarSide});
  baseView_->updateSharpAngleView(chat, attributes, isMy_, isFromPC);
  updateImageInfo(chat);
  if (isMy_ && chat.state() & kChatStateFail) {
    showSendFailButton();
  } else if (sendFailView_) {
    sendFailView_->setHidden(true);
  }
}

void ChatTableViewCell::updateImageInfo(const BaseChat& chat) {
  const FileTranslation* picture = isMy_ ? nullptr : onlyPicture(chat);
  if (!picture) {
    if (imageInfoLabel_) imageInfoLabel_->setHidden(true);
    return;
  }
  if (!imageInfoLabel_) {
    imageInfoLabel_ = std::make_shared<Label>();
    imageInfoLabel_->setFont(Font::system(12));
    imageInfoLabel_->setAlignment(TextAlignment::kCenter);
    imageInfoLabel_->setBackgroundColor(white(1, 0.5));
    imageInfoLabel_->setCornerRadius(5);
    imageInfoLabel_->setClipsToBounds(true);
    addSubview(imageInfoLabel_);
  }
  // Kilobytes are cut here and not rounded.
  const qint64 size = picture->size(), kilobyte = 1024;
  const bool isKilobytes = size >= kilobyte && size < kilobyte * kilobyte;
  imageInfoLabel_->setText(localized("原图大小") +
                           text::getUnitOfSize(quint64(isKilobytes ? size / kilobyte * kilobyte : size)));
  const double height = imageInfoLabel_->font().lineHeight();
  imageInfoLabel_->setFrame({frame::minX(*baseView_) + 6, frame::maxY(*baseView_) + 3,
                             textWidth(*imageInfoLabel_) + height / 2, height});
  imageInfoLabel_->setHidden(false);
}

void ChatTableViewCell::showSendFailButton() {
  constexpr double kSide = 30;
  if (!sendFailView_) {
    sendFailView_ = std::make_shared<Button>(QRectF(0, 0, kSide, kSide));
    sendFailView_->setImage(images::pngImageNamed("blue122/dialog_icon_1"));
    sendFailView_->setImageInsets({5, 5, 5, 5});  // easier to hit than to overlook
    sendFailView_->addAction(ControlEvent::kTouchUpInside, [this](Control&) { resend(); });
    addSubview(sendFailView_);
  }
  const double marks = audioDurationView_->isHidden() ? 0 : audioDurationView_->width() + kMarkGap;
  sendFailView_->setFrame(
      {frame::minX(*baseView_) - marks - kSide, baseView_->frame().center().y() - kSide / 2, kSide, kSide});
  sendFailView_->setHidden(false);
}

void ChatTableViewCell::updateAvatar() {
  if (!chatRecord_ || !chatRecord_->sender()) return;
  const auto* single = dynamic_cast<const SingleChatDetail*>(chatRecord_);
  if (single && single->usbLink() > 0) return;
  avatarView_->setImage(chatRecord_->sender()->avatar());
  if (!isMy_) updateAvatarStateWithChat(*chatRecord_);
}

void ChatTableViewCell::updateAvatarStateWithChat(const BaseChat& chat) {
  if (statusImageView_) statusImageView_->removeFromSuperview();
  const bool isSingle = dynamic_cast<const SingleChatDetail*>(&chat);
  statusImageView_ = isSingle && chat.sender() ? chat.sender()->statusImageView() : nullptr;
  if (!statusImageView_) return;
  const bool isAway = chat.sender()->state() == 1;
  const QPointF corner = avatarView_->frame().bottomRight() + (isAway ? QPointF(5, 3) : QPointF(8.5, 2));
  frame::setOrigin(*statusImageView_,
                   corner - QPointF(statusImageView_->width(), statusImageView_->height()));
  onTap(*statusImageView_, [this] { avatarPress(); });
  avatarView_->superview()->addSubview(statusImageView_);
}

void ChatTableViewCell::updateFileContentView() { baseView_->updateFileContentView(); }

void ChatTableViewCell::updateDown(const FileTranslation& file, int percent) {
  baseView_->updateDown(file, percent);
}

bool ChatTableViewCell::isOutdated() const {
  return chatRecord_ && (chatRecord_->state() ^ shownState_) & ~kChatStateUpdateProcess;
}

// Voice notes.

void ChatTableViewCell::voiceAnimation() {
  if (auto* mark = dynamic_cast<ImageView*>(baseView_->viewWithTag(SharpAngleView::kVoiceMarkTag))) {
    mark->startAnimating();
  }
}

void ChatTableViewCell::voiceStopAnimation() {
  if (auto* mark = dynamic_cast<ImageView*>(baseView_->viewWithTag(SharpAngleView::kVoiceMarkTag))) {
    mark->stopAnimating();
  }
}

void ChatTableViewCell::showAudioDuration(const FileTranslation& file, int seconds) {
  constexpr int kWidest = 60;
  if (seconds == 0 && !file.filePath().isEmpty()) {
    const QFileInfo path(file.absolutePath());
    const auto sound = PcmSound::read(path.path() + '/' + path.completeBaseName() + ".caf");
    if (sound && sound->duration() > 0) seconds = std::max(1, int(sound->duration()));
  }
  audioDurationView_->setText(QString::number(seconds) + "''");
  const double markWidth = textWidth(*audioDurationView_) + 20;
  QRectF bubble = baseView_->frame();
  const bool isOnRight = isMy_ && !baseView_->isYWDataLineFromPC();
  // The longer the note, the wider its bubble.
  bubble.setWidth(std::min(seconds, kWidest) * 115 / kWidest + 55);
  if (isOnRight) {
    bubble.moveRight(Phone::shared().size.width() - kMargin - kAvatarSide - kBubbleGap);
  }
  baseView_->setFrame(bubble);
  if (View* mark = baseView_->viewWithTag(SharpAngleView::kVoiceMarkTag)) {
    mark->setCenter({bubble.width() / 2, mark->center().y()});
  }
  const double x = isOnRight ? bubble.left() - kMarkGap - markWidth : bubble.right() + kMarkGap;
  const double height = audioDurationView_->height();
  audioDurationView_->setFrame({x, bubble.center().y() - height / 2, markWidth, height});
  audioDurationView_->setHidden(false);
}

void ChatTableViewCell::showAudioUnread(bool isUnread) {
  audioUnreadView_->setHidden(!isUnread);
  const double x = audioDurationView_->frame().right() + kMarkGap;
  frame::setOrigin(*audioUnreadView_, {x, baseView_->frame().center().y() - audioUnreadView_->height() / 2});
}

void ChatTableViewCell::showAudioTransmitIndicator() {
  if (!indicatoer_) {
    indicatoer_ = std::make_shared<Spinner>();
    addSubview(indicatoer_);
  }
  const double half = indicatoer_->width() / 2;
  const QRectF mark = audioDurationView_->frame();
  double x = mark.right() + kMarkGap + half;
  if (mark.left() < frame::minX(*baseView_)) {
    x = mark.left() - kMarkGap - half - (chatRecord_->state() & kChatStateFail ? 30 - kMarkGap : 0);
  } else if (!audioUnreadView_->isHidden()) {
    x += audioUnreadView_->width() + kMarkGap;
  }
  indicatoer_->setCenter({x, mark.center().y()});
  indicatoer_->startAnimating();
}

void ChatTableViewCell::hideAudioMarks() {
  audioDurationView_->setHidden(true);
  audioUnreadView_->setHidden(true);
}

// Touches.

void ChatTableViewCell::resend() {
  ask(delegate(), &ChatTableViewCellDelegate::chatTableViewCellResend, *this);
}

void ChatTableViewCell::avatarPress() {
  ask(delegate(), &ChatTableViewCellDelegate::chatTableViewCellAvatarPress, *this);
}

void ChatTableViewCell::imageViewPress(ImageView& view, FileTranslation& translation) {
  ask(delegate(), &ChatTableViewCellDelegate::chatTableViewCellImageView, *this, view, translation);
}

void ChatTableViewCell::locationPress(MapInfo& mapInfo) {
  ask(delegate(), &ChatTableViewCellDelegate::chatTableViewCellMapInfo, *this, mapInfo);
}

void ChatTableViewCell::detachTap() {
  if (!chatRecord_) return;
  const auto* single = dynamic_cast<const SingleChatDetail*>(chatRecord_);
  if (single && single->type() == 0) {
    ask(delegate(), &ChatTableViewCellDelegate::chatTableViewCellMediaPress, *this);
    return;
  }
  const auto files = chatRecord_->fileTranslations();
  if (files.isEmpty()) return;
  if (files.first()->type() == "amr") {
    ask(delegate(), &ChatTableViewCellDelegate::chatTableViewCellAudioPress, *this);
  } else if (files.first()->isOfflineFile()) {
    ask(delegate(), &ChatTableViewCellDelegate::chatTableViewCellFilePress, *this);
  }
}

void ChatTableViewCell::noNoticeButtonPress() {
  if (!chatRecord_) return;
  const BaseChat* conversation = chatRecord_->conversation();
  const auto partners = (conversation ? conversation : chatRecord_)->partners();
  if (!partners.isEmpty()) SingletonObject::getNoNoticeButtonSet().insert(partners.first()->personId());
  ask(delegate(), &ChatTableViewCellDelegate::chatTableViewCellDonotShowButton, *this);
}

// The menu.

void ChatTableViewCell::longPressHandle(GestureRecognizer& recognizer) {
  if (recognizer.state() != GestureRecognizer::kBegan) return;
  const auto screen = delegate().lock();
  if (!screen || !chatRecord_) return;
  if (avatarView_->pointInside(recognizer.location(avatarView_.get())) && screen->cellAvatarLongPress &&
      screen->cellCanAvatarAt && screen->cellCanAvatarAt()) {
    screen->cellAvatarLongPress(*this);
    return;
  }
  becomeFirstResponder();
  EditMenu& menu = EditMenu::shared();
  menu.hide(false);
  const auto mask = screen->chatTableViewCellLongPressResponseType;
  const int offered = mask ? mask(*this) : 0;
  std::vector<EditMenu::Item> items;
  for (const Command& command : commands()) {
    if (offered & command.bit && (*screen).*command.call) {
      items.push_back({localized(command.title), command.action});
    }
  }
  if (items.empty()) return;
  menu.setItems(std::move(items));
  menu.setTarget(baseView_->bounds(), *baseView_);
  menu.show();
  if (!menu.isVisible()) return;
  menuRecord_ = chatRecord_;
  baseView_->setIsBlink(true);
  menuHides_ = observe(EditMenu::kWillHide, [this](const Notification&) {
    menuRecord_ = nullptr;
    baseView_->setIsBlink(false);
  });
}

bool ChatTableViewCell::canPerformAction(const QString& action) const { return commandOf(action); }

void ChatTableViewCell::performAction(const QString& action) {
  if (const Command* command = commandOf(action)) ask(delegate(), command->call, *this);
}
