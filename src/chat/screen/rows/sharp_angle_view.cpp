#include "chat/screen/rows/sharp_angle_view.h"

#include "chat/screen/rows/bubble_layout.h"
#include "chat/screen/rows/bubble_text.h"
#include "chat/screen/rows/cell_image_view.h"
#include "chat/screen/rows/chat_location_view.h"
#include "chat/screen/rows/chat_table_view_cell.h"
#include "chat/screen/rows/file_cell_content_view.h"
#include "chat/screen/rows/map_pictures.h"
#include "chat/screen/rows/message_files.h"
#include "chat/screen/rows/qxr_progress_view.h"
#include "platform/base/files.h"
#include "platform/base/localized.h"
#include "platform/base/pictures.h"
#include "platform/views/controls/button.h"
#include "platform/views/touches/tap_gesture_recognizer.h"
#include "platform/views/tree/color.h"
#include "store/conversations/base_chat.h"
#include "store/conversations/chat_state.h"
#include "transfer/file_translation.h"
#include "utilities/emoticon_manager.h"
#include "utilities/images.h"
#include "utilities/theme.h"

#include <typeinfo>

namespace {

using Run = CellContentAttributes;

constexpr double kPictureCorner = 4;  // within the round bubble

// Labels outlive the screen that is on top, so they ask for it when a link is tapped.
std::weak_ptr<LinkLabelDelegate> linkDelegate() {
  static const auto forwarding = [] {
    auto delegate = std::make_shared<LinkLabelDelegate>();
    delegate->didSelectLink = [](LinkLabel& label, const LabelLink& link) {
      ask(std::weak_ptr<LinkLabelDelegate>(ChatTableViewCell::delegate()), &LinkLabelDelegate::didSelectLink,
          label, link);
    };
    return delegate;
  }();
  return forwarding;
}

class BubbleLabel final : public LinkLabel {
 public:
  BubbleLabel() {
    setFont(bubble_text::font());
    setStyle(bubble_text::style());
    setTextColor(palette::text());
    setLinkStyle({.color = bubble_text::linkColor()});
    delegate = linkDelegate();
  }
};

// At rest it shows its last picture, which has all the waves.
void showVoiceMark(ImageView& view, const QString& name) {
  static QHash<QString, std::shared_ptr<const AnimatedImage>> marks;
  auto& mark = marks[name];
  if (!mark)
    mark = AnimatedImage::decode(files::read(pictures::animationPath(name)).value_or(QByteArray()), 2);
  view.setImage(mark ? Image(mark->frames.back().image) : Image());
  view.setAnimation(mark);
}

// Null when no bar is to be shown. A missing thumbnail is asked for, where that is allowed.
std::optional<int> pictureProgress(const FileTranslation& file, bool hasThumb, bool canDown) {
  const auto state = file.state();
  const bool isFetched = !hasThumb && message_files::followFetching(file);
  if (state & kChatStateThumbWaiting && !isFetched)
    message_files::clearStaleState(file, kChatStateThumbWaiting);
  if (isFetched) return 0;
  if (state & kChatStateSend) {
    if (state & (kChatStateFileTransmited | kChatStateFail) || !message_files::isComplete(file)) return {};
    return QXRProgressView::percentOf(file.offset(), file.size());
  }
  // One that was fetched before may have been cleaned away since; a tap brings it back.
  if (hasThumb || !canDown || state & (kChatStateThumbTransmited | kChatStateThumbFail | kChatStateDelete) ||
      !message_files::mayFetchUnasked()) {
    return {};
  }
  message_files::fetchThumbnail(file);
  return 0;
}

// Answers whether the note is on its way.
bool fetchVoiceIfNeeded(const FileTranslation& file, bool isMy, bool canDown) {
  const auto state = file.state();
  if (message_files::isBeingFetched(file)) return !(state & kChatStateDelete);
  if (isMy) return false;
  if (state & kChatStateFileStarted && !(state & kChatStateFileTransmited)) {
    message_files::clearStaleState(file, kChatStateFileStarted);
  } else if (state & kChatStateFileStarted) {
    return false;
  }
  if (!canDown || state & kChatStateDelete || !message_files::mayFetchUnasked()) return false;
  message_files::fetchVoice(file);
  return true;
}

}  // namespace

SharpAngleView::SharpAngleView(bool isMy, bool hasNoticeButton)
    : SharBaseView({}, isMy, hasNoticeButton), senderNameLabel_(std::make_shared<Label>()) {
  senderNameLabel_->setFont(Font::system(14));
  senderNameLabel_->setHidden(true);
  addSubview(senderNameLabel_);
}

SharpAngleView::~SharpAngleView() = default;

