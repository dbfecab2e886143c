#include "platform/device/web/web_view.h"

#include "platform/base/delegate.h"
#include "platform/base/files.h"
#include "platform/base/folders.h"
#include "platform/base/localized.h"
#include "platform/base/picture_reader.h"
#include "platform/base/turn.h"
#include "platform/device/desktop.h"
#include "platform/device/modules.h"
#include "platform/device/web/web_module.h"
#include "platform/views/controls/key_buttons.h"
#include "platform/views/controls/key_focus.h"
#include "platform/views/controls/spinner.h"
#include "platform/views/editing/edit_menu.h"
#include "platform/views/motion/sight.h"
#include "platform/views/scrolling/scroll_view.h"
#include "platform/views/text/label.h"
#include "platform/views/touches/long_press_gesture_recognizer.h"
#include "platform/views/touches/pan_gesture_recognizer.h"
#include "platform/views/touches/touch.h"
#include "platform/views/tree/application_notices.h"
#include "platform/views/tree/screen.h"
#include "platform/views/tree/window_stack.h"

#include <unistd.h>

#include <deque>
#include <QCryptographicHash>
#include <QDir>
#include <QGuiApplication>
#include <QInputMethod>
#include <QInputMethodEvent>
#include <QKeyEvent>
#include <QUuid>

namespace {

constexpr double kFailureSeconds = 3;
constexpr double kArrivalSeconds = 0.4;
constexpr double kChoosingStep = 0.1;
constexpr double kMarkingStart = 3;               // points; less is a click
constexpr double kDoubtSeconds = 60;              // less than any login lasts
constexpr double kLeavingSeconds = 300;           // for a letter with large files, on a slow line
constexpr std::size_t kMostLeftPages = 5;         // each takes as much memory as one that is seen
constexpr int kKeptPages = 50;                    // by the engine's history
constexpr double kPatienceSeconds = 0.2;          // with a page that hangs
constexpr double kReturnSeconds = 0.1;            // for which the key is down
constexpr double kArrowWay = 60, kPageWay = 0.9;  // points, and parts of what is in view
constexpr qsizetype kLongestHtml = 2'000'000;     // as an address, which is how the engine takes it

QHash<QString, QString>& offeredPictures() {
  static QHash<QString, QString> files;
  return files;
}

WebModule* startedModule = nullptr;
int timesForgotten = 0;

// Pages whose readers have written or sent something there and gone, the latest last.
struct LeftPage {
  std::unique_ptr<WebPage> page;
  Timer end;
};
std::deque<LeftPage>& leftPages() {
  static auto* const pages = new std::deque<LeftPage>();  // the engine ends before the program's own values
  return *pages;
}

// Whether a page can be left without a loss: nothing stands in its fields, also not where their place can't
// be seen, and it wouldn't ask its reader to stay.
const QString kHoldsNothing = R"((() => {
  const holds = page => {
    const parts = [...page.document.querySelectorAll('*')];
    return page.document.designMode == 'on' || parts.some(part => part.shadowRoot || (part.isContentEditable ?
      part.innerText.trim() || part.matches('img') :
      part.matches('textarea, input:not([type=checkbox i], [type=radio i])') && part.value != part.defaultValue)) ||
      Array.from({length: page.length}, (_, place) => page[place]).some(holds);
  };
  try {
    if (holds(window)) return false;
  } catch {  // a frame of another server
    return false;
  }
  const leaving = document.createEvent('BeforeUnloadEvent');
  leaving.initEvent('beforeunload', false, true);
  return dispatchEvent(leaving);
})())";

// Whether what stands there is of a kind. Editors are often frames that their page has built itself.
const QString kIsOfKind = R"((function isOfKind(page, x, y) {
  const part = page.elementFromPoint(x, y);
  // Beside and below the text of a letter there is only the page around it.
  if (part == page.documentElement) return page.body.matches('%3');
  if (part?.shadowRoot && part != page.host) return isOfKind(part.shadowRoot, x, y);
  if (!part?.contentDocument) return !!part?.matches('%3');
  const {left, top} = part.getBoundingClientRect();
  return isOfKind(part.contentDocument, x - left, y - top);
})(document, %1, %2))";
const QString kWritable = ":read-write", kText = ":read-write, [readonly]";

