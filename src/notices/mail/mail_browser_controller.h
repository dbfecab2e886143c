#pragma once

#include "api/shell_screen.h"
#include "platform/device/web/web_view.h"
#include "platform/views/controllers/view_controller.h"
#include "ui_kit/navigation/sb_navigation_controller.h"
#include "ui_kit/web/way_to_refused.h"

class JSONRequestOperation;
struct JSONResponse;
class MailChat;
class PageProgressBar;

// The web mail, signed in with a key that it hands out for one use. Opened at a mail, it marks all as read
// once that is there.
class MailBrowserController : public ViewController,
                              public ShellScreen,
                              public pSBNavigationControllerDelegate {
 public:
  explicit MailBrowserController(MailChat* mailChat = nullptr) : mailChat_(mailChat) {}

  void viewDidLoad() override;
  void viewWillAppear(bool animated) override;
  void viewDidAppear(bool animated) override;
  void viewWillDisappear(bool animated) override;
  bool keyPressed(const QKeyEvent& event) override;
  bool sbNavShouldPopViewControllerAnimated(SBNavigationController&, bool) override;

  // Only a letter is work: whoever has opened an attachment has read that mail.
  bool holdsWork() const override { return webView_ && (webView_->holdsWriting() || webView_->hasRefused()); }

  WebView& webView() const { return *webView_; }

 private:
  bool hasPage() const;
  void markRead();
  void leaveReadMails();
  void requestOpenKey();
  void logIn(const JSONResponse& response);
  void giveUp();

  MailChat* const mailChat_;
  WebViewDelegate loads_;
  std::shared_ptr<WebView> webView_;
  std::shared_ptr<PageProgressBar> progressBar_;
  std::shared_ptr<JSONRequestOperation> operation_;
  bool hasKey_ = false;
  WayToRefused wayToLetter_;
};
