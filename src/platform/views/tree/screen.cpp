#include "platform/views/tree/screen.h"

#include "platform/base/clock.h"
#include "platform/base/notification_center.h"
#include "platform/base/user_defaults.h"
#include "platform/views/bars/status_bar.h"
#include "platform/views/controls/key_focus.h"
#include "platform/views/editing/text_input.h"
#include "platform/views/motion/sight.h"
#include "platform/views/touches/input_time.h"
#include "platform/views/tree/application_notices.h"
#include "platform/views/tree/phone.h"
#include "platform/views/tree/view.h"
#include "platform/views/tree/window.h"
#include "platform/views/tree/window_stack.h"
#include "platform/views/tree/workspaces.h"

#include <algorithm>
#include <cmath>
#include <QCoreApplication>
#include <QGuiApplication>
#include <QInputMethod>
#include <QInputMethodEvent>
#include <QNativeGestureEvent>
#include <QPaintEvent>
#include <QScreen>
#include <QTouchEvent>
#include <QWheelEvent>
#include <QWindow>

namespace {

constexpr double kNotch = 60;   // points a notch of the wheel scrolls
constexpr QSize kFrame(8, 48);  // what a desktop may put around a window; not known before it is shown
constexpr double kLeastZoom = 0.75;
constexpr double kMostZoom = 2, kMostWhenSharp = 1.35;
constexpr double kComfortable = 0.85;  // of the desktop's height: the window can still be moved
constexpr double kRiseSeconds = 0.05;
constexpr double kPlacingSeconds = 0.5;
constexpr double kSizingSeconds = 0.3;
constexpr double kCuttingSeconds = 10;  // a slow computer is still busy with its start
constexpr double kTurnSeconds = 0.2;
constexpr double kLeavingSeconds = 0.3;
const QString kWidth = "screenWidth";
const QString kHeight = "screenHeight";

// A laptop's own screen has room for less than the monitors on the desk, where the user wants his size back.
QString monitors() {
  const QSize all = QGuiApplication::primaryScreen()->virtualSize();
  return QString("-%1x%2").arg(all.width()).arg(all.height());
}

QSize knownSize(const QString& place) {
  const UserDefaults& defaults = UserDefaults::standard();
  return {defaults.value(kWidth + place).toInt(), defaults.value(kHeight + place).toInt()};
}

// At 150 or 175 % a desktop may leave out a row of pixels.
bool isAlike(const QSize& one, const QSize& other) {
  constexpr int kRounding = 2;
  const QSize rest = one - other;
  return std::max(std::abs(rest.width()), std::abs(rest.height())) <= kRounding;
}

Wheel::Phase phaseOf(Qt::ScrollPhase phase) {
  switch (phase) {
    case Qt::ScrollBegin:
      return Wheel::Phase::kBegan;
    case Qt::ScrollUpdate:
      return Wheel::Phase::kMoved;
    case Qt::ScrollMomentum:
      return Wheel::Phase::kMomentum;
    case Qt::ScrollEnd:
      return Wheel::Phase::kEnded;
    default:
      return Wheel::Phase::kNone;
  }
}

}  // namespace

Screen::Screen() {
  setAttribute(Qt::WA_OpaquePaintEvent);
  setAttribute(Qt::WA_AcceptTouchEvents);
  setFocusPolicy(Qt::StrongFocus);
  setMouseTracking(true);
  fitMonitors();
  watchMonitors();
  setWindowTitle(QGuiApplication::applicationDisplayName());
  WindowStack::shared().screen_ = this;
  StatusBar::shared().attach(true);
  firstResponderChanged();
}

Screen::~Screen() {
  sight::setSeen(true);
  StatusBar::shared().attach(false);
  WindowStack::shared().screen_ = nullptr;
}