// As root, the engine would end the whole program for want of its sandbox.
bool mayStartEngine() { return geteuid() != 0 || qEnvironmentVariableIsSet("QTWEBENGINE_DISABLE_SANDBOX"); }

// Many files are called the same, and the reader is to see the name: each has a folder of its own.
QString placeFor(const QString& name) {
  const QDir folder(folders::temporary() + "/web-" + QUuid::createUuid().toString(QUuid::Id128));
  return folder.mkpath(".") ? folder.filePath(files::safeFileName(name)) : QString();
}

}  // namespace

// Until the page has told whether it takes a drag, nobody else does.
class WebView::Question : public GestureRecognizer {
 public:
  Question() {
    others_->shouldBeRequiredToFail = [](GestureRecognizer&, GestureRecognizer&) { return true; };
    delegate = others_;
  }
  void end() {
    if (numberOfTouches() > 0 && state() == kPossible) setState(kFailed);
  }

 private:
  void touchesMoved(Touch&) override {
    patience_ = Timer::once(kPatienceSeconds, [this] { end(); });
  }
  void touchesEnded(Touch&) override { end(); }
  void reset() override { patience_.stop(); }

  const std::shared_ptr<GestureDelegate> others_ = std::make_shared<GestureDelegate>();
  Timer patience_;
};

class WebView::RightPress : public LongPressGestureRecognizer {
  bool wantsTouch(const Touch& touch) const override { return touch.isSecondary(); }
};

WebView::WebView(const QRectF& frame)
    : View(frame),
      waiting_(std::make_shared<Spinner>()),
      failure_(std::make_shared<Label>()),
      question_(std::make_shared<Question>()),
      pan_(std::make_shared<PanGestureRecognizer>()),
      rightPress_(std::make_shared<RightPress>()) {
  addGestureRecognizer(question_);
  pan_->cancelsTouchesInView = false;
  addGestureRecognizer(pan_);
  rightPress_->addAction([this](GestureRecognizer& press) {
    if (!page_ || press.state() != GestureRecognizer::kBegan) return;
    pointedAt_ = press.location(this);
    page_->pressRightButton(*pointedAt_);
  });
  addGestureRecognizer(rightPress_);
  if (!startedModule && mayStartEngine()) modules::prepare(WebModule::kName);
  setBackgroundColor(Qt::white);
  setClipsToBounds(true);
  setTakesEveryClick(true);  // the page counts them itself
  setIrrevocable(true);      // a button of the page may stand where the row was that has called it
  failure_->setFont(Font::system(15));
  failure_->setTextColor(Qt::white);
  failure_->setAlignment(TextAlignment::kCenter);
  failure_->setBackgroundColor(QColor(0, 0, 0, 150));
  failure_->setCornerRadius(16);
  failure_->setHidden(true);
  addSubview(waiting_);
  addSubview(failure_);
  placeSigns();
}

// Where the reader is: the view may be many screens high, and a link stands anywhere on its page.
void WebView::placeSigns() {
  const double screen = fromScreen({}).y();
  const double top = std::max(screen, 0.0), bottom = std::min(screen + WebPage::kScreenHeight, height());
  const QPointF middle(width() / 2, (top + bottom) / 2);
  waiting_->setCenter(middle);
  failure_->setCenter(middle);
}

void WebView::showWaiting() {
  placeSigns();
  waiting_->startAnimating();
}

// What he has sent may still be on its way, and would be broken off with its page. A logout ends that, too.
WebView::~WebView() {
  if ((use() < WebUse::kSent && !sentFrom_) || openedAfter_ != timesForgotten) return;
  page_->mute();
  leftPages().push_back({std::move(page_), Timer::once(kLeavingSeconds, [] { leftPages().pop_front(); })});
  if (leftPages().size() > kMostLeftPages) leftPages().pop_front();
}

