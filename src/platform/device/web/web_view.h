#pragma once

#include "platform/base/notification_center.h"
#include "platform/base/timer.h"
#include "platform/device/lifetime.h"
#include "platform/device/web/web_types.h"
#include "platform/views/editing/text_input.h"
#include "platform/views/tree/view.h"

#include <optional>
#include <QMap>
#include <QUrl>

class Label;
class PanGestureRecognizer;
class Spinner;
class WebPage;
class WebView;

// All but the question come on the main queue. Each load that starts finishes or fails.
struct WebViewDelegate {
  // For every address that the page itself goes to, loadUrl() included; not for loadHtml(). Unanswered: yes.
  std::function<bool(WebView&, const QUrl&, WebNavigationType)> shouldStartLoad;
  std::function<void(WebView&)> didSendForm;  // also from a frame
  std::function<void(WebView&)> didStartLoad;
  std::function<void(WebView&)> didFinishLoad;  // title and content height are known
  std::function<void(WebView&, const WebError&)> didFailLoad;
  std::function<void(WebView&, double height)> contentHeightDidChange;
  // What the view shows now begins that far below the top of the page.
  std::function<void(WebView&, double top)> didPaint;
  std::function<void(WebView&, const std::shared_ptr<WebDialog>&)> showDialog;
  // An address has led to a file that is no page. It lies in the temporary folder; the load was cancelled.
  std::function<void(WebView&, const QString& path)> didFetchFile;
};

// A web page, painted into the tree like any view; one point is one of its pixels. Windows that it opens load
// in its place, and links to mail or phone go to the desktop. It reads no file of this machine but the
// pictures that are offered to it. The engine starts with the first load; where it can't, each load fails.
// Whoever holds a word and goes on from there chooses all up to the finger. The right button offers to copy
// and to paste. A spinner turns until the text given to loadHtml() has come, and a line stands for a page
// that has failed. What somebody has sent from a page goes on leaving when its view has gone.
class WebView : public View, public TextInput {
 public:
  static constexpr double kLargestContentHeight = 2500;  // of a page that is longer, a part is shown

  explicit WebView(const QRectF& frame = {});
  ~WebView() override;

  std::weak_ptr<WebViewDelegate> delegate;

  void loadUrl(const QUrl& url);
  void loadHtml(const QString& html);  // without a base address
  // For a screen that is on its way in. The engine's start holds everything up, so it waits until that
  // stands.
  void loadHtmlOnArrival(const QString& html);
  bool isLoading() const { return isLoading_; }
  bool canGoBack() const;
  bool goBack();  // no: there is nothing to go back to
  // The server has answered with an error, or by asking for a login, to what was sent from a page, and since
  // then the reader has sent nothing but a login. It still stands there.
  bool hasRefused() const { return refused_ && !refused_->doubt.isRunning(); }
  // The reader has also gone on to other pages, through which the way back leads.
  bool hasPassedRefused() const { return hasRefused() && refused_->isPassed; }
  void returnToRefused();  // also where that page has not come at an earlier return
  // Something has been ticked, drawn or written in the page, or in one that it was reached from, and stands
  // only there.
  bool isInUse() const;
  // The same without what was only pressed: a link to a file, say, or the text that somebody reads.
  bool holdsWriting() const;
  // Many pages send a letter by script and stay where they are. Asks this one whether its writing is still
  // there; if not, it holds none from then on.
  void settleWriting();
  QUrl url() const;
  QString title() const;

  // Scripts run in the order given. The completion comes later, with the result as text; empty without one.
  void evaluate(const QString& script, std::function<void(const QString& result)> completion = {});

  // The address under which pages given to loadHtml() can show this picture file (or ":/resource") from now
  // on. It is the same in every run, but works only once it has been asked for.
  static QString offerPicture(const QString& path);
  static bool isOffered(const QUrl& address);
  // Views that open from now on know nothing of earlier ones: no cookie, stored value or offered picture.
  static void forgetVisits();

  double contentHeight() const { return std::min(contentHeight_, kLargestContentHeight); }
  double wholeContentHeight() const { return contentHeight_; }
  QSizeF sizeThatFits(const QSizeF&) const override { return {width(), contentHeight()}; }
  // Off for a page that is as high as its content and lies in a list.
  void setScrollEnabled(bool enabled);
  bool isScrollEnabled() const { return isScrollEnabled_; }
  // Until the page that is being loaded has come or failed, for whoever shows no progress of his own.
  void showWaiting();