// As big as the user left it; at first as tall as the desktop comfortably allows. The desktop may have put it
// beside another window or shrunk it, and in that shape it would have black sides.
void Screen::fitMonitors() {
  const QSizeF phone = Phone::shared().size;
  const QSize here = knownSize(monitors());
  const QSize known = here.isEmpty() ? knownSize({}) : here;
  const QSize first = QGuiApplication::primaryScreen()->availableSize();
  const QSize desktop = windowHandle() ? windowHandle()->screen()->availableSize() : first;
  // GNOME tells the size of a sharp monitor in pixels, though a window's are larger, and maximises what is
  // far too large.
  const double most = QGuiApplication::primaryScreen()->devicePixelRatio() < 2 ? kMostZoom : kMostWhenSharp;
  const double zoom = std::clamp(first.height() * kComfortable / phone.height(), kLeastZoom, most);
  const QSizeF wanted = known.isEmpty() ? phone * zoom : QSizeF(known);
  // Until a monitor is switched on, there is nothing to fit into.
  const auto fitting = [&](const QSizeF& size) {
    const QSizeF room = desktop.isEmpty() ? size : desktop - kFrame;
    return phone.scaled(size.boundedTo(room), Qt::KeepAspectRatio).toSize();
  };
  setMinimumSize(fitting(phone * kLeastZoom));  // a desktop with very large letters has few points
  given_ = fitting(wanted);
  if (isAlike(size(), given_)) return;
  asked_ = Clock::shared().uptime();
  resize(given_);
}

// A laptop leaves its desk or is connected to a projector, and many desktops leave the window as tall as it
// was.
void Screen::watchMonitors() {
  const auto watch = [this](const QScreen* monitor) {
    connect(monitor, &QScreen::virtualGeometryChanged, this, &Screen::followMonitors);
  };
  std::ranges::for_each(QGuiApplication::screens(), watch);
  connect(qGuiApp, &QGuiApplication::screenAdded, this, watch);
  connect(qGuiApp, &QGuiApplication::screenAdded, this, &Screen::followMonitors);
  connect(qGuiApp, &QGuiApplication::screenRemoved, this, &Screen::followMonitors);
}

// What size it has until the desktop has put it where it stays, and what a small monitor leaves of it, is not
// the user's wish.
void Screen::followMonitors() {
  isPlacing_ = true;
  fitSoon();
}

// By then the desktop, or the user, has put it where it stays.
void Screen::fitSoon() {
  placing_ = Timer::once(kPlacingSeconds, [this] {
    const QScreen* const monitor = screen();
    const QSize room = monitor ? monitor->availableSize() : QSize();
    // There is other news of monitors, too, such as a panel that hides.
    const bool isFitting = size() == knownSize(monitors()) && size() == size().boundedTo(room);
    if (!room.isEmpty() && !isMaximized() && !isFullScreen() && !isFitting) {
      isPlacing_ = true;
      fitMonitors();
      fitted_ = Clock::shared().uptime();
    }
    isPlacing_ = false;
  });
}

Screen* Screen::current() { return WindowStack::shared().screen_; }

double Screen::pixelsPerPoint() {
  const Screen* const screen = current();
  return std::max(Phone::shared().scale, screen ? screen->zoom() * screen->devicePixelRatio() : 0);
}

double Screen::zoom() const {
  const QSizeF phone = Phone::shared().size;
  const auto [less, more] = std::minmax({width() / phone.width(), height() / phone.height()});
  // By what a window's sides are rounded the phone is cut, rather than show a black line beside it.
  constexpr double kRounding = 1.5;
  return (more - less) * phone.height() < kRounding ? more : less;
}

QPointF Screen::origin() const {
  const QSizeF rest = QSizeF(size()) - Phone::shared().size * zoom();
  return {std::round(rest.width() / 2), std::round(rest.height() / 2)};
}

QRectF Screen::area() const {
  return QRectF(toPoints({}), QSizeF(size()) / zoom()) | Phone::shared().screenBounds();
}

void Screen::needsFrame() {
  if (isFrameComing_) return;
  isFrameComing_ = true;
  QCoreApplication::postEvent(this, new QEvent(QEvent::UpdateRequest), Qt::LowEventPriority);
}

void Screen::needsPaint(const QRectF& area) {
  const QPointF corner = origin();
  const double zoom = this->zoom();
  const QRectF pixels(area.topLeft() * zoom + corner, area.size() * zoom);
  update(pixels.toAlignedRect().adjusted(-1, -1, 1, 1));
}