template <class T>
std::shared_ptr<T> SharpAngleView::takeView() {
  std::shared_ptr<T> view;
  const auto found = std::ranges::find_if(reusable_, [](const auto& kept) {
    const View& candidate = *kept;
    return typeid(candidate) == typeid(T);
  });
  if (found != reusable_.end()) {
    view = std::static_pointer_cast<T>(*found);
    reusable_.erase(found);
    view->setHidden(false);
  } else {
    view = std::make_shared<T>();
    addSubview(view);
  }
  inUsing_.push_back(view);
  return view;
}

void SharpAngleView::stopAnimating() {
  for (const auto& view : inUsing_) {
    if (auto* picture = dynamic_cast<ImageView*>(view.get())) picture->stopAnimating();
  }
}

void SharpAngleView::clear() {
  setIsBlink(false);
  stopAnimating();
  baseChat_ = nullptr;
  senderNameLabel_->setHidden(true);
  for (const auto& view : inUsing_) {
    view->setHidden(true);
    view->setTag(0);
    if (auto* picture = dynamic_cast<CellImageView*>(view.get())) picture->removeDownProgress();
    reusable_.push_back(view);
  }
  inUsing_.clear();
}

void SharpAngleView::updateSharpAngleView(BaseChat& chat, const CellAttributes& attributes, bool isMy,
                                          bool isYWDataLineFromPC) {
  setIsMy(isMy);
  setIsYWDataLineFromPC(isYWDataLineFromPC);
  baseChat_ = &chat;
  setFrame(attributes.contentFrame);
  bool hasVoice = false, canOpen = false;
  // The first line begins a gap further in than what else opens a line: in the bubble all stand flush.
  const double start = bubble_layout::startOfContent(isMy && !isYWDataLineFromPC);
  double shift = 0;
  for (Run run : attributes.contentAttributes) {
    if (run.type == Run::kSenderName) {
      run.rect.translate(bubble_layout::kGap, 0);
    } else {
      if (run.rect.left() == start) shift = bubble_layout::kGap;
      run.rect.translate(shift, 0);
    }
    switch (run.type) {
      case Run::kText:
        updateText(run);
        break;
      case Run::kVoice:
        updateVoice(run, attributes.audioDuration);
        hasVoice = canOpen = true;
        break;
      case Run::kPicture:
        updatePicture(run);
        break;
      case Run::kEmoticon:
        updateEmoticon(run);
        break;
      case Run::kSenderName:
        senderNameLabel_->setHidden(false);
        senderNameLabel_->setTextColor(ThemeManager::themeChatRecordColor());
        senderNameLabel_->setText(run.content);
        senderNameLabel_->setFrame(run.rect);
        break;
      case Run::kFile:
        updateFile(run);
        canOpen = true;
        break;
      case Run::kCall:
        canOpen = true;
        break;
      case Run::kVideoCall:
        break;
      case Run::kLocation:
        updateLocation(run);
        break;
    }
  }
  if (!hasVoice && cell_) cell_->hideAudioMarks();
  updateTap(canOpen);
  updateNoticeButton();
}

void SharpAngleView::updateText(const Run& run) {
  const auto label = takeView<BubbleLabel>();
  label->setFrame(run.rect);
  label->setText(run.content);
  std::vector<LabelLink> links;
  for (const TextLink& link : run.linksArray) {
    const bool isPhone = link.kind == TextLink::Kind::kPhoneNumber;
    links.push_back({.range = {link.location, link.length},
                     .target = link.target,
                     .kind = isPhone ? LabelLink::Kind::kPhoneNumber : LabelLink::Kind::kAddress});
  }
  label->addLinks(links);
}

void SharpAngleView::updateEmoticon(const Run& run) {
  const auto view = takeView<ImageView>();
  view->setFrame(run.rect);
  view->setImage({});  // it may have been a voice mark
  EmoticonManager::shareManager().loadEmoticon(run.content, *view);
  view->startAnimating();
}

void SharpAngleView::updatePicture(const Run& run) {
  const auto view = takeView<CellImageView>();
  view->translation = run.translation;
  view->setFrame(run.rect);
  const QImage thumb = images::cacheImageAndWaitWithIdentifier(run.translation->absoluteThumbPath(), {});
  const auto progress = pictureProgress(*run.translation, !thumb.isNull(), canDown_);
  if (progress) view->updateDownProgress(*progress);
  const bool isMissing = !progress && (run.translation->state() & (kChatStateThumbFail | kChatStateDelete) ||
                                       !message_files::isUserOnline());
  view->setContentMode(thumb.isNull() ? ContentMode::kAspectFit : ContentMode::kScaleToFill);
  view->setImage(!thumb.isNull()
                     ? Image(thumb)
                     : images::pngImageNamed(isMissing ? "blue122/dialogue_img_no" : "blue122/dialogue_img"));
  if (!view->gestureRecognizers().empty()) return;
  view->setCornerRadius(kPictureCorner);
  view->setClipsToBounds(true);
  view->setUserInteractionEnabled(true);
  const auto tap = std::make_shared<TapGestureRecognizer>();
  tap->addAction([this](GestureRecognizer& recognizer) {
    auto* pressed = static_cast<CellImageView*>(recognizer.view());
    if (cell_ && pressed->translation) cell_->imageViewPress(*pressed, *pressed->translation);
  });
  view->addGestureRecognizer(tap);
}

