#include "feed/compose/circle_send_view_controller.h"

#include "api/accountx.h"
#include "api/router.h"
#include "api/singleton_object.h"
#include "directory/department.h"
#include "feed/compose/circle_send_action_bar.h"
#include "feed/compose/circle_send_display_bar.h"
#include "feed/compose/draft_pictures.h"
#include "feed/compose/draft_position.h"
#include "feed/feed_screens.h"
#include "platform/base/localized.h"
#include "platform/views/bars/navigation_item.h"
#include "platform/views/controls/button.h"
#include "platform/views/controls/key_buttons.h"
#include "platform/views/motion/animation.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/phone.h"
#include "store/account/mobile_privilege.h"
#include "store/feed/dong_tai_service.h"
#include "store/records/messages/at_info.h"
#include "ui_kit/alerts/alert_view_util.h"
#include "ui_kit/alerts/choice_sheet.h"
#include "ui_kit/navigation/bug_bar_button_item.h"
#include "ui_kit/navigation/way_back.h"
#include "ui_kit/people/contact_picker.h"
#include "ui_kit/status/hp_progress_hud.h"
#include "utilities/geometry.h"
#include "utilities/text.h"
#include "utilities/views.h"

#include <QKeyEvent>

namespace {
void showTooLong() { HPProgressHUD::showErrorWithStatus(localized("发布动态字数已达上限！")); }
}  // namespace

bool CircleSendViewController::checkMayPublish() {
  const MobilePrivilege* rights = Accountx::currentAccount()->mobilePriv();
  if (rights && rights->publishCircleNews()) return true;
  AlertViewUtil::showAlertNoTitle(localized("对不起，您没有发布动态权限，请与您的管理员联系。"));
  return false;
}

void CircleSendViewController::viewDidLoad() {
  ViewController::viewDidLoad();
  setTitle(localized("发表动态"));
  view()->setBackgroundColor(Qt::white);
  sendItem_ = std::make_shared<BugBarButtonItem>(localized("send"), [this](BarButtonItem&) { send(); });
  navigationItem()->setRightItem(sendItem_);
  key_buttons::confirmWith(sendItem_->button(), key_buttons::Text::kLong);

  scrollView_ = std::make_shared<ScrollView>(view()->bounds());
  scrollView_->setAlwaysBounceVertical(true);
  scrollView_->setAutoresizing(kFlexibleHeight);
  scrolling_.willBeginDragging = [this](ScrollView&) { setPanelShown(false); };
  scrollView_->setDelegate(delegateOf(this, &CircleSendViewController::scrolling_));
  view()->addSubview(scrollView_);

  pictures_ = std::make_shared<DraftPictures>(*this, view()->width());
  pictures_->didChange = [this] {
    valiteTextNum();
    fitText();
    // Below a long text they would be out of sight, and be chosen again.
    scrollView_->scrollRectToVisible(pictures_->imagesDisplayView->frame(), false);
  };
  scrollView_->addSubview(pictures_->imagesDisplayView);
  termination_ = observe(feed_screens::kWillTerminate, [this](const Notification&) { pictures_->discard(); });
  setupBars();
  setupText();
  placeBars();
}

void CircleSendViewController::setupText() {
  textView_->setFrame({5, 0, view()->width() - 10, 51});
  textView_->setFont(Font::system(15));
  textView_->setScrollEnabled(false);
  textView_->setPlaceholder(localized("分享您的快乐..."), white(0.5));
  scrollView_->addSubview(textView_);

  textAnswers_.shouldChangeText = [this](TextView&, TextRange range, const QString& text) {
    if (!mayGrow()) return false;
    if (emotionListView_ && field_.deleteWholeEmoticon(range, text)) {
      valiteTextNum();
      return false;
    }
    field_.willChange(range, text);
    return true;
  };
  textAnswers_.didChange = [this](TextView&) {
    field_.didChange();
    valiteTextNum();
  };
  textAnswers_.didChangeHeight = [this](TextView&) { fitText(); };
  textAnswers_.didChangeSelection = [this](TextView&) { fitText(); };
  textAnswers_.didBeginEditing = [this](TextView&) {
    setPanelShown(false);
    placeBars();
  };
  textAnswers_.didEndEditing = [this](TextView&) { placeBars(); };
  textView_->textDelegate = delegateOf(this, &CircleSendViewController::textAnswers_);

  emoticonAnswers_.didTouchEmotionListView = [this](const QString& token) {
    if (mayGrow()) field_.replace(textView_->selection(), token);
    valiteTextNum();
  };
  emoticonAnswers_.emoticonViewDeleteButtonPressed = [this] {
    field_.deleteBackwards(textView_->selection());
    valiteTextNum();
  };
}

