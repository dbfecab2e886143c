#include "platform/device/modules.h"
#include "platform/device/web/module/engine_page.h"
#include "platform/device/web/module/hidden_view.h"

#include <malloc.h>

#include <QApplication>
#include <QCursor>
#include <QDeadlineTimer>
#include <QImageReader>
#include <QLoggingCategory>
#include <QPointer>
#include <QPointingDevice>
#include <QQuickWindow>
#include <QRegularExpression>
#include <QWebEngineDownloadRequest>
#include <QWebEngineHistory>
#include <QWebEngineProfile>
#include <QWebEngineScript>
#include <QWebEngineUrlRequestInterceptor>
#include <QWebEngineUrlRequestJob>
#include <QWebEngineUrlScheme>
#include <QWebEngineUrlSchemeHandler>

namespace {

constexpr int kMillisecondsUntilTrimmed = 1000;
constexpr int kMillisecondsAtRest = 100;  // after which the engine lets go of a page without a push

struct Requests : QWebEngineUrlRequestInterceptor {
  using QWebEngineUrlRequestInterceptor::QWebEngineUrlRequestInterceptor;
  void interceptRequest(QWebEngineUrlRequestInfo& request) override {
    if (request.requestUrl().isLocalFile() || request.requestUrl().scheme() == "qrc") request.block(true);
    if (request.resourceType() == QWebEngineUrlRequestInfo::ResourceTypeMainFrame &&
        EnginePage::isFetchedAnew(request.requestUrl()))
      request.setHttpHeader("Cache-Control", "no-cache");
  }
};

struct OfferedPictures : QWebEngineUrlSchemeHandler {
  using QWebEngineUrlSchemeHandler::QWebEngineUrlSchemeHandler;
  void requestStarted(QWebEngineUrlRequestJob* job) override {
    const bool isFromOwnPage = job->initiator() == QUrl("null");
    const QString path = isFromOwnPage ? pictureFile(job->requestUrl()) : QString();
    auto* const file = new QFile(path, job);
    if (path.isEmpty() || !file->open(QIODevice::ReadOnly))
      return job->fail(QWebEngineUrlRequestJob::UrlNotFound);
    const QByteArray format = QImageReader::imageFormat(file);
    job->reply("image/" + format, file);
  }

  std::function<QString(const QUrl&)> pictureFile;
};

struct Dialogs : QWebEngineUrlSchemeHandler {
  using QWebEngineUrlSchemeHandler::QWebEngineUrlSchemeHandler;
  void requestStarted(QWebEngineUrlRequestJob* job) override { EnginePage::hear(*job); }
};

class Page : public WebPage {
 public:
  explicit Page(HiddenView* view) : view_(view) {}
  // It may be the one that is asking just now.
  ~Page() override {
    if (!view_) return;
    page().endDialog();
    view_->deleteLater();
    // Its pictures were tens of megabytes, which the heap would keep.
    QTimer::singleShot(kMillisecondsUntilTrimmed, qApp, [] { malloc_trim(0); });
  }

  void setSize(const QSizeF& size) override { view_->setSize(size); }
  void setShown(bool isShown) override {
    if (view_) view_->setShown(isShown);
  }
  void mute() override {
    if (view_) view_->page()->setAudioMuted(true);
  }

  void load(const QUrl& url) override {
    page().endDialog();
    page().userAsked();
    view_->load(url);
  }
  void loadHtml(const QString& html) override {
    page().endDialog();
    view_->setHtml(html);
  }
  bool canGoBack() const override { return view_->history()->canGoBack(); }
  // The engine goes past pages that have led on by themselves, and stays where there are no others.
  bool goBack() override {
    page().endDialog();
    const int shown = place();
    view_->back();
    return place() != shown;
  }
  QByteArray returnTo(int place) override {
    page().endDialog();
    return page().returnTo(place);
  }
  void returnAgain(const QByteArray& way) override {
    page().endDialog();
    page().returnAgain(way);
  }
  int place() const override { return page().place(); }
  bool isRefusal() const override { return page().isRefusal(); }
  bool asksForLogin() const override { return page().asksForLogin(); }
  QUrl url() const override { return view_->url(); }
  QString title() const override { return view_->title(); }
  void evaluate(const QString& script, std::function<void(const QString&)> completion) override {
    view_->page()->runJavaScript(script,
                                 [completion](const QVariant& result) { completion(result.toString()); });
  }

