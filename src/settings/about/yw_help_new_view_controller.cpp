#include "settings/about/yw_help_new_view_controller.h"

#include "api/router.h"
#include "platform/base/delegate.h"
#include "platform/views/controllers/navigation_controller.h"
#include "platform/views/tree/phone.h"
#include "ui_kit/alerts/alert_view_util.h"
#include "ui_kit/navigation/back_bar.h"
#include "ui_kit/navigation/way_back.h"
#include "ui_kit/web/page_dialog.h"
#include "ui_kit/web/page_progress_bar.h"
#include "utilities/theme.h"

void YWHelpNewViewController::viewDidLoad() {
  view()->setFrame(Phone::shared().screenBounds());
  view()->setBackgroundColor(ThemeManager::themeStatusbarNoticeBackgroundColor());
  const double top = Phone::shared().applicationFrame().top();
  webView_ = std::make_shared<WebView>(view()->bounds().adjusted(0, top, 0, -addBackBar(*this)));
  webView_->setBackgroundColor(Qt::white);
  view()->addSubview(webView_);
  progressBar_ = std::make_shared<PageProgressBar>(top, view()->width());
  view()->addSubview(progressBar_);

  loads_.showDialog = showPageDialog;
  loads_.didStartLoad = [this](WebView&) { progressBar_->advanceTo(PageProgressBar::kStarted); };
  loads_.didFinishLoad = [this](WebView&) { progressBar_->advanceTo(PageProgressBar::kEnded); };
  loads_.didFailLoad = [this](WebView&, const WebError& error) {
    if (!error.isCancelled) showNoNetToast();  // else a link was followed before the page was whole
  };
  loads_.didFetchFile = [](WebView&, const QString& path) { router::previewFile(path); };
}

void YWHelpNewViewController::viewWillAppear(bool animated) {
  ViewController::viewWillAppear(animated);
  webView_->delegate = delegateOf(this, &YWHelpNewViewController::loads_);
}

// Not before: the engine's start would make the way in stutter.
void YWHelpNewViewController::viewDidAppear(bool animated) {
  ViewController::viewDidAppear(animated);
  if (NavigationController* stack = navigationController()) stack->setNavigationBarHidden(true, true);
  if (std::exchange(hasBegun_, true)) return;
  if (kHelpPage.text().isEmpty()) return showNoNetToast();
  webView_->loadUrl(kHelpPage.text());
}

void YWHelpNewViewController::viewWillDisappear(bool animated) {
  ViewController::viewWillDisappear(animated);
  webView_->delegate.reset();
  if (NavigationController* stack = navigationController()) stack->setNavigationBarHidden(false, false);
}

void YWHelpNewViewController::showNoNetToast() {
  AlertViewUtil::showNetWorkToast();
  webView_->delegate.reset();
  way_back::popLater(*this, 1);
}