bool WebView::shouldLoad(const QUrl& url, WebNavigationType type) {
  if (!ask(delegate, &WebViewDelegate::shouldStartLoad, true, *this, url, type)) return false;
  if (hasRefused() && !page_->isRefusal()) {
    // Many look for it among what they have sent. Whoever sends something else does without.
    if (type == WebNavigationType::kLinkClicked) refused_->isPassed = true;
    if (type == WebNavigationType::kFormSubmitted) refused_.reset();
  }
  if (type == WebNavigationType::kFormSubmitted) {
    ask(delegate, &WebViewDelegate::didSendForm, *this);
    sentFrom_ = page_->place();
    // Nobody wants to have a password back.
    if (page_->asksForLogin()) uses_[pageAt(*sentFrom_)] = WebUse::kPressed;
  } else if (type != WebNavigationType::kOther) {
    sentFrom_.reset();
  }
  if (type != WebNavigationType::kLinkClicked || !QStringList{"mailto", "tel", "sms"}.contains(url.scheme()))
    return true;
  // Few desktops can call anybody, and where all write in a web mail, none may have a program for mails.
  desktop::openUrl(url.toString(QUrl::FullyEncoded), [view = weak(this)](bool isServed) {
    if (const auto own = view.lock(); own && !isServed) own->showFailure("没有可以打开此链接的程序");
  });
  return false;
}

void WebView::didSendInFrame() {
  ask(delegate, &WebViewDelegate::didSendForm, *this);
  const bool isLogin = hasRefused() && (page_->isRefusal() || refused_->loginInFrame == page_->place());
  if (use() != WebUse::kWritten) return;
  uses_[pageAt(page_->place())] = isLogin ? WebUse::kPressed : WebUse::kSent;
  if (isLogin) return;
  refused_.reset();
  doubt(page_->place());
}

