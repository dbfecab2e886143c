#include "notices/web/qxr_web_view_controller.h"

#include "api/router.h"
#include "notices/web/web_address.h"
#include "platform/base/delegate.h"
#include "platform/base/localized.h"
#include "platform/views/bars/navigation_bar.h"
#include "platform/views/controllers/navigation_controller.h"
#include "platform/views/controls/button.h"
#include "platform/views/controls/key_buttons.h"
#include "platform/views/controls/spinner.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/phone.h"
#include "ui_kit/navigation/way_back.h"
#include "ui_kit/web/page_dialog.h"
#include "utilities/theme.h"

#include <QKeyEvent>

namespace {

constexpr double kBar = 44;

std::shared_ptr<Button> barButton(const QString& titleKey, const Image& picture, Control::Action action) {
  auto button = std::make_shared<Button>();
  button->setTitle(localized(titleKey));
  button->setFont(Font::system(16));
  button->setTitleColor(Qt::white);
  button->setImage(picture);
  button->sizeToFit();
  button->addAction(ControlEvent::kTouchUpInside, std::move(action));
  return button;
}

}  // namespace

void QXRWebViewController::viewDidLoad() {
  view()->setFrame(Phone::shared().screenBounds());
  view()->setBackgroundColor(ThemeManager::themeStatusbarNoticeBackgroundColor());
  webView_ =
      std::make_shared<WebView>(view()->bounds().adjusted(0, Phone::shared().statusBarHeight, 0, -kBar));
  webView_->setAutoresizing(kFlexibleHeight);
  webView_->delegate = delegateOf(this, &QXRWebViewController::loads_);
  view()->addSubview(webView_);
  addBottomNavBar();
  loadIndicator_ = std::make_shared<Spinner>(Spinner::Kind::kGray);
  loadIndicator_->setCenter(view()->bounds().center());
  view()->addSubview(loadIndicator_);
  if (!url.isEmpty() || !urlString.isEmpty())
    loadIndicator_->startAnimating();  // the engine may have to start

  loads_.showDialog = showPageDialog;
  loads_.didStartLoad = [this](WebView&) { loadIndicator_->startAnimating(); };
  loads_.didFailLoad = [this](WebView&, const WebError&) { loadIndicator_->stopAnimating(); };
  // The text can be read, and its pictures may take much longer.
  loads_.contentHeightDidChange = [this](WebView&, double) { loadIndicator_->stopAnimating(); };
  loads_.didFinishLoad = [this](WebView& page) {
    loadIndicator_->stopAnimating();
    closeButton_->setHidden(!page.canGoBack());
  };
  // The page with the link is read on; the address of a file alone leaves none.
  loads_.didFetchFile = [this](WebView& page, const QString& path) {
    isBelowFile_ = !page.url().isEmpty();
    if (!isBelowFile_) closeWebView();
    router::previewFile(path);
  };
}

void QXRWebViewController::addBottomNavBar() {
  const auto bar = std::make_shared<View>(QRectF(0, view()->height() - kBar, view()->width(), kBar));
  bar->setBackgroundColor(rgb(43, 47, 50));
  bar->setAutoresizing(kFlexibleTopMargin);
  const auto back =
      barButton(" 返回", NavigationBar::backArrow(Qt::white), [this](Control&) { navBackOrWebBack(); });
  back->setCenter({10 + back->width() / 2, kBar / 2});
  bar->addSubview(back);
  closeButton_ =
      barButton(" 关闭", themeImage("blue122/bottombar-Close"), [this](Control&) { closeWebView(); });
  closeButton_->setCenter({bar->width() - 10 - closeButton_->width() / 2, kBar / 2});
  closeButton_->setHidden(true);
  bar->addSubview(closeButton_);
  view()->addSubview(bar);
}

void QXRWebViewController::viewWillAppear(bool animated) {
  ViewController::viewWillAppear(animated);
  if (NavigationController* stack = navigationController()) stack->setNavigationBarHidden(true, true);
}

// Not before: the engine's start would make the way in stutter. What has been written in a page stays.
void QXRWebViewController::viewDidAppear(bool animated) {
  ViewController::viewDidAppear(animated);
  if (std::exchange(isBelowFile_, false) || webView_->isInUse()) return;
  if (!url.isEmpty()) return webView_->loadUrl(url);
  if (!urlString.isEmpty()) webView_->loadUrl(webAddressOf(urlString));
}

void QXRWebViewController::viewWillDisappear(bool animated) {
  ViewController::viewWillDisappear(animated);
  if (NavigationController* stack = navigationController()) stack->setNavigationBarHidden(false, true);
}

// As the button does.
bool QXRWebViewController::keyPressed(const QKeyEvent& event) {
  if (!key_buttons::leadsBack(event) || !webView_->canGoBack()) return ViewController::keyPressed(event);
  if (!event.isAutoRepeat()) navBackOrWebBack();
  return true;
}

// A page may have gone on without a load, and may answer each step back with one forward.
void QXRWebViewController::navBackOrWebBack() {
  if (!webView_->goBack()) return closeWebView();
  closeButton_->setHidden(false);
}

void QXRWebViewController::closeWebView() { way_back::pop(*this); }