  void draw(QPainter& painter) override;
  void didMoveToWindow() override;
  void touchesBegan(Touch& touch) override;
  void touchesMoved(Touch& touch) override;
  void touchesEnded(Touch& touch) override;
  void touchesCancelled(Touch& touch) override;
  bool gestureRecognizerShouldBegin(GestureRecognizer& recognizer) override;
  bool wheelTurned(const Wheel& wheel) override;
  std::vector<QRectF> pressPlaces() const override;
  bool walk(Qt::Key key) override;
  bool keyPressed(const QKeyEvent& event) override;
  bool canBecomeFirstResponder() const override { return true; }
  bool canPerformAction(const QString& action) const override;
  void performAction(const QString& action) override;
  TextInput* textInput() override { return isEditing_ ? this : nullptr; }

 protected:
  void sizeDidChange(const QSizeF& old) override;

 private:
  class Question;
  class RightPress;

  void inputMethodEvent(QInputMethodEvent& event) override;
  QVariant inputMethodQuery(Qt::InputMethodQuery query) const override;
  void finishComposition() override;

  bool openPage();
  bool shouldLoad(const QUrl& url, WebNavigationType type);
  void didSendInFrame();
  void sizePage();
  void placeSigns();
  void bringIntoView(const QRectF& place) const;  // what is written or chosen, and what Tab leads to
  void mark();
  void chooseTo(const QPointF& onScreen);
  void showFailure(const QString& text);
  void failLater(const QString& text);
  void didEndLoad(const std::optional<WebError>& error);
  void setEditing(bool isEditing);
  void releaseKey();
  WebUse use() const;  // of the page that is shown
  WebUse useAt(int place) const;
  int pageAt(int place) const;  // where the page that is shown there has come
  void noteUse(WebUse use);
  void noteRefusal();
  void doubt(int place);  // whether what was sent from there has been taken

  std::unique_ptr<WebPage> page_;
  int openedAfter_ = 0;  // so many times visits had been forgotten
  Lifetime lifetime_;
  const std::shared_ptr<Spinner> waiting_;
  const std::shared_ptr<Label> failure_;
  Timer arrival_, failureEnd_;
  Observation absence_, presence_;
  QImage picture_;
  double contentHeight_ = 0;
  bool isLoading_ = false;
  bool isScrollEnabled_ = true;
  bool isEditing_ = false;  // the caret stands in a field of the page
  bool isFocused_ = false;  // a field or button of the page has the keys
  bool isUnfolded_ = false;
  std::optional<QPointF> pointedAt_;  // by the right button, until the page has told what is there
  bool hasWords_ = false, isWritable_ = false;
  QString composition_;
  bool isForgetting_ = false;
  std::unique_ptr<QKeyEvent> release_;  // of a key that is still down for the page
  Timer returnEnd_;
  QMap<int, WebUse> uses_;       // of the pages up to the one that is shown, by their places in the history
  std::optional<int> sentFrom_;  // the place of the form that the latest load has sent
  bool isAnswer_ = false;        // to a form: the page that has come last
  // Many servers tell on a page of its own that a login has run out, and lead on to the next from there. So
  // what has just been answered, or has just come back, is in doubt until then.
  struct Refused {
    int place;
    QByteArray way;  // by which an earlier return has not reached it
    Timer doubt;     // runs until the next page, which settles it, but not for long
    bool isPassed = false;
    std::optional<int> loginInFrame;  // the place of the one that was the answer
  };
  std::optional<Refused> refused_;

  // The page's drags are kept from the screens around it.
  const std::shared_ptr<Question> question_;
  const std::shared_ptr<PanGestureRecognizer> pan_;
  bool takesDrag_ = false;   // to the right, too
  bool isChoosing_ = false;  // the finger holds words, and goes on from there
  // Where one can write, the mouse chooses by dragging alone, and by a click with Shift.
  bool isInWriting_ = false, isMarking_ = false;
  QPointF pressedAt_;
  // The page that the first click of a double one was for; empty once another has been asked for.
  std::optional<QUrl> clicked_;
  Timer choosing_;
  const std::shared_ptr<RightPress> rightPress_;
};
