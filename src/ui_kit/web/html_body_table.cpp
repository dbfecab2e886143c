#include "ui_kit/web/html_body_table.h"

#include "api/router.h"
#include "platform/base/delegate.h"
#include "platform/base/files.h"
#include "platform/device/desktop.h"
#include "platform/views/lists/table_view_cell.h"
#include "ui_kit/web/page_dialog.h"

#include <QDir>
#include <QJsonArray>
#include <QJsonDocument>
#include <QRegularExpression>

namespace {

// In bytes. A web view takes 2 MB, of which each byte may need three; one pasted photo is more than that.
constexpr qsizetype kLongestLoaded = 600'000;
constexpr double kPatienceSeconds = 1;

const QString kScripts = ":/scripts/htmlBody/";

QString resource(const QString& name) {
  return QString::fromUtf8(files::read(kScripts + name).value_or(QByteArray()));
}

// Pictures alone may come from elsewhere. The rule holds from its place on, so it stands before all else. The
// program's own scripts are not bound by it.
const QString& guard() {
  static const QString guard =
      R"(<meta data-guard http-equiv="Content-Security-Policy" content="script-src 'none'; object-src 'none'; )"
      R"(frame-src 'none'; style-src 'unsafe-inline'; media-src data:">)"
      "<style data-guard>" +
      resource("style.css") + "</style>";
  return guard;
}

// Pictures come while the text below them is being read. The nearest edge above the reader tells how far that
// has been pushed, whatever stands side by side.
const QString kGrownAbove = R"((reading => {
  let nearest = -Infinity, grown = 0;
  for (const part of document.body.querySelectorAll(':not(marquee *)')) {
    const [box] = part.getClientRects();
    if (!box) continue;
    const zoom = part.closest('table[style*=zoom]')?.style.zoom || 1;
    const edges = [box.top, box.bottom].map(edge => edge * zoom + scrollY);
    const known = part.knownEdges ?? edges;
    part.knownEdges = edges;
    for (const i of [0, 1]) {
      if (known[i] < nearest || known[i] > reading) continue;
      nearest = known[i];
      grown = edges[i] - known[i];
    }
  }
  return grown;
})(%1))";

const QString kReadBody = R"((() => {
  if (location.protocol != 'data:' || document.readyState != 'complete') return '';
  if (document.activeElement?.matches('select[size], textarea')) return '';  // it would stay unfolded, or as grown
  let markup = document.documentElement.innerHTML;
  for (const guard of document.querySelectorAll('head > [data-guard]')) markup = markup.replace(guard.outerHTML, '');
  return markup;
})())";

}  // namespace

HtmlBodyTable::HtmlBodyTable(const QRectF& frame, double minHeight)
    : TableView(frame),
      minHeight_(minHeight),
      webViewHeight_(minHeight),
      webView_(std::make_shared<WebView>(QRectF(0, 0, frame.width(), minHeight))),
      cell_(std::make_shared<TableViewCell>(CellStyle::kDefault, "tableViewCellReuseIdetify")) {
  webView_->setScrollEnabled(false);
  cell_->setSelectionStyle(CellSelectionStyle::kNone);
  cell_->contentView()->addSubview(webView_);
  setSeparatorStyle(SeparatorStyle::kNone);
  setAllowsSelection(false);
  rows_.numberOfRows = [](TableView&, int) { return 1; };
  rows_.cellForRow = [this](TableView& table, IndexPath) {
    const auto used = table.dequeueReusableCell(cell_->reuseIdentifier());
    return used ? used : cell_;
  };
  events_.heightForRow = [this](TableView&, IndexPath) { return webViewHeight_; };
  events_.didScroll = [this](ScrollView&) { followReader(); };
  page_.shouldStartLoad = [this](WebView&, const QUrl& url, WebNavigationType type) {
    return shouldStartLoad(url, type);
  };
  page_.didSendForm = [this](WebView&) { wayToForm_.didSend(); };
  page_.didStartLoad = [this](WebView& view) {
    view.showWaiting();
    isTextAwaited_ = true;
  };
  page_.didFinishLoad = [this](WebView&) {
    wayToForm_.didEndLoad();
    didFinishLoad();
  };
  page_.didFailLoad = [this](WebView& page, const WebError& error) {
    wayToForm_.didEndLoad();
    if (loads.didFailLoad) loads.didFailLoad(page, error);
  };
  page_.showDialog = showPageDialog;  // of a page that a link has led to
  page_.didFetchFile = [](WebView&, const QString& path) { router::previewFile(path); };
  page_.contentHeightDidChange = [this](WebView&, double) {
    autoWebViewHeight();
    // One picture whose server doesn't answer would hold up all that follows the load for minutes.
    if (!std::exchange(isTextAwaited_, false)) return;
    patience_ = Timer::once(kPatienceSeconds, [this] {
      if (webView_->isLoading() && !hasReaderLeft_) didFinishLoad();
    });
  };
  page_.didPaint = [this](WebView& view, double top) {
    if (isElsewhere()) return;
    view.setFrame({{0, top}, view.frame().size()});
    isPageMoving_ = false;
    followReader();
  };
}