bool WebView::openPage() {
  if (page_) return true;
  const Turn engine(typeid(WebPage), Turn::kForeign);
  auto* const module = mayStartEngine() ? modules::get<WebModule>() : nullptr;
  if (!module) return false;
  startedModule = module;
  // Delegates may drop the view while they hear of it.
  const auto held = [this](auto block) {
    return lifetime_.onMain([this, block](const auto&... arguments) {
      const auto self = ref(this);
      block(arguments...);
    });
  };
  WebPage::Receiver receiver;
  receiver.shouldLoad = [view = weak(this)](const QUrl& url, WebNavigationType type) {
    const auto self = view.lock();
    // Some pages send a letter only when its files have gone up.
    return self ? self->shouldLoad(url, type) : type == WebNavigationType::kFormSubmitted;
  };
  receiver.ledOnBeside = held([this] {
    if (clicked_) clicked_ = QUrl();
  });
  receiver.started = held([this] {
    isLoading_ = true;
    if (clicked_) clicked_ = QUrl();
    isUnfolded_ = false;
    failure_->setHidden(true);
    ask(delegate, &WebViewDelegate::didStartLoad, *this);
  });
  receiver.ended = held([this](const std::optional<WebError>& error) { didEndLoad(error); });
  receiver.painted = held([this](const QImage& picture, double top) {
    picture_ = picture;
    setNeedsDisplay();
    ask(delegate, &WebViewDelegate::didPaint, *this, top);
  });
  receiver.measured = held([this](double height) {
    // The page that is being left may tell its height once more while the next one is on its way.
    const bool isNew = std::exchange(contentHeight_, height) != height;
    if (isNew && height > 0) waiting_->stopAnimating();  // its pictures may take much longer
    if (isNew) ask(delegate, &WebViewDelegate::contentHeightDidChange, *this, contentHeight());
    sizePage();
  });
  receiver.editing = held([this](bool isEditing) { setEditing(isEditing); });
  receiver.focused = held([this](bool isFocused) { isFocused_ = isFocused; });
  receiver.reached = held([this](const QRectF& place) {
    bringIntoView({0, place.y(), width(), place.height()});
    if (const Screen* const screen = Screen::current())
      page_->standAt(place.bottomLeft(), screen->toDesktop(convert(place.bottomLeft(), nullptr)));
  });
  receiver.wantsFiles = held([this](bool mayBeSeveral) {
    desktop::chooseFiles(mayBeSeveral, lifetime_.onMain([this](const QStringList& files) {
      if (!files.isEmpty()) noteUse(WebUse::kWritten);  // many pages ask by a field that stands nowhere
      page_->give(files);
    }));
  });
  receiver.takesDrag = held([this](bool takesDrag) {
    takesDrag_ = takesDrag;
    if (takesDrag && !page_->isScrolledAside()) noteUse(WebUse::kPressed);
    question_->end();
  });
  receiver.held = held([this] { isChoosing_ = true; });
  receiver.used = held([this](WebUse use) {
    noteUse(use);
    if (use == WebUse::kWritten && isEditing_)
      bringIntoView(inputMethodQuery(Qt::ImCursorRectangle).toRectF());
  });
  receiver.sentInFrame = held([this] { didSendInFrame(); });
  receiver.refusedInFrame = held([this] {
    if (!refused_) return;
    refused_->doubt.stop();
    refused_->loginInFrame = page_->place();
  });
  receiver.unfolded = held([this](bool isUnfolded) { isUnfolded_ = isUnfolded; });
  receiver.pointedAt = held([this](bool hasWords, bool isWritable) {
    const auto place = std::exchange(pointedAt_, std::nullopt);
    if (!place || !becomeFirstResponder()) return;
    hasWords_ = hasWords;
    evaluate(kIsOfKind.arg(place->x()).arg(place->y()).arg(kWritable),
             [this, place, isWritable](const QString& answer) {
               isWritable_ = isWritable || answer == "true";
               constexpr double kHalfLine = 12;
               EditMenu::shared().setTarget({place->x(), place->y() - kHalfLine, 1, 2 * kHalfLine}, *this);
               EditMenu::shared().show();
             });
  });
  receiver.left = held([this](bool isForward) {
    const int key = isForward ? Qt::Key_Tab : Qt::Key_Backtab;
    if (isFirstResponder())
      WindowStack::shared().keyFocus().move(QKeyEvent(QEvent::KeyPress, key, Qt::NoModifier));
  });
  receiver.asked = held([this](const std::shared_ptr<WebDialog>& dialog) {
    ask(delegate, &WebViewDelegate::showDialog, *this, dialog);
  });
  receiver.placeForFile = [view = weak(this)](const QString& name) {
    const auto self = view.lock();
    const auto reader = self ? self->delegate.lock() : nullptr;
    return reader && reader->didFetchFile ? placeFor(name) : QString();
  };
  receiver.fetched =
      held([this](const QString& path) { ask(delegate, &WebViewDelegate::didFetchFile, *this, path); });
  // What moves in a page would go on moving for nobody.
  const auto follow = [this](const Notification&) { didMoveToWindow(); };
  absence_ = observe(kApplicationWillResignActiveNotification, follow);
  presence_ = observe(kApplicationDidBecomeActiveNotification, follow);
  openedAfter_ = timesForgotten;
  page_ = module->open(receiver, [](const QUrl& url) {
    const QString path = offeredPictures().value(url.path());
    return PictureReader(path).format().isEmpty() ? QString() : path;
  });
  sizePage();
  if (!sight::isSeen()) didMoveToWindow();
  return true;
}

void WebView::loadUrl(const QUrl& url) {
  if (!url.isValid() || (url.scheme() != "http" && url.scheme() != "https")) return failLater("不支持的网址");
  if (!openPage()) return failLater("无法显示网页");
  isLoading_ = true;
  const Turn engine(typeid(WebPage), Turn::kForeign);
  page_->load(url);
}

void WebView::loadHtml(const QString& html) {
  if (QUrl::toPercentEncoding(html).size() > kLongestHtml || !openPage()) return failLater("无法显示网页");
  isLoading_ = true;
  showWaiting();
  const Turn engine(typeid(WebPage), Turn::kForeign);
  // Without a document type a page is never lower than its view.
  page_->loadHtml(html.trimmed().startsWith("<!doctype", Qt::CaseInsensitive) ? html
                                                                              : "<!doctype html>" + html);
}

void WebView::loadHtmlOnArrival(const QString& html) {
  if (startedModule) return loadHtml(html);
  isLoading_ = true;
  showWaiting();
  arrival_ = Timer::once(kArrivalSeconds, [this, html] { loadHtml(html); });
}

void WebView::failLater(const QString& text) {
  lifetime_.onMain([this, text] {
    const auto self = ref(this);
    ask(delegate, &WebViewDelegate::didStartLoad, *this);
    didEndLoad(WebError{.text = text});
  })();
}