void CircleSendViewController::setupBars() {
  const double width = view()->width();
  circleSendActionBar_ =
      std::make_shared<CircleSendActionBar>(QRectF(0, 0, width, CircleSendActionBar::kHeight));
  const auto when = [](Button& button, std::function<void()> action) {
    button.addAction(ControlEvent::kTouchUpInside, [action = std::move(action)](Control&) { action(); });
  };
  when(*circleSendActionBar_->photographButton, [this] { pictures_->addPicFromCamera(); });
  when(*circleSendActionBar_->albumButton, [this] { pictures_->addPicFromAlbum(); });
  when(*circleSendActionBar_->atButton, [this] { touchAt(); });
  when(*circleSendActionBar_->expressionButton, [this] {
    setPanelShown(!emotionListView_);
    if (!emotionListView_) textView_->becomeFirstResponder();
  });
  circleSendActionBar_->setAutoresizing(kFlexibleTopMargin);
  view()->addSubview(circleSendActionBar_);

  circleSendDisplayBar_ =
      std::make_shared<CircleSendDisplayBar>(QRectF(0, 0, width, CircleSendDisplayBar::kHeight));
  position_ = std::make_shared<DraftPosition>();
  position_->didChange = [this](const QString& text) { circleSendDisplayBar_->setPositionDataText(text); };
  circleSendDisplayBar_->touchPositionData = [this] { position_->touchPositionData(); };
  circleSendDisplayBar_->touchRecvDepts = [this] { touchRecvDepts(); };
  circleSendDisplayBar_->setAutoresizing(kFlexibleTopMargin);
  view()->addSubview(circleSendDisplayBar_);
}

void CircleSendViewController::viewWillAppear(bool animated) {
  ViewController::viewWillAppear(animated);
  SingletonObject::setCurrentController(ref(this));
  isLeaving_ = false;  // the question may have been answered while another screen lay above
  valiteTextNum();
  withoutAnimation([this] { placeBars(); });
  way_back::setCanDrag(*this, false);
  textView_->becomeFirstResponder();  // for those who write before the screen has slid in
}

void CircleSendViewController::viewDidAppear(bool animated) {
  ViewController::viewDidAppear(animated);
  position_->startMap();
}

void CircleSendViewController::viewWillDisappear(bool animated) {
  ViewController::viewWillDisappear(animated);
  SingletonObject::setCurrentController(nullptr);
  setPanelShown(false);
  way_back::setCanDrag(*this, true);
}

// The text.

bool CircleSendViewController::mayGrow() const {
  if (field_.realContent().size() <= kMostCharacters) return true;
  showTooLong();
  return false;
}

void CircleSendViewController::valiteTextNum() {
  sendItem_->setEnabled(!text::isNullString(textView_->text()) || pictures_->imagesDisplayView->count() > 0);
  if (textView_->text().size() <= kMostCharacters) return;
  field_.cut(kMostCharacters);
  showTooLong();
}

void CircleSendViewController::touchAt() {
  field_.pick(*this, localized("@人数最多支持10人！"),
              [this, range = textView_->selection()](const QList<Person*>& persons) {
                if (mayGrow()) field_.addAtPersons(persons, range);
              });
}

bool CircleSendViewController::keyPressed(const QKeyEvent& event) {
  if (event.key() != Qt::Key_Escape || !emotionListView_) return ViewController::keyPressed(event);
  setPanelShown(false);
  return true;
}

bool CircleSendViewController::holdsWork() const { return sendItem_ && sendItem_->isEnabled(); }

// Who may see it.

void CircleSendViewController::touchRecvDepts() {
  const auto choosing = [screen = weak(this)](bool isAll) {
    return [screen, isAll] {
      if (const auto kept = screen.lock()) isAll ? kept->setIsRecvAll(true) : kept->chooseDepts();
    };
  };
  choice_sheet::show({}, {{"全部联系人", choosing(true)}, {"组织结构", choosing(false)}});
}

void CircleSendViewController::chooseDepts() {
  router::pickDepartments({.superRecvDepts = recvDepts_,
                           .didConfirm = [screen = weak(this)](const QList<DirectoryNode*>& chosen) {
                             const auto kept = screen.lock();
                             if (!kept) return;
                             kept->recvDepts_ = chosen;
                             kept->setIsRecvAll(false);
                           }});
}