const QString HtmlBodyTable::kTab = "<span style='padding-left:5px'>\t</span>";

std::shared_ptr<HtmlBodyTable> HtmlBodyTable::make(const QRectF& frame, double minHeight) {
  auto table = std::make_shared<HtmlBodyTable>(frame, minHeight);
  table->webView_->delegate = delegateOf(table.get(), &HtmlBodyTable::page_);
  table->setDelegate(delegateOf(table.get(), &HtmlBodyTable::events_));
  table->setDataSource(delegateOf(table.get(), &HtmlBodyTable::rows_));
  return table;
}

bool HtmlBodyTable::leavesLinksToDesktop(WebView&, const QUrl& url, WebNavigationType type) {
  const bool isForDesktop = type == WebNavigationType::kLinkClicked && url.scheme().startsWith("http");
  if (isForDesktop) desktop::openUrl(url.toString(QUrl::FullyEncoded));
  return !isForDesktop;
}

QString HtmlBodyTable::markupOf(const QString& text) {
  // Plain texts have names and keys in such brackets.
  const auto tagOf = [](const QString& names) {
    return QRegularExpression("<(!--|/?(" + names + ")(\\s[^<]*)?/?>)",
                              QRegularExpression::CaseInsensitiveOption);
  };
  static const QRegularExpression kTag = tagOf(
      "article|blockquote|body|br|center|div|dl|form|h[1-6r]|head|html|img|input|li|main|meta|ol|p|pre"
      "|section|style|table|tbody|t[dhr]|ul");
  static const QRegularExpression kTagInLine = tagOf("a|b|big|em|font|i|s|small|span|strong|sub|sup|u");
  if (text.contains(kTag)) return text;
  // Where there is only a link or a colour, the lines are those of a plain text. Blanks may indent its tags.
  if (text.contains(kTagInLine))
    return "<div data-plain style='white-space:pre-line'>" + text.trimmed() + "</div>";
  // An address may have "&region" in it, which a page would show as "®ion".
  static const QRegularExpression kPlainAnd("&(?!#?\\w+;)");
  static const QRegularExpression kEmptyAround(R"(^\s*\n|\s+$)");  // the first line keeps its indent
  return "<div data-plain style='white-space:pre-wrap'>" +
         QString(text)
             .remove(kEmptyAround)
             .replace(kPlainAnd, "&amp;")
             .replace('<', "&lt;")
             .replace('\t', kTab)
             .replace("\r\n", "\n")
             .replace('\n', "<br>") +
         "</div>";
}

void HtmlBodyTable::loadBody(const QString& html) {
  // Heights of the screen would be those of the page, which grows with them.
  static const QRegularExpression kOfScreen(R"((?<=[\s:(,])(-?\d*\.?\d+)[dls]?vh\b(?=[^<>]*(>|</style)))",
                                            QRegularExpression::CaseInsensitiveOption);
  // The page has no address of its own that would complete these.
  static const QRegularExpression kSameScheme(R"((\s(?:href|src)\s*=\s*["']?)(?=//[^<>]*>))",
                                              QRegularExpression::CaseInsensitiveOption);
  static const QRegularExpression kNoScheme(R"((\shref\s*=\s*["']?)(?=www\.[^<>]*>))",
                                            QRegularExpression::CaseInsensitiveOption);
  const double screen =
      std::max(height() - (tableHeaderView() ? tableHeaderView()->height() : 0), minHeight_);
  const QString body = QString(html)
                           .replace(kOfScreen, QString("calc(\\1*%1px)").arg(screen / 100))
                           .replace(kSameScheme, "\\1https:")
                           .replace(kNoScheme, "\\1http://");
  const bool isLong = body.toUtf8().size() > kLongestLoaded;
  longBody_ = isLong ? body : QString();
  hasReaderLeft_ = false;
  webView_->loadHtmlOnArrival(isLong ? guard() : guard() + body);
}

