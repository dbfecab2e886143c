#pragma once

#include "platform/base/site_settings.h"
#include "platform/device/web/web_view.h"
#include "platform/views/controllers/view_controller.h"

class PageProgressBar;

inline constexpr SiteSetting kHelpPage{"helpPage"};

// The help page of the product's web site, with a way back at the bottom in place of the navigation bar. It
// leaves by itself when the page can't be loaded.
class YWHelpNewViewController : public ViewController {
 public:
  void viewDidLoad() override;
  void viewWillAppear(bool animated) override;
  void viewDidAppear(bool animated) override;
  void viewWillDisappear(bool animated) override;

 private:
  void showNoNetToast();

  std::shared_ptr<WebView> webView_;
  std::shared_ptr<PageProgressBar> progressBar_;
  WebViewDelegate loads_;
  bool hasBegun_ = false;
};
