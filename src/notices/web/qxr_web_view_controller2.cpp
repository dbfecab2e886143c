#include "notices/web/qxr_web_view_controller2.h"

#include "api/router.h"
#include "notices/web/web_address.h"
#include "platform/base/delegate.h"
#include "platform/base/localized.h"
#include "platform/views/bars/navigation_item.h"
#include "platform/views/tree/phone.h"
#include "ui_kit/navigation/bug_bar_button_item.h"
#include "ui_kit/navigation/way_back.h"
#include "ui_kit/status/hp_progress_hud.h"
#include "ui_kit/web/page_dialog.h"
#include "ui_kit/web/page_progress_bar.h"
#include "utilities/text.h"
#include "utilities/theme.h"

void QXRWebViewController2::viewDidLoad() {
  setTitle(titleStr);
  const QSizeF size =
      Phone::shared().applicationFrame().size() - QSizeF(0, Phone::shared().navigationBarHeight);
  webView_ = std::make_shared<WebView>(QRectF(QPointF(), size));
  webView_->delegate = delegateOf(this, &QXRWebViewController2::loads_);
  setView(webView_);
  progressBar_ = std::make_shared<PageProgressBar>(0, size.width());
  webView_->addSubview(progressBar_);
  progressBar_->advanceTo(PageProgressBar::kAsked);

  const auto back =
      std::make_shared<BarButtonItem>(localized("返回"), [this](BarButtonItem&) { leftBarPressedHandle(); });
  appendBackItemStyleWhite(*back, true);
  navigationItem()->setLeftItem(back);
  rightButtonItem_ =
      std::make_shared<BugBarButtonItem>(localized("关闭"), [this](BarButtonItem&) { closeView(); });

  loads_.showDialog = showPageDialog;
  loads_.didStartLoad = [this](WebView&) { progressBar_->advanceTo(PageProgressBar::kStarted); };
  loads_.didFinishLoad = [this](WebView&) { didFinishLoad(); };
  loads_.didFailLoad = [this](WebView&, const WebError&) {
    HPProgressHUD::dismiss();
    progressBar_->advanceTo(PageProgressBar::kEnded);
  };
  loads_.didFetchFile = [this](WebView& page, const QString& path) {
    if (page.url().isEmpty()) closeView();  // there is no page, only the file
    router::previewFile(path);
  };
}

void QXRWebViewController2::viewDidAppear(bool animated) {
  ViewController::viewDidAppear(animated);
  if (std::exchange(isPageRequested_, true)) return;
  urlString = webAddressOf(urlString);
  webView_->loadUrl(urlString);
}

void QXRWebViewController2::didFinishLoad() {
  progressBar_->advanceTo(PageProgressBar::kEnded);
  showCloseItem(webView_->canGoBack());
  if (!isShowTitle) return;
  // The engine's own title is the address where a page has none. A page may give it a whole book.
  webView_->evaluate("document.title.slice(0, 200)", [screen = weak(this)](const QString& title) {
    if (const auto self = screen.lock(); self && !text::isNullString(title)) self->setTitle(title);
  });
}

void QXRWebViewController2::showCloseItem(bool shows) {
  if (shows == navigationItem()->rightItems().empty())
    navigationItem()->setRightItem(shows ? rightButtonItem_ : nullptr);
}

void QXRWebViewController2::leftBarPressedHandle() {
  const bool hasGoneBack = webView_->goBack();
  showCloseItem(hasGoneBack);
  if (!hasGoneBack) closeView();
}

void QXRWebViewController2::closeView() { way_back::pop(*this); }