void WebView::didEndLoad(const std::optional<WebError>& error) {
  isLoading_ = false;
  waiting_->stopAnimating();
  if (!error) failure_->setHidden(true);
  if (error && !error->isCancelled) showFailure("无法显示网页");
  if (error) return ask(delegate, &WebViewDelegate::didFailLoad, *this, *error);
  noteRefusal();
  ask(delegate, &WebViewDelegate::didFinishLoad, *this);
}

// A link that fails leaves its page standing, which is to be read on.
void WebView::showFailure(const QString& text) {
  failure_->setText(localized(text));
  failure_->sizeToFit();
  failure_->setBounds({0, 0, failure_->width() + 32, 32});
  placeSigns();
  failure_->setHidden(false);
  if (contentHeight_ > 0) failureEnd_ = Timer::once(kFailureSeconds, [this] { failure_->setHidden(true); });
}

bool WebView::canGoBack() const { return page_ && page_->canGoBack(); }

bool WebView::goBack() {
  clicked_.reset();  // what led on may be clicked once more at once
  return page_ && page_->goBack();
}

void WebView::returnToRefused() {
  clicked_.reset();
  if (refused_->way.isEmpty()) {
    refused_->way = page_->returnTo(refused_->place);
  } else {
    page_->returnAgain(refused_->way);
  }
}

void WebView::noteRefusal() {
  const int place = page_->place();
  const bool isRefusal = page_->isRefusal();
  if (refused_ && place - refused_->place >= kKeptPages) refused_.reset();
  if (hasRefused() && (isRefusal || place > refused_->place)) return;
  if (isRefusal && refused_ && !isAnswer_ && page_->asksForLogin()) return refused_->doubt.stop();
  if (!hasRefused()) refused_.reset();
  const WebUse sentFrom = useAt(place - 1);
  if (isRefusal) {
    // A preview, for example, only goes on with what was written in the page before it.
    const bool wentOn = isAnswer_ && useAt(place - 2) == WebUse::kSent;
    if (wentOn || sentFrom >= WebUse::kSent) refused_ = {place - 1};
    return;
  }
  if (refused_ || (isAnswer_ && sentFrom == WebUse::kSent)) doubt(refused_ ? refused_->place : place - 1);
}

void WebView::doubt(int place) {
  if (!refused_) refused_ = {place};
  refused_->doubt = Timer::once(kDoubtSeconds, [this] { refused_.reset(); });
}

// In a list, a press may have opened a link on another screen.
bool WebView::isInUse() const { return holdsWriting() || (use() == WebUse::kPressed && isScrollEnabled_); }

bool WebView::holdsWriting() const {
  if (use() >= WebUse::kSent) return true;
  const auto shown = page_ ? uses_.lowerBound(page_->place()) : uses_.end();
  return std::find(uses_.begin(), shown, WebUse::kWritten) != shown;
}

void WebView::settleWriting() {
  if (use() < WebUse::kSent) return;
  evaluate(kHoldsNothing, [this, place = page_->place()](const QString& holdsNothing) {
    if (holdsNothing == "true" && page_->place() == place) uses_[pageAt(place)] = WebUse::kPressed;
  });
}

WebUse WebView::use() const { return page_ ? useAt(page_->place()) : WebUse::kRead; }

// What a frame has sent stands there no more once it has gone on.
WebUse WebView::useAt(int place) const {
  const int page = pageAt(place);
  const WebUse use = uses_.value(page);
  return use == WebUse::kSent && place != page ? WebUse::kPressed : use;
}

// Each page has told that it has come. What its menus, dialogs and frames lead to is the same page, though it
// has a place of its own.
int WebView::pageAt(int place) const {
  const auto next = uses_.upperBound(place);
  return next == uses_.begin() ? place : std::prev(next).key();
}

