#include "platform/device/web/module/hidden_view.h"

#include "platform/device/web/module/engine_page.h"

#include <QApplication>
#include <QInputMethodQueryEvent>
#include <QPointer>
#include <QScreen>
#include <QWebEngineContextMenuRequest>
#include <QWindow>

namespace {
// A list takes its rows out and puts them back all the time.
constexpr int kMillisecondsUntilHidden = 1000;
constexpr int kMillisecondsForFirstScreen = 500;  // it may be blank for good
constexpr int kMillisecondsUntilGrowing = 30;
constexpr int kMillisecondsUntilPainted = 1000;  // at most; a blank place may not be painted at all
constexpr int kMillisecondsWithoutBlink = 1000;  // a caret would have been painted anew long before

bool isBlank(const QImage& picture) {
  const auto* const pixels = reinterpret_cast<const QRgb*>(picture.constBits());
  const auto* const end = pixels + picture.sizeInBytes() / sizeof(QRgb);
  return std::adjacent_find(pixels, end, std::not_equal_to()) == end;
}

// A calendar is as large as the page's pixels make it, and may find room neither above its field nor below.
void keepOnScreen(QWidget& window) {
  const QScreen* const screen = QGuiApplication::screenAt(window.geometry().center());
  if (!screen) return;
  const QRect room = screen->availableGeometry();
  const QPoint last = room.bottomRight() - window.rect().bottomRight();
  const QPoint place(std::max(room.x(), std::min(window.x(), last.x())),
                     std::max(room.y(), std::min(window.y(), last.y())));
  if (place != window.pos()) window.move(place);
}

void deleteAllViews() {
  QList<QPointer<HiddenView>> views;
  for (QWidget* const widget : QApplication::topLevelWidgets())
    views.append(dynamic_cast<HiddenView*>(widget));
  for (HiddenView* const view : views) delete view;
}

// What the engine paints with registers its own end when it is first used. Ours has to run before that, and
// the last one registered runs first.
void deleteViewsFirstAtTheEnd() {
  qRemovePostRoutine(deleteAllViews);
  qAddPostRoutine(deleteAllViews);
}
}  // namespace

HiddenView::HiddenView(QWebEngineProfile* profile, const WebPage::Receiver& receiver)
    : receiver_(receiver), zoom_(std::max(1.0, kScale / devicePixelRatioF())) {
  setAttribute(Qt::WA_DontShowOnScreen);
  setAttribute(Qt::WA_QuitOnClose, false);
  setContextMenuPolicy(Qt::CustomContextMenu);
  connect(this, &QWidget::customContextMenuRequested, this, [this] {
    if (const auto* const place = lastContextMenuRequest())
      receiver_.pointedAt(!place->selectedText().isEmpty(), place->isContentEditable());
  });
  // The engine forgets the zoom when it goes to another site, and at times when a page is refused one. So it
  // is set at the end of every load; a page that loses it later is laid out anew, and so tells its height.
  WebPage::Receiver zooming = receiver;
  zooming.measured = [this](double height) {
    setZoomFactor(zoom_);
    receiver_.measured(height);
  };
  zooming.ended = [this](const std::optional<WebError>& error) {
    setZoomFactor(zoom_);
    receiver_.ended(error);
  };
  setPage(new EnginePage(profile, zooming, this));
  setZoomFactor(zoom_);
  connect(this, &QWebEngineView::urlChanged, this, [this] { setZoomFactor(zoom_); });

  grabbing_.setSingleShot(true);
  grabbing_.callOnTimeout([this] { handOn(); });
  // As a rule the engine tells the new place before it paints it.
  connect(page(), &QWebEnginePage::scrollPositionChanged, this, [this] {
    if (!grabbing_.isActive()) grabbing_.start(kMillisecondsUntilPainted);
  });
  hiding_.setSingleShot(true);
  // A field would lose the focus, and with it what an input method writes when the reader is back.
  hiding_.callOnTimeout([this] {
    if (!query(Qt::ImEnabled).toBool()) hide();
  });
  growing_.setSingleShot(true);
  growing_.callOnTimeout([this] { grow(); });
  editing_.setSingleShot(true);
  editing_.callOnTimeout([this] {
    const bool isEditing = query(Qt::ImEnabled).toBool();
    if (isEditing) editing_.start();  // the engine of a busy machine may tell the end still later
    receiver_.editing(isEditing);
  });
  show();
}

