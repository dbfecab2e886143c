#pragma once

#include "platform/views/bars/search_bar.h"
#include "platform/views/controllers/view_controller.h"

class Control;
class ScrollView;
class SearchController;

struct SearchControllerDelegate {
  std::function<void(SearchController&)> didPresent;
  std::function<void(SearchController&)> didDismiss;
  // The search has begun or ended, or SearchBar::searchedText() is another one.
  std::function<void(SearchController&)> updateSearchResults;
};

// A search over a screen. The screen puts the bar where it likes, mostly into the header of its table. With
// the caret in the bar the search is active: the bar stands at the top with its cancel button, the screen is
// dimmed, and the results lie over it as soon as there is a text. Without a screen for the results and
// without dimming, the host shows them in its own table, which goes to its top with every other text.
//
// The search ends with "cancel", Esc or a tap on the dimmed screen, and when the host goes out of sight. The
// results are offered the keys Up, Down and Return.
class SearchController : public ViewController {
 public:
  static std::shared_ptr<SearchController> withHost(ViewController& host,
                                                    std::shared_ptr<ViewController> results = nullptr);
  static void endAllIn(ViewController& host);

  std::weak_ptr<SearchControllerDelegate> delegate;
  bool dimsBackground = true;
  bool hidesNavigationBar = true;
  // The bar may have the caret while one still chooses from the list below it.
  bool beginsWhenTyped = false;

  const std::shared_ptr<SearchBar>& searchBar() const { return bar_; }
  bool isActive() const { return isActive_; }
  // Ending clears the text.
  void setActive(bool active);
  // For a host that comes back into sight: a search that ended because another screen was opened from it
  // begins again with its text, and its list stands where it did if the host still has the hits.
  void resume();

  void loadView() override;
  void viewWillDisappear(bool animated) override;
  void dismissViewControllerAnimated(bool animated, Completion completion = {}) override;
  bool keyPressed(const QKeyEvent& event) override;

 private:
  friend class SearchBar;
  void followText();
  bool passReturn();

  void begin(ViewController& host);
  void end();
  void place(double top);

  std::shared_ptr<SearchBar> bar_ = std::make_shared<SearchBar>();
  std::shared_ptr<ViewController> results_;
  std::shared_ptr<View> statusStrip_, barHolder_;
  std::shared_ptr<Control> dimming_;
  QString searched_;
  // The search that another screen has ended.
  struct CutOff {
    QString text;
    QPointF offset;
  } cutOff_;
  bool isActive_ = false;
  bool isAskingResults_ = false;  // a key that they don't want comes back here

  // What is put back at the end.
  std::weak_ptr<View> home_;
  QRectF homeFrame_;
  std::weak_ptr<ScrollView> list_;  // in which the bar stood
  double addedInset_ = 0;
  bool hasStilledList_ = false;
  std::weak_ptr<NavigationController> barHiddenIn_;
};