void Screen::didMoveMouse(const QMouseEvent& mouse) {
  WindowStack& stack = WindowStack::shared();
  const double time = inputTime(mouse);
  const bool isPress =
      mouse.type() == QEvent::MouseButtonPress || mouse.type() == QEvent::MouseButtonDblClick;
  if (isPress && isLocked_) setLocked(false);  // what locks the desktop has ended without a word
  const auto phase = isPress                             ? Touch::Phase::kBegan
                     : mouse.type() == QEvent::MouseMove ? Touch::Phase::kMoved
                                                         : Touch::Phase::kEnded;
  const auto send = [&](Qt::MouseButton button, int id) {
    const bool isMeant = phase == Touch::Phase::kMoved ? mouse.buttons() & button : mouse.button() == button;
    if (isMeant) stack.touch(id, phase, toPoints(mouse.position()), time, id == Touch::kRightButton);
  };
  if (!mouse.buttons() && mouse.type() == QEvent::MouseMove) {
    const Qt::CursorShape shape = KeyFocus::pointerAt(toPoints(mouse.position()));
    if (shape != cursor().shape()) setCursor(shape);
  }
  if (isPress && mouse.button() == Qt::BackButton)
    stack.key(QKeyEvent(QEvent::KeyPress, Qt::Key_Back, Qt::NoModifier));
  send(Qt::LeftButton, Touch::kMouse);
  send(Qt::RightButton, Touch::kRightButton);
}

void Screen::didMoveFingers(const QTouchEvent& touch) {
  const double time = inputTime(touch);
  for (const QEventPoint& point : touch.points()) {
    const auto phase = point.state() == QEventPoint::Pressed    ? Touch::Phase::kBegan
                       : point.state() == QEventPoint::Released ? Touch::Phase::kEnded
                                                                : Touch::Phase::kMoved;
    if (point.state() == QEventPoint::Stationary) continue;
    const QPointF place = toPoints(point.position());
    if (phase == Touch::Phase::kEnded) {
      fingers_.remove(point.id());
    } else {
      fingers_.insert(point.id(), place);
    }
    WindowStack::shared().touch(point.id(), phase, place, time);
  }
}

void Screen::didTurnWheel(const QWheelEvent& turn) {
  WindowStack& stack = WindowStack::shared();
  Wheel wheel{toPoints(turn.position()), {}, phaseOf(turn.phase())};
  // Readers with a wide window keep the pointer off the text.
  const QRectF phone = Phone::shared().screenBounds();
  if (!stack.isFilled() && !phone.contains(wheel.location)) wheel.location = phone.center();
  const QPointF notches = QPointF(turn.angleDelta()) / 120;
  if (turn.modifiers() & Qt::ControlModifier) {
    wheel.magnification = std::pow(1.15, notches.y());
  } else {
    wheel.delta = turn.pixelDelta().isNull() ? notches * kNotch : QPointF(turn.pixelDelta()) / zoom();
  }
  stack.wheel(wheel);
}

