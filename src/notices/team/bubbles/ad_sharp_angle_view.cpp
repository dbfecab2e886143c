#include "notices/team/bubbles/ad_sharp_angle_view.h"

#include "chat/screen/rows/bubble_text.h"
#include "notices/team/ad_link.h"
#include "notices/team/bubbles/ad_full_picture.h"
#include "platform/base/delegate.h"
#include "platform/base/localized.h"
#include "platform/device/sound/audio_player.h"
#include "platform/views/touches/tap_gesture_recognizer.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/window.h"
#include "transfer/web_cache/view_file_loader.h"
#include "transfer/web_cache/web_pictures.h"
#include "ui_kit/alerts/alert_view_util.h"
#include "ui_kit/alerts/link_offer.h"
#include "utilities/amr_codec.h"
#include "utilities/emoticon_manager.h"
#include "utilities/images.h"

AdSharpAngleView::AdSharpAngleView(bool isMy, bool hasNoticeButton)
    : AdSharBaseView(isMy),
      contentImageView_(std::make_shared<ImageView>()),
      imageSizeLabel_(std::make_shared<Label>()),
      senderNameLabel_(std::make_shared<Label>()),
      hasNoticeButton_(hasNoticeButton),
      tapGesture_(std::make_shared<TapGestureRecognizer>()) {
  imageSizeLabel_->setFont(Font::system(14));
  imageSizeLabel_->setTextColor(white(2 / 3.0));
  senderNameLabel_->setFont(Font::system(14));
  senderNameLabel_->setTextColor(Qt::red);
  addSubview(senderNameLabel_);
  addSubview(contentImageView_);
  addSubview(imageSizeLabel_);
  tapGesture_->addAction([this](GestureRecognizer&) {
    if (tapped_) tapped_();
  });
  addGestureRecognizer(tapGesture_);
  links_.didSelectLink = [](LinkLabel& label, const LabelLink& link) {
    link_offer::show(link, label.text(), [](const QString& address) { postAdLink(address); });
  };
  clear();
}

void AdSharpAngleView::clear() {
  for (const auto& view : subviews()) view->setHidden(true);
  for (const auto& emoticon : emoticons_) emoticon->setAnimation(nullptr);
  view_file_loader::cancelCurrentImageLoad(contentImageView_);
  contentImageView_->setAnimation(nullptr);
  avPlayer_ = nullptr;
  tapped_ = nullptr;
  tapGesture_->setEnabled(false);
}

template <class Run>
Run& AdSharpAngleView::nextOf(std::vector<std::shared_ptr<Run>>& pool) {
  const auto free = std::ranges::find_if(pool, [](const auto& view) { return view->isHidden(); });
  const auto view = free != pool.end() ? *free : pool.emplace_back(std::make_shared<Run>());
  addSubview(view);
  view->setHidden(false);
  return *view;
}

void AdSharpAngleView::setSenderName(const AdCellContentAttributes& run) {
  senderNameLabel_->setHidden(false);
  senderNameLabel_->setFrame(run.rect);
  senderNameLabel_->setText(run.content);
}

void AdSharpAngleView::update(const AdCellAttributes& layout, bool isMy) {
  clear();
  setIsMy(isMy);
  setFrame(layout.contentFrame);
  if (!noNoticeButton) return;
  if (hasNoticeButton_) return noNoticeButton->setHidden(false);
  noNoticeButton->removeFromSuperview();
}

void AdSharpAngleView::updateSharpAngleView(const AdCellAttributes& layout, bool isMy) {
  update(layout, isMy);
  for (const AdCellContentAttributes& run : layout.contentAttributes) {
    if (run.type == AdCellContentAttributes::kText) showText(run);
    if (run.type != AdCellContentAttributes::kEmoticon) continue;
    ImageView& view = nextOf(emoticons_);
    view.setFrame(run.rect);
    EmoticonManager::shareManager().loadAndCacheGif(EmoticonManager::emoticonPathWithName(run.content), view);
  }
}

