#pragma once

#include "platform/device/web/web_types.h"

#include <functional>
#include <memory>
#include <optional>
#include <QEvent>
#include <QImage>
#include <QStringList>
#include <QUrl>
#include <QVariant>

// A page of the web engine, off the screen. All measures are points. Main thread.
class WebPage {
 public:
  static constexpr double kScreenWidth = 320, kScreenHeight = 568;

  struct Receiver {
    std::function<bool(const QUrl&, WebNavigationType)> shouldLoad;
    std::function<void()> started;
    std::function<void(const std::optional<WebError>&)> ended;
    std::function<void(const QImage&, double top)> painted;  // and how far the page was scrolled
    std::function<void(double)> measured;                    // the height of the content
    std::function<void(bool)> editing;
    std::function<void(bool)> focused;           // a field or button has the keys, also where nobody writes
    std::function<void(const QRectF&)> reached;  // what Tab has led to, on the screen of the page
    std::function<void(const std::shared_ptr<WebDialog>&)> asked;
    std::function<void(bool mayBeSeveral)> wantsFiles;  // the user has pressed a field for them
    std::function<void(bool)> takesDrag;  // of the finger that has just come down, whichever way it goes
    std::function<void()> held;           // words, by the same finger: it may go on from there
    std::function<void(WebUse)> used;
    std::function<void()> ledOnBeside;     // to a page in a frame or a new window
    std::function<void()> sentInFrame;     // a form, whose answer comes there, too
    std::function<void()> refusedInFrame;  // by an error, or by asking for a login
    std::function<void(bool)> unfolded;    // the list of a field, which Esc folds
    // Words are chosen where the right button was pressed, and that is a place to write in.
    std::function<void(bool hasWords, bool isWritable)> pointedAt;
    std::function<void(bool)> left;  // Tab has gone beyond the last link (true) or before the first
    // A file that is no page: the path for one of this name, empty when nobody wants it; and it lies there.
    std::function<QString(const QString&)> placeForFile;
    std::function<void(const QString&)> fetched;
  };

  virtual ~WebPage() = default;
  virtual void setSize(const QSizeF& size) = 0;
  virtual void setShown(bool isShown) = 0;
  virtual void mute() = 0;  // for good

  virtual void load(const QUrl& url) = 0;
  virtual void loadHtml(const QString& html) = 0;
  virtual bool canGoBack() const = 0;
  virtual bool goBack() = 0;      // no: there is nothing to go back to
  virtual int place() const = 0;  // in its history, of what is shown
  // To the page at that place, with what had been written there. Where something else has come in its stead,
  // the answer leads there again.
  virtual QByteArray returnTo(int place) = 0;
  virtual void returnAgain(const QByteArray& way) = 0;
  // What is shown is its server's own page about an error, or asks for a login.
  virtual bool isRefusal() const = 0;
  virtual bool asksForLogin() const = 0;
  virtual QUrl url() const = 0;
  virtual QString title() const = 0;
  virtual void evaluate(const QString& script, std::function<void(const QString&)> completion) = 0;

  // Where that point is seen. A finger and the right button tell it by themselves, keys don't.
  virtual void standAt(const QPointF& point, const QPoint& onDesktop) = 0;
  // A finger: it scrolls, presses, chooses and draws there. The types are those of QTouchEvent.
  virtual void touch(QEvent::Type type, const QPointF& point) = 0;
  // The left button of the mouse, which chooses words in a text. The types are those of QMouseEvent.
  virtual void press(QEvent::Type type, const QPointF& point) = 0;
  virtual void pressRightButton(const QPointF& point) = 0;
  virtual void chooseTo(const QPointF& point) = 0;  // from the words that the finger has held
  virtual bool isScrolledAside() const = 0;         // more of it lies to the left
  // Moves what lies below the point that far.
  virtual void scroll(const QPointF& point, const QPointF& way) = 0;
  virtual void give(const QStringList& files) = 0;  // those that it wanted
  virtual void send(QEvent& event) = 0;             // of keys and the input method
  virtual QVariant inputMethodQuery(Qt::InputMethodQuery query) const = 0;
};

// What the module for web pages does. Main thread.
struct WebModule {
  static constexpr char kName[] = "web";
  static constexpr char kPictureScheme[] = "yarrowen-picture";
  virtual ~WebModule() = default;

  // `pictureFile` answers the picture's file behind an address of kPictureScheme; empty when there is none.
  virtual std::unique_ptr<WebPage> open(WebPage::Receiver receiver,
                                        std::function<QString(const QUrl&)> pictureFile) = 0;
  // Later pages share nothing with earlier ones.
  virtual void forgetVisits() = 0;
};