bool Screen::event(QEvent* event) {
  WindowStack& stack = WindowStack::shared();
  switch (event->type()) {
    case QEvent::UpdateRequest:
      // Layout comes first, so that all it changes is in the frame and its areas are known.
      isFrameComing_ = false;
      stack.layoutIfNeeded();
      setAttribute(Qt::WA_InputMethodEnabled, stack.editor() != nullptr);  // another screen may be in front
      // The input method's candidates follow an editor that has moved.
      if (const QRectF caret = inputMethodQuery(Qt::ImCursorRectangle).toRectF();
          std::exchange(caret_, caret) != caret) {
        QGuiApplication::inputMethod()->update(Qt::ImCursorRectangle);
      }
      break;

    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonDblClick:
    case QEvent::MouseMove:
    case QEvent::MouseButtonRelease:
      didMoveMouse(*static_cast<QMouseEvent*>(event));
      return true;

    case QEvent::TouchBegin:
    case QEvent::TouchUpdate:
    case QEvent::TouchEnd:
      didMoveFingers(*static_cast<QTouchEvent*>(event));
      return true;
    case QEvent::TouchCancel: {
      // The desktop has taken all fingers for a gesture of its own. The event names none of them.
      const auto fingers = std::exchange(fingers_, {});
      for (const auto [id, place] : fingers.asKeyValueRange())
        stack.touch(id, Touch::Phase::kCancelled, place, Clock::shared().uptime());
      return true;
    }

    case QEvent::Wheel:
      didTurnWheel(*static_cast<QWheelEvent*>(event));
      return true;
    case QEvent::NativeGesture: {
      const auto gesture = static_cast<QNativeGestureEvent*>(event);
      if (gesture->gestureType() != Qt::ZoomNativeGesture) break;
      return stack.wheel({toPoints(gesture->position()), {}, Wheel::Phase::kMoved, 1 + gesture->value()});
    }

    case QEvent::WinIdChange:
      watchMinimising();
      watchPlace();
      break;
    case QEvent::Show:
      if (!event->spontaneous()) asked_ = Clock::shared().uptime();
      noteAbsence();
      break;
    case QEvent::Hide:
      noteAbsence();
      break;
    case QEvent::WindowStateChange:
      // Back by the desktop's doing, perhaps behind another window.
      if (static_cast<QWindowStateChangeEvent*>(event)->oldState() & Qt::WindowMinimized) isPutAway_ = false;
      noteAbsence();
      break;
    case QEvent::WindowActivate:
      isPutAway_ = false;
      noteAbsence();
      postNotification(kApplicationDidComeToFrontNotification);
      break;

    case QEvent::ShortcutOverride:
      // Keys belong to the editor before they are anybody's shortcut.
      if (const auto first = stack.firstResponder(); first && first->textInput()) event->accept();
      return event->isAccepted();
    default:
      break;
  }
  return QWidget::event(event);
}

// Under X11 many desktops leave a window behind one that has been used later, and take the latest event here
// for the time at which this one was. Setting the title, though it stays the same, brings an event of now.
void Screen::comeToFront() {
  setWindowState(windowState() & ~Qt::WindowMinimized);
  show();
  windowHandle()->setTitle(windowTitle());
  rise_ = Timer::once(kRiseSeconds, [this] {
    activateWindow();
    raise();
  });
}

void Screen::setLocked(bool isLocked) {
  isLocked_ = isLocked;
  noteAbsence();
}

// Under Wayland a window never counts as minimised, but it hears that its own button for that was pressed.
// Under X11 many desktops call it minimised, too, while its user is at another workspace: he hasn't put it
// away. Some of them name that workspace only after they have hidden all windows of the last one.
void Screen::watchMinimising() {
  if (!windowHandle()) return;
  const auto putAway = [this] {
    isElsewhere_ = workspaces::isOnAnother(*windowHandle());
    isPutAway_ = !isElsewhere_;
    noteAbsence();
  };
  connect(windowHandle(), &QWindow::windowStateChanged, this, [this, putAway](Qt::WindowState state) {
    leaving_.stop();
    isElsewhere_ = state == Qt::WindowMinimized && workspaces::areTold();  // until it is known
    if (isElsewhere_) {
      leaving_ = Timer::once(kLeavingSeconds, putAway);
    } else if (state == Qt::WindowMinimized) {
      putAway();
    }
  });
}

// It was fitted to another monitor. This one has room for the size that is known here, or too little for the
// present one.
void Screen::watchPlace() {
  if (!windowHandle()) return;
  connect(windowHandle(), &QWindow::screenChanged, this, [this] {
    // Between two monitors, its middle can lie on the other one as soon as it fits this one.
    if (Clock::shared().uptime() - fitted_ < kTurnSeconds) return;
    const QSize known = knownSize(monitors());
    known.isEmpty() || size() == known ? fitSoon() : followMonitors();
  });
}