void AdSharpAngleView::showText(const AdCellContentAttributes& run) {
  LinkLabel& label = nextOf(labels_);
  label.delegate = delegateOf(this, &AdSharpAngleView::links_);
  label.setFont(bubble_text::font());
  label.setStyle(bubble_text::style());
  label.setNumberOfLines(0);
  label.setLinkStyle({.color = bubble_text::linkColor()});
  label.setUserInteractionEnabled(true);
  label.setFrame(run.rect);
  label.setText(run.content);
  for (const TextLink& link : run.linksArray) {
    const bool isNumber = link.kind == TextLink::Kind::kPhoneNumber;
    label.addLink({{link.location, link.length},
                   link.target,
                   isNumber ? LabelLink::Kind::kPhoneNumber : LabelLink::Kind::kAddress});
  }
}

void AdSharpAngleView::updateSharpAngleView2(const AdCellAttributes& layout, bool isMy) {
  update(layout, isMy);
  const AdCellContentAttributes run = layout.contentAttributes.value(0);
  if (run.type == AdCellContentAttributes::kPicture && layout.isMenuMsg) showPicture(run);
  if (run.type == AdCellContentAttributes::kVoice) fetchVoice(run);
  tapGesture_->setEnabled(true);
}

void AdSharpAngleView::showPicture(const AdCellContentAttributes& run) {
  contentImageView_->setHidden(false);
  contentImageView_->setFrame(run.rect);
  web_pictures::show(contentImageView_, run.content, images::pngImageNamed("colleague_img"));
  imageSizeLabel_->setHidden(false);
  imageSizeLabel_->setText(localized("原图大小") + QString::number(run.size / 1024) + "KB");
  imageSizeLabel_->sizeToFit();
  imageSizeLabel_->setFrame({run.rect.x() - 20, run.rect.bottom() + 15, imageSizeLabel_->width(), 15});
  tapped_ = [this] {
    postNotification("kMessagesTouchDown");
    if (window()) AdFullPicture::show(contentImageView_->image(), *window());
  };
}

// What is kept of a voice note are its plain samples.
void AdSharpAngleView::fetchVoice(const AdCellContentAttributes& run) {
  contentImageView_->setHidden(false);
  contentImageView_->setFrame({width() / 2 - 9, 15, 18, 16});
  EmoticonManager::shareManager().loadAndCacheGif(":/animations/load.gif", *contentImageView_);
  view_file_loader::setFileWithURL(
      contentImageView_, run.content, contentImageView_->image(),
      {.completed = [this](const LMWebFileManager::Result& result) { showVoice(result); },
       .changeObj = [](const QByteArray& data) -> std::any {
         return PcmSound::decode(data) ? data : amr::decodeAmrToWave(data);
       },
       .changeData = [](const std::any& sound) { return std::any_cast<QByteArray>(sound); }});
}

void AdSharpAngleView::showVoice(const LMWebFileManager::Result& result) {
  const auto* sound = std::any_cast<QByteArray>(&result.object);
  avPlayer_ = sound ? AudioPlayer::withData(*sound) : nullptr;
  contentImageView_->setAnimation(nullptr);
  if (avPlayer_) {
    std::vector<QImage> frames;
    for (int i = 1; i <= 5; ++i)
      frames.push_back(images::pngImageNamed(QString("frame-%1").arg(i)).toQImage(2));
    contentImageView_->setAnimationImages(frames, 0.8);
    contentImageView_->setImage(frames.front());
    contentImageView_->setFrame({width() / 2 - 10, 15, 19, 20});
    tapped_ = [this] {
      if (didPressVoice) didPressVoice();
    };
  } else {
    contentImageView_->setImage(images::pngImageNamed("dialogue_voice_no_L"));
    contentImageView_->setFrame({14, 15, 19, 20});
    setFrame({frame().topLeft(), QSizeF(40, height())});
    tapped_ = [] { AlertViewUtil::showAlertNoTitle(localized("语音不存在！")); };
  }
  if (didFetchVoice) didFetchVoice(avPlayer_ != nullptr);
}