void SharpAngleView::updateVoice(const Run& run, int audioDuration) {
  const auto view = takeView<ImageView>();
  view->setTag(kVoiceMarkTag);
  view->setFrame(run.rect);
  const FileTranslation& file = *run.translation;
  const bool isComplete = message_files::isComplete(file);
  if (isComplete) {
    const QString name =
        isMy() ? QString("blue122/dialogue_voice_R@2x.gif") : themeFolder() + "/dialogue_voice_L@2x.gif";
    showVoiceMark(*view, name);
  } else {
    view->setImage(
        images::pngImageNamed(isMy() ? "blue122/dialogue_voice_no_R" : "blue122/dialogue_voice_no_L"));
  }
  view->stopAnimating();
  if (!cell_) return;
  cell_->showAudioDuration(file, audioDuration);
  cell_->showAudioUnread(!isMy() && file.unRead());
  if (!isComplete && fetchVoiceIfNeeded(file, isMy(), canDown_)) cell_->showAudioTransmitIndicator();
}

void SharpAngleView::updateDown(const FileTranslation& file, int percent) {
  for (const auto& view : inUsing_) {
    auto* picture = dynamic_cast<CellImageView*>(view.get());
    if (picture && picture->translation == &file) return picture->updateDownProgress(percent);
  }
}

void SharpAngleView::updateFile(const Run& run) {
  const auto view = takeView<FileCellContentView>();
  view->setFrame(run.rect);
  view->setupWithFileTranslation(*run.translation, isMy());
}

void SharpAngleView::updateFileContentView() {
  const auto files = baseChat_ ? baseChat_->fileTranslations() : QList<FileTranslation*>();
  if (files.isEmpty()) return;
  for (const auto& view : inUsing_) {
    if (auto* box = dynamic_cast<FileCellContentView*>(view.get())) {
      box->setupWithFileTranslation(*files.first(), isMy());
    }
  }
}

void SharpAngleView::updateLocation(const Run& run) {
  const auto view = takeView<ChatLocationView>();
  view->setFrame(run.rect);
  const QImage map = images::cacheImageAndWaitWithIdentifier(map_pictures::pathOf(*run.mapInfo), {});
  view->setMapInfo(run.mapInfo, map);
  if (map.isNull()) {
    map_pictures::downloadLocationThumbIfNeeded(*run.mapInfo, [cell = weak(cell_)] {
      const auto kept = cell.lock();
      if (kept) ask(ChatTableViewCell::delegate(), &ChatTableViewCellDelegate::refreshLocationCell, *kept);
    });
  }
  if (!view->gestureRecognizers().empty()) return;
  view->setCornerRadius(kPictureCorner);
  view->setClipsToBounds(true);
  const auto tap = std::make_shared<TapGestureRecognizer>();
  tap->addAction([this](GestureRecognizer& recognizer) {
    auto* pressed = static_cast<ChatLocationView*>(recognizer.view());
    if (cell_ && pressed->mapInfo()) cell_->locationPress(*pressed->mapInfo());
  });
  view->addGestureRecognizer(tap);
}

void SharpAngleView::updateTap(bool isWanted) {
  if (!tapGesture_ && isWanted) {
    tapGesture_ = std::make_shared<TapGestureRecognizer>();
    tapGesture_->addAction([this](GestureRecognizer&) {
      if (cell_) cell_->detachTap();
    });
    addGestureRecognizer(tapGesture_);
  }
  if (tapGesture_) tapGesture_->setEnabled(isWanted);
}

void SharpAngleView::updateNoticeButton() {
  if (!hasNoticeButton()) {
    if (noNoticeButton_) noNoticeButton_->removeFromSuperview();
    return;
  }
  if (!noNoticeButton_) {
    noNoticeButton_ = std::make_shared<Button>();
    noNoticeButton_->setTitle(localized("noNoticeTitle"));
    noNoticeButton_->setFont(Font::system(13));
    noNoticeButton_->addAction(ControlEvent::kTouchUpInside, [this](Control&) {
      if (cell_) cell_->noNoticeButtonPress();
    });
  }
  constexpr double kHeight = 25;
  noNoticeButton_->setFrame({6, height() - kHeight, width() - 6, kHeight});
  noNoticeButton_->setEnabled(buttonCanPress());
  noNoticeButton_->setTitleColor(buttonCanPress() ? ThemeManager::themeTextColor() : rgb(57, 94, 123));
  if (noNoticeButton_->superview() != this) addSubview(noNoticeButton_);
}
