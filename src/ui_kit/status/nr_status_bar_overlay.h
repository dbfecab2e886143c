#pragma once

#include "platform/base/delegate.h"
#include "platform/base/notification_center.h"
#include "platform/base/timer.h"
#include "platform/views/tree/window.h"
#include "ui_kit/status/nr_status_bar_detail_view.h"

#include <deque>

class GestureRecognizer;
class ImageView;
class Label;
class ProgressBar;
class Spinner;

struct NRStatusBarMessage {
  enum class Type {
    kActivity = 0,  // with a spinner
    kFinish = 1,    // with a check mark
    kError = 2,     // with a cross
    kPlain = 3,     // the text alone
  };
  QString text;
  Type type = Type::kActivity;
  double duration = 0;  // seconds until the strip goes; 0: it stays
  bool isAnimated = true;
  bool isImmediate = false;  // the messages that wait behind the next one are dropped
};

struct NRStatusBarOverlayDelegate {
  std::function<void(GestureRecognizer&)> didRecognizeGesture;
  std::function<void(const QString& oldMessage, const QString& newMessage)> didSwitch;
  std::function<void(const std::vector<NRStatusBarMessage>&)> didClearMessageQueue;
  std::function<void()> didHide;
};

// One line of text over the phone's status bar, or over a part of it: change the window's frame. Messages
// take turns, each scrolling the last one out. A tap on the strip may shrink it or show what was said before;
// see setAnimation().
//
// Main thread; only posting and setProgress() may come from any.
class NRStatusBarOverlay : public Window {
 public:
  using Message = NRStatusBarMessage;
  using Type = Message::Type;

  static std::shared_ptr<NRStatusBarOverlay> sharedOverlay();

  NRStatusBarOverlay();
  ~NRStatusBarOverlay() override;

  std::weak_ptr<NRStatusBarOverlayDelegate> delegate;

  // An empty text is dropped, and one that shows already is skipped.
  void postMessage(const Message& message);
  void postMessage(const QString& text, bool animated = true) { postMessage({text, {}, 0, animated}); }
  void postMessage(const QString& text, double duration) { postMessage({text, {}, duration}); }
  void postMessage(const QString& text, double duration, bool animated) {
    postMessage({text, Type::kPlain, duration, animated});
  }
  void postFinishMessage(const QString& text, double duration, bool animated = true) {
    postMessage({text, Type::kFinish, duration, animated});
  }
  void postErrorMessage(const QString& text, double duration, bool animated = true) {
    postMessage({text, Type::kError, duration, animated});
  }
  void postImmediateMessage(const QString& text, Type type, double duration, bool animated) {
    postMessage({text, type, duration, animated, true});
  }
  void postImmediateMessage(const QString& text, double duration, bool animated) {
    postImmediateMessage(text, Type::kPlain, duration, animated);
  }

  void show();
  void hide();
  void hideTemporary();  // until show(); messages wait meanwhile
  void clearAndHide();
  bool isReallyHidden() const { return alpha() == 0 || isHidden(); }

  // 0 to 1: covers the part of the text that is not yet done. It never goes back, except to 0.
  void setProgress(double progress);
  double progress() const { return progress_; }
  // A small bar of its own, which runs to that part within the time; `next` follows on the queue.
  void setupSendProgress(double process, double duration, Queue::Block next = {},
                         Queue& queue = MainQueue::shared());
  void hideSendProgressView();

  bool hidesActivity = false;  // neither spinner nor marks
  bool canRemoveImmediateMessagesFromQueue = true;

  // What a tap does: nothing, or it shrinks the strip, or the detail view comes down.
  enum class Animation { kNone = 0, kShrink = 1, kFallDown = 2 };
  void setAnimation(Animation animation);
  bool isShrinked() const;  // to a stub at the right end
  void setShrinked(bool shrinked, bool animated);
  void contentViewClicked(GestureRecognizer& recognizer);
  void contentViewSwipedUp(GestureRecognizer& recognizer);
  void contentViewSwipedDown(GestureRecognizer& recognizer);
  void saveState(bool synchronized = true);
  void restoreState();

  const std::shared_ptr<View>& backgroundView() const { return backgroundView_; }
  const std::shared_ptr<NRStatusBarDetailView>& detailView() const { return detailView_; }
  const std::shared_ptr<Label>& finishedLabel() const { return finishedLabel_; }
  const std::shared_ptr<Label>& visibleStatusLabel() const;

 private:
  struct Queued {
    Message message;
    int number;
  };

  void build();
  void showNextMessage();
  void scrollIn(const Queued& next);
  void switchTo(const Queued& next, const QString& old);
  void updateUIForMessageType(Type type, double duration);
  void setStatusBarBackground();
  void updateProgressView(const Label& label);
  double fadeTime() const { return isShrinked() ? 0 : 0.5; }

  std::deque<Queued> queue_;  // the next one is the last
  int lastNumber_ = 0;
  bool isActive_ = false;  // the queue is being worked through
  bool isScrolling_ = false;
  bool isForcedToHide_ = false;
  double progress_ = 1;
  Timer next_, hide_, clearHistory_, sent_;
  std::vector<Observation> observations_;

  std::shared_ptr<View> backgroundView_;
  std::shared_ptr<ImageView> progressView_;
  std::shared_ptr<Label> statusLabel1_, statusLabel2_, finishedLabel_;
  std::shared_ptr<Label> hiddenStatusLabel_;  // one of the two: takes the next text
  std::shared_ptr<Spinner> activityIndicator_;
  std::shared_ptr<ProgressBar> sendProgress_;

  std::shared_ptr<NRStatusBarDetailView> detailView_;
  Animation animation_ = Animation::kNone;
  QRectF oldBackgroundViewFrame_;
};
