#pragma once

#include "platform/base/timer.h"
#include "platform/device/web/web_view.h"
#include "platform/views/lists/table_view.h"
#include "ui_kit/web/way_to_refused.h"

// A text that somebody else has written in HTML, as the one row of a table, so that it scrolls together with
// the table's header and footer. The row grows with the text. Its own scripts don't run, it has no frames, it
// leads nowhere by itself, and nothing in it becomes wider than the screen.
class HtmlBodyTable : public TableView {
 public:
  static std::shared_ptr<HtmlBodyTable> make(const QRectF& frame, double minHeight);
  explicit HtmlBodyTable(const QRectF& frame, double minHeight);

  // Whoever shows it may answer shouldStartLoad, didFinishLoad and didFailLoad.
  WebViewDelegate loads;
  std::function<void()> heightDidChange;

  // An answer to shouldStartLoad: tapped web links go to the desktop, as those to mail and phone always do.
  static bool leavesLinksToDesktop(WebView&, const QUrl& url, WebNavigationType type);

  // What others have written, which some systems send as plain text. A page would join its lines, and take
  // addresses in brackets for tags.
  static QString markupOf(const QString& text);
  // Stands for a tab in a text whose blanks are kept. A tab alone may be as narrow as nothing there: "800"
  // and "0.12" would read "8000.12".
  static const QString kTab;
  void loadBody(const QString& html);
  // What fits the text to the page. It may run again.
  static const QString& fittingScript();
  // The markup of the page as it is now, without what loadBody() has added. Not called for any other page.
  void readBody(std::function<void(const QString&)> completion);

  WebView& webView() const { return *webView_; }
  double webViewHeight() const { return webViewHeight_; }
  // A link or a form has led to another page, in the place of the text.
  bool isElsewhere() const { return webView_->url().scheme().startsWith("http"); }
  // The way back leads to a form that its server has refused, and the screen stays.
  bool returnsToForm();
  bool holdsWork() const { return webView_->isInUse() || webView_->hasRefused(); }
  // The page has to tell whether a drag begins where one can write, before that leads back.
  double touchDelay() const override { return 0; }

 private:
  bool shouldStartLoad(const QUrl& url, WebNavigationType type);
  void didFinishLoad();
  void autoWebViewHeight();
  void showElsewhere();
  void followReader();
  double placeOfReader() const;  // on the page

  const double minHeight_;
  double webViewHeight_;
  QPointF placeLeft_;         // for another page
  bool isReturning_ = false;  // there, until the text is whole
  Timer return_;
  bool isPageMoving_ = false;  // one that is longer than any web view
  const std::shared_ptr<WebView> webView_;
  const std::shared_ptr<TableViewCell> cell_;
  QString longBody_;            // is put into an empty page
  bool hasReaderLeft_ = false;  // for a page that may redirect
  WayToRefused wayToForm_;
  bool isTextAwaited_ = false;  // by its first height
  Timer patience_;
  WebViewDelegate page_;
  TableDataSource rows_;
  TableDelegate events_;
};