void CircleSendViewController::setIsRecvAll(bool isAll) {
  isRecvAll_ = isAll;
  isAll ? circleSendDisplayBar_->changeAll() : circleSendDisplayBar_->changeDept();
}

QString CircleSendViewController::recvDeptIds() const {
  QStringList ids;
  for (const DirectoryNode* node : recvDepts_) {
    if (const auto* department = dynamic_cast<const Department*>(node))
      ids << QString::number(department->deptId());
  }
  return ids.join(',');
}

// Sending and leaving.

void CircleSendViewController::send() {
  if (isLeaving_ || !checkMayPublish()) return;
  // Blanks alone are no text; mentions keep their places in them, which are then all 0.
  const QString content = field_.realContent();
  const bool isBlank = text::isNullString(content);
  QList<AtInfo> mentions = AtInfo::parseWithString(field_.atInfos());
  for (AtInfo& mention : mentions) mention.location = isBlank ? 0 : mention.location;
  const DongTai* post =
      DongTaiService::sendDongtai({.authorId = Accountx::currentAccount()->personId(),
                                   .atIds = AtInfo::convertToInfoStringWithAtInfos(mentions),
                                   .content = isBlank ? QString("") : content,
                                   .recvType = qint16(isRecvAll_ ? 0 : 1),
                                   .recvDeptIds = isRecvAll_ ? QString() : recvDeptIds(),
                                   .position = position_->position(),
                                   .data = pictures_->entries()});
  if (!post) return;  // it could not be stored, and the user has been told
  pictures_->handOver();
  leave();
  if (didSend) didSend();
}

QString CircleSendViewController::sbNavBackTitleForController(SBNavigationController&, ViewController&) {
  return localized("back");
}

bool CircleSendViewController::sbNavShouldPopViewControllerAnimated(SBNavigationController&, bool) {
  if (isLeaving_ || textView_->text().isEmpty()) return true;
  leaving_.clickedButton = [this](TQAlertView&, int index) {
    if (index == 1) leave();
  };
  AlertViewUtil::showAlertWithMessage(localized("返回后，已编辑的动态信息将被删除，是否返回？"),
                                      localized("prompt"), localized("cancel"),
                                      delegateOf(this, &CircleSendViewController::leaving_));
  return false;
}

void CircleSendViewController::leave() {
  isLeaving_ = true;
  way_back::pop(*this);
}

// Where things stand. A desktop's keyboard takes no room, so the caret may stay while the panel is open.

void CircleSendViewController::setPanelShown(bool isShown) {
  if (isShown == bool(emotionListView_)) return;
  circleSendActionBar_->setIsAlbumImage(!isShown);
  if (isShown) {
    emotionListView_ = EmotionListView::shared();
    emotionListView_->setDelegate(delegateOf(this, &CircleSendViewController::emoticonAnswers_));
    frame::setOrigin(*emotionListView_, {0, view()->height()});
    view()->addSubview(emotionListView_);
  } else {
    std::exchange(emotionListView_, nullptr)->removeFromSuperview();
  }
  views::mimicKeyboardAnimations([this] { placeBars(); });
}

void CircleSendViewController::placeBars() {
  const double keyboard = textView_->isEditing() ? Phone::shared().keyboardHeight : 0;
  if (emotionListView_) frame::setMaxY(*emotionListView_, view()->height());
  frame::setMaxY(*circleSendActionBar_,
                 view()->height() - (emotionListView_ ? emotionListView_->height() : keyboard));
  frame::setMaxY(*circleSendDisplayBar_, frame::minY(*circleSendActionBar_));
  frame::setHeight(*scrollView_, frame::minY(*circleSendDisplayBar_));
  fitText();
}

// The field is as high as its text, the pictures follow it, and the caret stays in view.
void CircleSendViewController::fitText() {
  const QMarginsF& insets = textView_->textInsets();
  frame::setHeight(*textView_,
                   std::ceil(textView_->usedSize().height() + insets.top() + insets.bottom()) + 24);
  textView_->setContentOffset({0, 0});
  frame::setY(*pictures_->imagesDisplayView, frame::maxY(*textView_));
  scrollView_->setContentSize({scrollView_->width(), frame::maxY(*pictures_->imagesDisplayView)});
  const QRectF caret = textView_->convert(textView_->caretRect(), scrollView_.get());
  scrollView_->scrollRectToVisible(caret.adjusted(0, -insets.top(), 0, insets.bottom()), false);
}