void HiddenView::setSize(const QSizeF& size) {
  wantedSize_ = (size * zoom_).toSize().expandedTo({2, 2});
  if (hasFirstScreen_ || size.height() <= WebPage::kScreenHeight) return resize(wantedSize_);
  resize(wantedSize_.width(), qRound(WebPage::kScreenHeight * zoom_));
  if (!growing_.isActive()) growing_.start(kMillisecondsForFirstScreen);
}

void HiddenView::grow() {
  hasFirstScreen_ = true;
  resize(wantedSize_);
}

void HiddenView::setShown(bool isShown) {
  if (!isShown) return hiding_.start(kMillisecondsUntilHidden);
  hiding_.stop();
  show();
}

void HiddenView::standAt(const QPointF& point, const QPoint& onDesktop) {
  const QPoint place = onDesktop - (point * zoom_).toPoint();
  move(place);
  if (QWindow* const window = windowHandle()) window->setPosition(place);  // a hidden one doesn't follow
  QMoveEvent moved(place, {});
  send(moved);
}

// The child that paints and takes the input is replaced from time to time.
bool HiddenView::event(QEvent* event) {
  if (event->type() == QEvent::ChildAdded) {
    static_cast<QChildEvent*>(event)->child()->installEventFilter(this);
    deleteViewsFirstAtTheEnd();
  }
  return QWebEngineView::event(event);
}

// Nobody sees the widget itself, so it is painted only into the picture. What a field opens is seen.
bool HiddenView::eventFilter(QObject* child, QEvent* event) {
  auto* const widget = qobject_cast<QWidget*>(child);
  if (widget && widget->isWindow()) {
    if (event->type() == QEvent::Move || event->type() == QEvent::Resize) keepOnScreen(*widget);
    return false;
  }
  if (event->type() != QEvent::Paint || isGrabbing_) return false;
  grabbing_.start(0);
  return true;
}

bool HiddenView::focusNextPrevChild(bool next) {
  receiver_.left(next);
  return true;
}

void HiddenView::handOn() {
  if (!isVisible()) return;
  isGrabbing_ = true;
  QImage picture = grab().toImage();
  isGrabbing_ = false;
  picture.setDevicePixelRatio(picture.devicePixelRatio() * zoom_);
  // The engine tells the place in the picture's pixels, whatever the screen.
  receiver_.painted(picture, page()->scrollPosition().y() / picture.devicePixelRatio());
  // The engine may paint a field without its caret before it tells that the field has been left.
  receiver_.editing(query(Qt::ImEnabled).toBool());
  editing_.start(kMillisecondsWithoutBlink);
  if (hasFirstScreen_ || isBlank(picture)) return;
  hasFirstScreen_ = true;
  // Not at once: the picture is to reach the screen before the engine has the main thread again.
  if (growing_.isActive()) growing_.start(kMillisecondsUntilGrowing);
}

void HiddenView::send(QEvent& event) {
  QWidget* const child = focusProxy();
  if (!child) return;
  child->setFocus();  // a list of suggestions hands its keys on to whoever has that, and would crash without
  QCoreApplication::sendEvent(child, &event);
}

QVariant HiddenView::query(Qt::InputMethodQuery what) const {
  QInputMethodQueryEvent event(what);
  if (QWidget* const child = focusProxy()) QCoreApplication::sendEvent(child, &event);
  const QVariant answer = event.value(what);
  if (what != Qt::ImCursorRectangle && what != Qt::ImAnchorRectangle) return answer;
  return QRectF(answer.toRectF().topLeft() / zoom_, answer.toRectF().size() / zoom_);
}