void WebView::noteUse(WebUse use) {
  const int shown = page_->place(), place = use == WebUse::kRead ? shown : pageAt(shown);
  if (use == WebUse::kRead) {  // a page that has just come
    if (sentFrom_ && useAt(*sentFrom_) == WebUse::kWritten) {
      uses_[pageAt(*sentFrom_)] = WebUse::kSent;
      uses_[*sentFrom_] = WebUse::kSent;
    }
    isAnswer_ = sentFrom_.has_value();
    sentFrom_.reset();
    uses_.removeIf([place](const auto& other) { return other.key() >= place; });
  }
  uses_[place] = std::max(uses_.value(place), use);
}

QUrl WebView::url() const { return page_ ? page_->url() : QUrl(); }
QString WebView::title() const { return page_ ? page_->title() : QString(); }

void WebView::evaluate(const QString& script, std::function<void(const QString&)> completion) {
  const auto answer = lifetime_.onMain([completion = std::move(completion)](const QString& result) {
    if (completion) completion(result);
  });
  page_ ? page_->evaluate(script, answer) : answer(QString());
}

QString WebView::offerPicture(const QString& path) {
  const QString name = QCryptographicHash::hash(path.toUtf8(), QCryptographicHash::Sha256).toHex().left(32);
  offeredPictures().insert(name, path);
  return QString("%1:%2").arg(WebModule::kPictureScheme, name);
}

bool WebView::isOffered(const QUrl& address) { return offeredPictures().contains(address.path()); }

void WebView::forgetVisits() {
  ++timesForgotten;
  leftPages().clear();
  offeredPictures().clear();
  if (startedModule) startedModule->forgetVisits();
}

// In a list, where the page hears of a touch only late, it takes no drag from those around it.
void WebView::setScrollEnabled(bool enabled) {
  isScrollEnabled_ = enabled;
  question_->setEnabled(enabled);
}

// A page in a list is as high as its content, and has nothing to scroll by itself.
void WebView::bringIntoView(const QRectF& place) const {
  constexpr double kAir = 8;
  auto* const list = isScrollEnabled_ ? nullptr : enclosing<ScrollView>();
  if (!list || place.height() <= 0) return;
  const QRectF onScreen = convert(place, nullptr);
  list->scrollRectToVisible(
      QRectF(list->fromScreen(onScreen.topLeft()), onScreen.size()).adjusted(0, -kAir, 0, kAir), false);
}

void WebView::draw(QPainter& painter) {
  painter.setRenderHint(QPainter::SmoothPixmapTransform);
  painter.drawImage(QRectF(QPointF(), picture_.deviceIndependentSize()), picture_);
  painter.setRenderHint(QPainter::SmoothPixmapTransform, false);
}

void WebView::sizeDidChange(const QSizeF& old) {
  View::sizeDidChange(old);
  placeSigns();
  sizePage();
}

// A view that follows its content begins low. Its page has a screen's height meanwhile, so that its first
// picture is all that the reader can see.
void WebView::sizePage() {
  const Turn engine(typeid(WebPage), Turn::kForeign);
  const double lowest = isScrollEnabled_ || contentHeight_ > 0 ? 0 : WebPage::kScreenHeight;
  if (page_) page_->setSize({width(), std::clamp(height(), lowest, kLargestContentHeight)});
}

void WebView::didMoveToWindow() {
  const Turn engine(typeid(WebPage), Turn::kForeign);
  if (page_) page_->setShown(window() && sight::isSeen());
}

void WebView::touchesBegan(Touch& touch) {
  pointedAt_.reset();  // a page may offer something of its own there
  isChoosing_ = isInWriting_ = isMarking_ = false;
  pressedAt_ = touch.location(this);
  if (touch.tapCount() == 1) clicked_ = url();
  if (page_) page_->touch(QEvent::TouchBegin, pressedAt_);
  if (touch.id() != Touch::kMouse) return;
  evaluate(kIsOfKind.arg(pressedAt_.x()).arg(pressedAt_.y()).arg(kText),
           [this](const QString& isWritable) { isInWriting_ = isWritable == "true"; });
}

void WebView::touchesMoved(Touch& touch) {
  if (!page_) return;
  const QPointF place = touch.location(this);
  if (isInWriting_ && (place - pressedAt_).manhattanLength() > kMarkingStart) mark();
  if (isMarking_) return page_->press(QEvent::MouseMove, place);
  if (!isChoosing_) return page_->touch(QEvent::TouchUpdate, place);
  chooseTo(touch.location());
  // Where it rests at the edge of a list, that goes on.
  choosing_ = Timer::repeating(kChoosingStep, [this, onScreen = touch.location()] { chooseTo(onScreen); });
}

