#include "notices/mail/mail_browser_controller.h"

#include "api/router.h"
#include "notices/mail/web_mail.h"
#include "platform/base/delegate.h"
#include "platform/device/desktop.h"
#include "platform/views/controls/key_buttons.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/phone.h"
#include "store/receiving/mail_service.h"
#include "ui_kit/alerts/alert_view_util.h"
#include "ui_kit/navigation/back_bar.h"
#include "ui_kit/navigation/way_back.h"
#include "ui_kit/web/page_dialog.h"
#include "ui_kit/web/page_progress_bar.h"
#include "utilities/theme.h"
#include "utilities/web_requests.h"

#include <QKeyEvent>

void MailBrowserController::viewDidLoad() {
  view()->setFrame(Phone::shared().screenBounds());
  view()->setBackgroundColor(ThemeManager::themeStatusbarNoticeBackgroundColor());
  const double top = Phone::shared().statusBarHeight;
  webView_ = std::make_shared<WebView>(view()->bounds().adjusted(0, top, 0, -addBackBar(*this)));
  view()->addSubview(webView_);
  progressBar_ = std::make_shared<PageProgressBar>(top, view()->width());
  view()->addSubview(progressBar_);

  // Only what the reader taps: no mail starts another program, and the login's address holds a secret.
  loads_.shouldStartLoad = [](WebView&, const QUrl& url, WebNavigationType type) {
    const QString address = url.toString(QUrl::FullyEncoded), word = kWebMailOutsideWord.text();
    if (type == WebNavigationType::kLinkClicked && url.scheme().startsWith("http") && !word.isEmpty() &&
        address.contains(word))
      desktop::openUrl(address);
    return true;
  };
  loads_.didSendForm = [this](WebView&) { wayToLetter_.didSend(); };
  loads_.showDialog = showPageDialog;
  loads_.didStartLoad = [this](WebView&) { progressBar_->advanceTo(PageProgressBar::kStarted); };
  loads_.didFinishLoad = [this](WebView&) {
    progressBar_->advanceTo(PageProgressBar::kEnded);
    wayToLetter_.didEndLoad();
  };
  loads_.contentHeightDidChange = [this](WebView&, double) { markRead(); };
  // The page before stays, and with it what has been written there.
  loads_.didFailLoad = [this](WebView&, const WebError& error) {
    if (error.isCancelled || hasPage()) progressBar_->advanceTo(PageProgressBar::kEnded);
    if (error.isCancelled) return;
    wayToLetter_.didEndLoad();
    hasPage() ? AlertViewUtil::showNetWorkToast() : giveUp();
  };
  loads_.didFetchFile = [](WebView&, const QString& path) { router::previewFile(path); };
}

void MailBrowserController::viewWillAppear(bool animated) {
  ViewController::viewWillAppear(animated);
  webView_->delegate = delegateOf(this, &MailBrowserController::loads_);
  if (NavigationController* stack = navigationController()) stack->setNavigationBarHidden(true, true);
}

// Not before: a screen that is still on its way in could not leave again.
void MailBrowserController::viewDidAppear(bool animated) {
  ViewController::viewDidAppear(animated);
  if (mailChat_) leaveReadMails();
  markRead();
  if (!hasKey_) return requestOpenKey();
  if (!webView_->isLoading()) progressBar_->advanceTo(PageProgressBar::kEnded);  // it ended unheard
}

void MailBrowserController::viewWillDisappear(bool animated) {
  ViewController::viewWillDisappear(animated);
  if (const auto operation = std::exchange(operation_, nullptr)) operation->cancel();
  webView_->delegate.reset();
  if (NavigationController* stack = navigationController()) stack->setNavigationBarHidden(false, false);
}

// Esc leaves the mailbox, as the button does. The other keys for the way back lead to the page before, as in
// browsers.
bool MailBrowserController::keyPressed(const QKeyEvent& event) {
  if (!key_buttons::leadsBack(event) || event.key() == Qt::Key_Escape || !webView_->canGoBack())
    return ViewController::keyPressed(event);
  if (event.isAutoRepeat()) return true;
  if (webView_->hasRefused() && !webView_->hasPassedRefused()) {
    webView_->returnToRefused();
  } else {
    webView_->goBack();
  }
  return true;
}

bool MailBrowserController::sbNavShouldPopViewControllerAnimated(SBNavigationController&, bool) {
  if (wayToLetter_.leadsBack(*webView_)) return false;
  markRead();
  return true;
}

bool MailBrowserController::hasPage() const { return webView_->contentHeight() > 0; }

// Nobody has read a mail that the line has kept back.
void MailBrowserController::markRead() {
  if (mailChat_ && hasPage()) MailService::cleanUnread();
}

// Notices on the desktop open one mail after the other. Each is a page of its own, and the way back would
// lead through all of a day's.
void MailBrowserController::leaveReadMails() {
  if (TQAlertView::currentAletView()) return;  // one of them may be asking something
  auto screens = navigationController()->viewControllers();
  std::erase_if(screens, [this](const auto& screen) {
    const auto* mail = dynamic_cast<const MailBrowserController*>(screen.get());
    return mail && mail != this && mail->mailChat_ && !mail->holdsWork();
  });
  navigationController()->setViewControllers(screens, false);
  // One that has been answered may still be sending. It goes when the next mail is opened.
  for (const auto& screen : screens) {
    const auto* mail = dynamic_cast<const MailBrowserController*>(screen.get());
    if (mail && mail != this && mail->mailChat_) mail->webView_->settleWriting();
  }
}

void MailBrowserController::requestOpenKey() {
  if (!web_mail::canLogIn()) return giveUp();
  progressBar_->advanceTo(PageProgressBar::kAsked);
  operation_ =
      web::send({.url = web_mail::openKeyUrl()}, [screen = weak(this)](const JSONResponse& response) {
        if (const auto self = screen.lock(); self && self->operation_ && !response.isCancelled)
          self->logIn(response);
      });
}

// A key is worth trying also when it comes with an error.
void MailBrowserController::logIn(const JSONResponse& response) {
  operation_ = nullptr;
  const QJsonValue data = std::as_const(response).json.value_or(QJsonValue()).toObject().value("data");
  if (!data["kid"].isString() || !data["kvalue"].isString()) return giveUp();
  hasKey_ = true;
  webView_->loadUrl(web_mail::createLoginUrl(data["kid"].toString(), data["kvalue"].toString(), mailChat_));
}

void MailBrowserController::giveUp() {
  if (navigationController()) AlertViewUtil::showNetWorkToast();
  way_back::popLater(*this, 0);
}