void Screen::noteAbsence() {
  const bool isAway = isHidden() || (isMinimized() && !isElsewhere_) || isPutAway_ || isLocked_;
  if (std::exchange(isAway_, isAway) == isAway) return;
  sight::setSeen(!isAway);
  // Drafts are saved now, with the word that is just being composed.
  const auto first = WindowStack::shared().firstResponder();
  if (isAway && first && first->textInput()) first->textInput()->finishComposition();
  if (!isAway) StatusBar::shared().showTime();  // its timer has slept with the computer
  postNotification(isAway ? kApplicationWillResignActiveNotification
                          : kApplicationDidBecomeActiveNotification);
}

void Screen::paintEvent(QPaintEvent* event) {
  QPainter painter(this);
  const QRectF exposed = event->region().boundingRect();
  const QTransform toPixels = QTransform::fromTranslate(origin().x(), origin().y()).scale(zoom(), zoom());
  const QRectF shown =
      toPixels.mapRect(WindowStack::shared().isFilled() ? area() : Phone::shared().screenBounds());
  if (!shown.contains(exposed)) {
    painter.fillRect(exposed, Qt::black);
    painter.setClipRect(shown);
  }
  // The widget's own ratio is ahead of what it is painted on, once the desktop has been set to another scale.
  const double pixels = painter.deviceTransform().m11();
  WindowStack::shared().paint(painter, exposed & shown, toPixels, pixels);
}

void Screen::resizeEvent(QResizeEvent* event) {
  QWidget::resizeEvent(event);
  last_ = event->oldSize();
  update();
  for (const auto& window : WindowStack::shared().windows()) {
    if (window->fillsScreen()) window->setFillsScreen(true);
  }
  // Many desktops tell only after the size that the window has been maximised, or is no longer.
  if (!isPlacing_ && isVisible()) sizing_ = Timer::once(kSizingSeconds, [this] { didResize(); });
}

void Screen::didResize() {
  if (isPlacing_ || isMaximized() || isFullScreen()) return;
  // No wish of the user's: it is back from being maximised, perhaps on another monitor.
  if (isAlike(size(), given_)) return fitSoon();
  // A little too tall for such a monitor, it has been cut: in one step, where a hand that drags the edge
  // takes many.
  const bool isCut = last_ == given_ && width() == given_.width() && height() < given_.height() &&
                     Clock::shared().uptime() - asked_ < kCuttingSeconds;
  given_ = {};
  const QSize wanted = isCut ? size() * kComfortable : size();
  QStringList places{monitors()};
  if (!isCut) places.append(QString());  // the user's latest also serves where he hasn't been yet
  for (const QString& place : places) {
    UserDefaults::standard().set(kWidth + place, wanted.width());
    UserDefaults::standard().set(kHeight + place, wanted.height());
  }
  if (isCut) fitSoon();
}

void Screen::keyPressEvent(QKeyEvent* event) {
  if (!WindowStack::shared().key(*event)) QWidget::keyPressEvent(event);
}

bool Screen::focusNextPrevChild(bool) { return false; }  // Tab is for the phone's editors

void Screen::inputMethodEvent(QInputMethodEvent* event) {
  event->setAccepted(WindowStack::shared().compose(*event));
}

QVariant Screen::inputMethodQuery(Qt::InputMethodQuery query) const {
  const auto editor = WindowStack::shared().editor();
  TextInput* const input = editor ? editor->textInput() : nullptr;
  if (!input) return query == Qt::ImEnabled ? QVariant(false) : QWidget::inputMethodQuery(query);
  if (query == Qt::ImEnabled) return true;
  const QVariant answer = input->inputMethodQuery(query);
  const auto type = answer.metaType().id();
  if (type != QMetaType::QRectF && type != QMetaType::QRect) return answer;
  const QRectF area = editor->shownToScreen().mapRect(answer.toRectF());
  return QRectF(area.topLeft() * zoom() + origin(), area.size() * zoom());
}

void Screen::firstResponderChanged() {
  setAttribute(Qt::WA_InputMethodEnabled, WindowStack::shared().editor() != nullptr);
  QGuiApplication::inputMethod()->update(Qt::ImQueryAll);
}