// From here on the page takes what came down for the mouse.
void WebView::mark() {
  if (std::exchange(isMarking_, true)) return;
  page_->touch(QEvent::TouchCancel, pressedAt_);
  page_->press(QEvent::MouseButtonPress, pressedAt_);
}

void WebView::chooseTo(const QPointF& onScreen) {
  const QPointF place = fromScreen(onScreen);
  page_->chooseTo(place);
  bringIntoView({place, QSizeF(1, 1)});
}

void WebView::touchesEnded(Touch& touch) {
  takesDrag_ = isChoosing_ = false;
  choosing_.stop();
  if (!page_) return;
  becomeFirstResponder();
  if (isInWriting_ && QGuiApplication::keyboardModifiers() & Qt::ShiftModifier) mark();
  if (std::exchange(isMarking_, false)) return page_->press(QEvent::MouseButtonRelease, touch.location(this));
  // Return leads into the page, where it would press whatever lies in the middle. Tab goes on from there.
  // The second click of a double one on a link may meet a button of the page that this has led to. A form may
  // lead to its own address, and what is only a button often to "#".
  const QUrl url = page_->url();
  const bool isSecond = touch.tapCount() == 2 && clicked_;
  const bool hasLedOn =
      isSecond && !(url.matches(*clicked_, QUrl::RemoveFragment) && url.fragment() == clicked_->fragment());
  const bool isForOther = touch.id() == Touch::kByKey || hasLedOn;
  page_->touch(isForOther ? QEvent::TouchCancel : QEvent::TouchEnd, touch.location(this));
}

void WebView::touchesCancelled(Touch& touch) {
  takesDrag_ = isChoosing_ = false;
  choosing_.stop();
  if (!page_) return;
  if (std::exchange(isMarking_, false)) return page_->press(QEvent::MouseButtonRelease, touch.location(this));
  page_->touch(QEvent::TouchCancel, touch.location(this));
}

// To the right one goes back, unless the page itself can go there, or would take along what has been ticked,
// drawn or written. Up and down, a list moves its pages, but not while words are being chosen there.
bool WebView::gestureRecognizerShouldBegin(GestureRecognizer& recognizer) {
  if (&recognizer != pan_.get()) return true;
  if (!page_) return false;
  if (isChoosing_ || isInWriting_) return true;
  const QPointF way = pan_->translation(this);
  const bool isKept = takesDrag_ || isInUse();
  if (!isScrollEnabled_) return isKept && std::abs(way.x()) > std::abs(way.y());
  return isKept || way.x() < std::abs(way.y()) || page_->isScrolledAside();
}

bool WebView::wheelTurned(const Wheel& wheel) {
  if (!page_ || !(isScrollEnabled_ || isUnfolded_) || wheel.magnification != 1) return false;
  page_->scroll(fromScreen(wheel.location), wheel.delta);
  return true;
}

std::vector<QRectF> WebView::pressPlaces() const {
  return page_ && (isScrollEnabled_ || isFirstResponder()) ? std::vector{bounds()} : std::vector<QRectF>();
}

bool WebView::walk(Qt::Key key) {
  if (!page_ || !isScrollEnabled_ || key == Qt::Key_Left || key == Qt::Key_Right) return false;
  const bool isBack = key == Qt::Key_Up || key == Qt::Key_PageUp || key == Qt::Key_Home;
  const double way = key == Qt::Key_Up || key == Qt::Key_Down    ? kArrowWay
                     : key == Qt::Key_Home || key == Qt::Key_End ? contentHeight_
                                                                 : height() * kPageWay;
  page_->scroll(bounds().center(), {0, isBack ? way : -way});
  return true;
}

