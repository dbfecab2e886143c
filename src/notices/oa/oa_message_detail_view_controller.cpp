#include "notices/oa/oa_message_detail_view_controller.h"

#include "chat/screen/system/system_message_text_field.h"
#include "notices/common/notice_look.h"
#include "platform/base/localized.h"
#include "platform/views/text/label.h"
#include "store/items/oa_msg.h"
#include "ui_kit/web/html_body_table.h"

namespace {

constexpr double kRow = 44, kCaptionWidth = 85, kLeastBody = 200;

const QString kPrefix =
    R"(<meta name="viewport" content="width=device-width; maximum-scale=1; initial-scale=1.0; user-scalable=yes"/>)"
    R"(<style>   html,body{word-wrap:break-word;}</style>)";

// Gives its lower edge.
double addRow(View& header, double top, const QString& captionKey, const QString& value) {
  const auto row =
      std::make_shared<SystemMessageTextField>(QRectF(10, top, header.width() - 20, kRow), kCaptionWidth);
  row->leftView->setText(localized(captionKey) + "：");
  row->leftView->setTextColor(white(0.7));
  row->setValue(value);
  header.addSubview(row);
  notice_look::addLine(header, 10, row->frame().bottom());
  return row->frame().bottom();
}

}  // namespace

void OAMessageDetailViewController::viewDidLoad() {
  setTitle(localized("查看OA消息"));
  view()->setBackgroundColor(Qt::white);
  tableView_ = HtmlBodyTable::make(notice_look::page(), kLeastBody);
  tableView_->setTableHeaderView(makeHeader());
  tableView_->loads.shouldStartLoad = HtmlBodyTable::leavesLinksToDesktop;
  view()->addSubview(tableView_);
  tableView_->loadBody(kPrefix + HtmlBodyTable::markupOf(oaChat_.content()));
}

std::shared_ptr<View> OAMessageDetailViewController::makeHeader() const {
  auto header = std::make_shared<View>(notice_look::page());
  const QString sender =
      oaChat_.sysName().isEmpty() ? QString() : oaChat_.name() + '(' + oaChat_.sysName() + ')';
  double bottom = addRow(*header, 2, "主       题", oaChat_.subject());
  bottom = addRow(*header, bottom, "发  送  者", sender);
  bottom = addRow(*header, bottom, "sendTime", notice_look::timeText(oaChat_.logTime()));
  header->setFrame({0, 0, header->width(), bottom + 0.5});
  return header;
}

bool OAMessageDetailViewController::holdsWork() const { return tableView_ && tableView_->holdsWork(); }

bool OAMessageDetailViewController::sbNavShouldPopViewControllerAnimated(SBNavigationController&, bool) {
  return !tableView_->returnsToForm();
}

void OAMessageDetailViewController::viewWillAppear(bool animated) {
  ViewController::viewWillAppear(animated);
  notice_look::showBar(*this);
}

void OAMessageDetailViewController::viewDidAppear(bool animated) {
  ViewController::viewDidAppear(animated);
  oaChat_.clearUnReadNumAndSaveIfNeed();
}