// A text that sent its reader on by itself would put a stranger's page below the sender's name, also when he
// has come back to it.
bool HtmlBodyTable::shouldStartLoad(const QUrl& url, WebNavigationType type) {
  if (url.scheme() == "data" && type == WebNavigationType::kBackForward) {
    hasReaderLeft_ = false;
    return true;
  }
  const bool isByReader = type == WebNavigationType::kLinkClicked ||
                          type == WebNavigationType::kFormSubmitted ||
                          type == WebNavigationType::kBackForward;
  if (!isByReader && !hasReaderLeft_) return false;
  if (url.scheme() == "place") {
    const double place = url.path().toDouble();
    const double top =
        place > 0 ? contentOffset().y() - placeOfReader() + place : 0;  // above all: the header
    setContentOffset(restingOffset({0, top}), true);
    return false;
  }
  if (loads.shouldStartLoad && !loads.shouldStartLoad(*webView_, url, type)) return false;
  hasReaderLeft_ = hasReaderLeft_ || url.scheme().startsWith("http");
  return true;
}

bool HtmlBodyTable::returnsToForm() { return wayToForm_.leadsBack(*webView_); }

const QString& HtmlBodyTable::fittingScript() {
  static const QString script = [] {
    QString all;
    for (const QString& part : QDir(kScripts).entryList({"*.js"})) all += resource(part);
    return all;
  }();
  return script;
}

// Scripts run in their order, so nobody who hears of the load reads the page while it is empty.
void HtmlBodyTable::didFinishLoad() {
  if (isElsewhere() != webView_->isScrollEnabled()) autoWebViewHeight();
  if (!longBody_.isEmpty() && webView_->url().scheme() == "data") {
    const QByteArray quoted = QJsonDocument(QJsonArray{guard() + longBody_}).toJson(QJsonDocument::Compact);
    webView_->evaluate("if (location.protocol == 'data:') void (document.documentElement.innerHTML = " +
                       QString::fromUtf8(quoted) + "[0])");
  }
  webView_->evaluate(fittingScript());
  if (loads.didFinishLoad) loads.didFinishLoad(*webView_);
  return_ = Timer::once(kPatienceSeconds, [this] { isReturning_ = false; });  // its pictures may come last
}

void HtmlBodyTable::readBody(std::function<void(const QString&)> completion) {
  webView_->evaluate(kReadBody, [completion = std::move(completion)](const QString& markup) {
    if (markup.startsWith("<head>")) completion(markup);
  });
}

// A page that a link has led to goes by the height of its view, as it does in a browser: it would grow with
// that again and again, and what scrolls within it would have nothing that scrolls it.
void HtmlBodyTable::showElsewhere() {
  if (webView_->isScrollEnabled()) return;
  placeLeft_ = contentOffset();
  webViewHeight_ = height();
  webView_->setFrame({{}, bounds().size()});
  webView_->setScrollEnabled(true);
  reloadData();
  setContentOffset(restingOffset({0, tableHeaderView() ? tableHeaderView()->height() : 0}));
}

void HtmlBodyTable::autoWebViewHeight() {
  if (isElsewhere()) return showElsewhere();
  isReturning_ = isReturning_ || webView_->isScrollEnabled();
  webView_->setScrollEnabled(false);
  webViewHeight_ = std::max(webView_->wholeContentHeight(), minHeight_);
  webView_->setFrame(
      {0, webView_->frame().y(), width(), std::min(webViewHeight_, WebView::kLargestContentHeight)});
  reloadData();
  // The place lies below pictures that are still to come.
  if (isReturning_) setContentOffset(restingOffset(placeLeft_));
  followReader();
  webView_->evaluate(kGrownAbove.arg(placeOfReader()),
                     [this, isReturning = isReturning_](const QString& grown) {
                       if (!isReturning) shiftContentOffset({0, grown.toDouble()});
                     });
  if (heightDidChange) heightDidChange();
}

double HtmlBodyTable::placeOfReader() const {
  return contentOffset().y() - (tableHeaderView() ? tableHeaderView()->height() : 0);
}

// A web view that is lower than its page moves along the row before the reader comes to its edge, together
// with the picture of its new place. One move at a time, so that no picture is taken for that of the next.
void HtmlBodyTable::followReader() {
  const double room = webViewHeight_ - webView_->height();
  const double reading = placeOfReader();
  const double pageTop = webView_->frame().y();
  const bool isWithin =
      reading - height() >= pageTop && reading + 2 * height() <= pageTop + webView_->height();
  if (isPageMoving_ || (isWithin && pageTop <= room)) return;
  const double top = std::round(std::clamp(reading - (webView_->height() - height()) / 2, 0.0, room));
  if (std::abs(top - pageTop) < 1) return;
  isPageMoving_ = true;
  webView_->evaluate(QString("scrollTo({top: %1, behavior: 'instant'}); scrollY").arg(qint64(top)),
                     [this, pageTop](const QString& reached) {
                       // At the end of a page that has become shorter nothing moves, and nothing is painted.
                       if (std::abs(reached.toDouble() - pageTop) < 1) isPageMoving_ = false;
                     });
}