bool WebView::keyPressed(const QKeyEvent& event) {
  const bool isCopying = event.matches(QKeySequence::Copy) || event.matches(QKeySequence::SelectAll);
  // Who writes may only want to be rid of what the page proposes.
  const bool isBack = key_buttons::leadsBack(event);
  const bool isLeaving = isBack && use() < WebUse::kSent && !std::exchange(isUnfolded_, false);
  const bool isForField = isFocused_ && event.key() != Qt::Key_PageUp && event.key() != Qt::Key_PageDown;
  const bool isTab = event.key() == Qt::Key_Tab || event.key() == Qt::Key_Backtab;
  const bool isReturn = event.key() == Qt::Key_Return || event.key() == Qt::Key_Enter;
  const bool isForLink = isTab || isReturn;
  if (!page_ || isLeaving ||
      !(isScrollEnabled_ || isEditing_ || isForField || isForLink || isUnfolded_ || isCopying || isBack))
    return View::keyPressed(event);
  // The page tells of what is written, too, but not where its editor is a frame that it has built itself.
  const bool isOnlyMoving = event.text().isEmpty() || isCopying || isBack || isTab;
  if (isEditing_ && !isOnlyMoving) noteUse(WebUse::kWritten);
  const auto copy = [&event](QEvent::Type type) {
    return std::make_unique<QKeyEvent>(type, event.key(), event.modifiers(), event.nativeScanCode(),
                                       event.nativeVirtualKey(), event.nativeModifiers(), event.text());
  };
  releaseKey();
  page_->send(*copy(QEvent::KeyPress));
  // One that has gone on in its place may have left there what was written.
  if (isBack && pageAt(page_->place()) != page_->place()) settleWriting();
  release_ = copy(QEvent::KeyRelease);
  // Many pages close a question right after Return has been pressed. Released at once, the key would still
  // reach it, and answer it a second time.
  if (!isReturn) {
    releaseKey();
  } else {
    returnEnd_ = Timer::once(kReturnSeconds, [this] { releaseKey(); });
  }
  return true;
}

void WebView::releaseKey() {
  if (const auto release = std::exchange(release_, nullptr); release && page_) page_->send(*release);
}

bool WebView::canPerformAction(const QString& action) const {
  if (action == EditMenu::kCopy) return hasWords_;
  if (action == EditMenu::kCut) return hasWords_ && isWritable_;
  if (action == EditMenu::kPaste) return isWritable_;  // pictures, too
  return action == EditMenu::kSelectAll;
}

// The page knows them by their keys.
void WebView::performAction(const QString& action) {
  const QMap<QString, Qt::Key> keys{{EditMenu::kCopy, Qt::Key_C},
                                    {EditMenu::kCut, Qt::Key_X},
                                    {EditMenu::kPaste, Qt::Key_V},
                                    {EditMenu::kSelectAll, Qt::Key_A}};
  const Qt::Key key = keys.value(action);
  keyPressed(QKeyEvent(QEvent::KeyPress, key, Qt::ControlModifier, QChar(key - Qt::Key_A + 1)));
}

void WebView::setEditing(bool isEditing) {
  if (isEditing == isEditing_) return TextInput::changed();
  // The screen asks for the input method when somebody becomes first responder.
  const bool wasFirst = isFirstResponder() && resignFirstResponder();
  isEditing_ = isEditing;
  if (wasFirst) becomeFirstResponder();
}

void WebView::inputMethodEvent(QInputMethodEvent& event) {
  if (isForgetting_) return;
  composition_ = event.preeditString();
  if (!event.commitString().isEmpty() || !event.preeditString().isEmpty()) noteUse(WebUse::kWritten);
  page_->send(event);
  if (event.commitString().isEmpty()) return;
  // Input methods keep the keys for themselves, and many pages look at a field only when one is released.
  QKeyEvent released(QEvent::KeyRelease, Qt::Key_unknown, Qt::NoModifier);
  page_->send(released);
}

QVariant WebView::inputMethodQuery(Qt::InputMethodQuery query) const {
  return page_->inputMethodQuery(query);
}

// A page keeps what is being composed where it stands when another field is clicked, but tells no input
// method, which would write it into that one as well. Some commit at a reset what they are to forget.
void WebView::finishComposition() {
  if (composition_.isEmpty()) return;
  QInputMethodEvent event;
  event.setCommitString(composition_);
  isForgetting_ = true;
  QGuiApplication::inputMethod()->reset();
  isForgetting_ = false;
  inputMethodEvent(event);
}
