#include "chat/screen/system/system_message_detail_controller.h"

#include "chat/screen/system/system_message_text_field.h"
#include "platform/base/clock.h"
#include "platform/base/localized.h"
#include "platform/views/controllers/navigation_controller.h"
#include "platform/views/text/label.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/phone.h"
#include "store/items/sys_chat.h"
#include "ui_kit/web/html_body_table.h"
#include "utilities/dates.h"

namespace {

const QString kPageHead =
    R"(<meta name="viewport" content="width=device-width; maximum-scale=4; initial-scale=1.0; user-scalable=yes"/>)";

// Gives its lower edge.
double addRow(View& header, double top, const char* caption, const QString& value) {
  const auto row = std::make_shared<SystemMessageTextField>(QRectF(10, top, header.width() - 20, 44), 50);
  row->leftView->setText(localized(caption) + "：");
  row->leftView->setTextColor(white(0.7));
  row->setValue(value);
  header.addSubview(row);
  const double bottom = row->frame().bottom();
  const auto line = std::make_shared<View>(QRectF(10, bottom, header.width(), 0.5));
  line->setBackgroundColor(rgb(205, 208, 209));
  header.addSubview(line);
  return bottom;
}

}  // namespace

void SystemMessageDetailController::viewDidLoad() {
  ViewController::viewDidLoad();
  setTitle(localized("readSystemMessage"));
  view()->setBackgroundColor(Qt::white);
  const Phone& phone = Phone::shared();
  const QRectF page(0, 0, phone.size.width(), phone.applicationFrame().height() - phone.navigationBarHeight);
  const auto header = std::make_shared<View>(page);
  const QString time =
      dates::stringWithFormat(sysChat_.logTime() + kSecondsFrom1970To2001, "yyyy-MM-dd HH:mm:ss");
  const double subject = addRow(*header, 2, "subject", sysChat_.subject());
  header->setFrame({0, 0, page.width(), addRow(*header, subject, "systemMessageTime", time) + 2});

  const auto body = HtmlBodyTable::make(page, std::max(0.0, page.height() - header->height()));
  body->setTableHeaderView(header);
  body->setBackgroundColor(Qt::white);
  body->loads.shouldStartLoad = HtmlBodyTable::leavesLinksToDesktop;
  view()->addSubview(body);
  body->loadBody(kPageHead + HtmlBodyTable::markupOf(sysChat_.htmlContent()));
}

void SystemMessageDetailController::viewWillAppear(bool animated) {
  ViewController::viewWillAppear(animated);
  if (auto* stack = navigationController()) stack->setNavigationBarHidden(false, true);
}

void SystemMessageDetailController::viewDidAppear(bool animated) {
  ViewController::viewDidAppear(animated);
  sysChat_.clearUnReadNumAndSaveIfNeed();
}