  void standAt(const QPointF& point, const QPoint& onDesktop) override {
    if (view_) view_->standAt(point, onDesktop);
  }
  void touch(QEvent::Type type, const QPointF& point) override {
    if (!view_) return;
    const QPointF at = point * view_->zoom();
    if (type == QEvent::TouchBegin) {
      touched_ = at;
      standAt(point, QCursor::pos());
      QFocusEvent focus(QEvent::FocusIn, Qt::MouseFocusReason);
      view_->send(focus);
    }
    if (type == QEvent::TouchEnd) page().userAsked();
    static const auto* const finger =
        new QPointingDevice("finger", 1, QInputDevice::DeviceType::TouchScreen,
                            QPointingDevice::PointerType::Finger, QInputDevice::Capability::Position, 1, 0);
    // Nobody can give a touch point its place, but a mouse event's point has one.
    const bool isMove = type == QEvent::TouchUpdate, isDown = isMove || type == QEvent::TouchBegin;
    const QMouseEvent mouse(isMove   ? QEvent::MouseMove
                            : isDown ? QEvent::MouseButtonPress
                                     : QEvent::MouseButtonRelease,
                            at, view_->mapToGlobal(at), isMove ? Qt::NoButton : Qt::LeftButton,
                            isDown ? Qt::LeftButton : Qt::NoButton, Qt::NoModifier, finger);
    // With Shift the engine would send a form to another window, and without what stands in it.
    QTouchEvent event(type, finger, Qt::NoModifier, mouse.points());
    // After a push the engine rolls on for seconds, even where nothing moves, and takes the next click for
    // the brake. Sideways, as words are chosen and films wound, pages have none.
    const QPointF way = at - touched_;
    const bool isResting = type == QEvent::TouchEnd && std::abs(way.x()) > std::abs(way.y());
    event.setTimestamp(QDeadlineTimer::current().deadline() + (isResting ? kMillisecondsAtRest : 0));
    view_->send(event);
  }

  void pressRightButton(const QPointF& point) override {
    if (!view_) return;
    const QPointF at = point * view_->zoom();
    standAt(point, QCursor::pos());
    QFocusEvent focus(QEvent::FocusIn, Qt::MouseFocusReason);
    view_->send(focus);
    for (const auto type : {QEvent::MouseButtonPress, QEvent::MouseButtonRelease})
      send(type, at, Qt::RightButton);
  }
  void press(QEvent::Type type, const QPointF& point) override {
    if (view_) send(type, point * view_->zoom(), Qt::LeftButton);
  }

  void chooseTo(const QPointF& point) override {
    if (view_) {
      view_->page()->runJavaScript(QString("chooseTo(%1, %2)").arg(point.x()).arg(point.y()),
                                   QWebEngineScript::ApplicationWorld);
    }
  }

  // A page that runs out stands still a hair's breadth before its edge.
  bool isScrolledAside() const override { return view_->page()->scrollPosition().x() >= 1; }
  void scroll(const QPointF& point, const QPointF& way) override {
    // The engine knows only notches of 120, each some lines of 20 pixels.
    angle_ += way * view_->zoom() * 120 / (20 * std::max(1, QApplication::wheelScrollLines()));
    const QPoint whole = angle_.toPoint();
    angle_ -= whole;
    const QPointF at = point * view_->zoom();
    QWheelEvent event(at, at, {}, whole, Qt::NoButton, Qt::NoModifier, Qt::NoScrollPhase, false);
    if (!whole.isNull()) view_->send(event);
  }

  void give(const QStringList& files) override {
    if (view_) page().give(files);
  }
  void send(QEvent& event) override {
    if (!view_) return;
    if (event.type() == QEvent::KeyPress) page().userAsked();
    view_->send(event);
  }
  QVariant inputMethodQuery(Qt::InputMethodQuery query) const override {
    return view_ ? view_->query(query) : QVariant();
  }

