#pragma once

#include "api/shell_screen.h"
#include "platform/device/web/web_view.h"
#include "platform/views/controllers/view_controller.h"

class Button;
class Spinner;

// A web page over the whole screen, with a dark bar of its own below it. A page that was merely read is
// loaded anew whenever the screen is shown.
class QXRWebViewController : public ViewController, public ShellScreen {
 public:
  QUrl url;  // holds over the text
  QString urlString;

  void viewDidLoad() override;
  void viewWillAppear(bool animated) override;
  void viewDidAppear(bool animated) override;
  void viewWillDisappear(bool animated) override;
  bool keyPressed(const QKeyEvent& event) override;

  void navBackOrWebBack();
  void closeWebView();

  bool holdsWork() const override { return webView_ && webView_->isInUse(); }

  const std::shared_ptr<WebView>& webView() const { return webView_; }

 private:
  void addBottomNavBar();

  WebViewDelegate loads_;
  std::shared_ptr<WebView> webView_;
  std::shared_ptr<Button> closeButton_;
  std::shared_ptr<Spinner> loadIndicator_;
  bool isBelowFile_ = false;
};
