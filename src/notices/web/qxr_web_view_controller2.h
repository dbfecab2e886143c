#pragma once

#include "api/shell_screen.h"
#include "platform/device/web/web_view.h"
#include "platform/views/controllers/view_controller.h"

class BarButtonItem;
class PageProgressBar;

// A web page under the navigation bar. It is loaded once.
class QXRWebViewController2 : public ViewController, public ShellScreen {
 public:
  QString urlString;
  QString titleStr;
  bool isShowTitle = false;  // each page's own title takes the place of the screen's

  void viewDidLoad() override;
  void viewDidAppear(bool animated) override;

  void leftBarPressedHandle();
  void closeView();

  bool holdsWork() const override { return webView_ && webView_->isInUse(); }

  const std::shared_ptr<WebView>& webView() const { return webView_; }

 private:
  void didFinishLoad();
  void showCloseItem(bool shows);

  WebViewDelegate loads_;
  std::shared_ptr<WebView> webView_;
  std::shared_ptr<PageProgressBar> progressBar_;
  std::shared_ptr<BarButtonItem> rightButtonItem_;
  bool isPageRequested_ = false;
};