 private:
  EnginePage& page() const { return *static_cast<EnginePage*>(view_->page()); }
  void send(QEvent::Type type, const QPointF& at, Qt::MouseButton button) {
    QMouseEvent mouse(type, at, view_->mapToGlobal(at), type == QEvent::MouseMove ? Qt::NoButton : button,
                      type == QEvent::MouseButtonRelease ? Qt::NoButton : button,
                      QGuiApplication::keyboardModifiers() & Qt::ShiftModifier);
    // Presses in one place and without a time would be a double click to the engine, whenever they came.
    mouse.setTimestamp(QDeadlineTimer::current().deadline());
    view_->send(mouse);
  }

  const QPointer<HiddenView> view_;  // gone when the program ends
  QPointF angle_;
  QPointF touched_;  // where the finger came down
};

class Web : public WebModule {
 public:
  Web() {
    // Without a shared graphics context the engine crashes in its report about graphics; sharing one would
    // slow down every start of the program.
    QLoggingCategory::setFilterRules("qt.webenginecontext=false");
    QQuickWindow::setGraphicsApi(QSGRendererInterface::Software);
    // Pages for phones listen to fingers only where they believe that there are some. Fields for dates and
    // files would speak the desktop's language, not the program's.
    constexpr char kFlags[] = "QTWEBENGINE_CHROMIUM_FLAGS";
    qputenv(kFlags, qgetenv(kFlags) + " --touch-events=enabled --lang=zh-CN");
    QWebEngineUrlScheme::registerScheme(QWebEngineUrlScheme(kPictureScheme));
    QWebEngineUrlScheme dialogs(EnginePage::kDialogScheme);
    dialogs.setSyntax(QWebEngineUrlScheme::Syntax::Path);
    dialogs.setFlags(QWebEngineUrlScheme::SecureScheme | QWebEngineUrlScheme::CorsEnabled |
                     QWebEngineUrlScheme::ContentSecurityPolicyIgnored);
    QWebEngineUrlScheme::registerScheme(dialogs);
    profiles = new QObject();
    makeProfile();
    // Runs before the engine's own end, which wants pages to have gone before their profile.
    qAddPostRoutine([] { delete profiles; });
  }

  std::unique_ptr<WebPage> open(WebPage::Receiver receiver,
                                std::function<QString(const QUrl&)> pictureFile) override {
    if (!profile_) makeProfile();
    pictures_->pictureFile = std::move(pictureFile);
    auto* const view = new HiddenView(profile_.get(), receiver);
    QObject::connect(view, &QObject::destroyed, [kept = profile_] {});
    return std::make_unique<Page>(view);
  }

  void forgetVisits() override { profile_ = nullptr; }

 private:
  // Without a name it keeps nothing on the disk.
  void makeProfile() {
    profile_.reset(new QWebEngineProfile(profiles), [](QObject* unused) { unused->deleteLater(); });
    // Sites with pages for phones know those by this name.
    static const QRegularExpression desktop(R"(^.*?\))");
    profile_->setHttpUserAgent(profile_->httpUserAgent()
                                   .replace(desktop, "Mozilla/5.0 (Linux; Android 10; K)")
                                   .replace(" Safari", " Mobile Safari"));
    // The engine names no language by itself, and many servers answer that in English.
    profile_->setHttpAcceptLanguage("zh-CN,zh;q=0.9,en;q=0.8");
    QObject::connect(profile_.get(), &QWebEngineProfile::downloadRequested,
                     [](QWebEngineDownloadRequest* file) { EnginePage::take(*file); });
    EnginePage::prepare(*profile_);
    profile_->setUrlRequestInterceptor(new Requests(profile_.get()));
    pictures_ = new OfferedPictures(profile_.get());
    profile_->installUrlSchemeHandler(kPictureScheme, pictures_);
    profile_->installUrlSchemeHandler(EnginePage::kDialogScheme, new Dialogs(profile_.get()));
  }

  static inline QObject* profiles = nullptr;
  std::shared_ptr<QWebEngineProfile> profile_;  // each view shares in its own
  OfferedPictures* pictures_;
};

}  // namespace

YARROWEN_MODULE(WebModule, Web)
