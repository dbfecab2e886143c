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

}  // namespace

double SystemMessageDetailController::addRow(double top, const char* caption, const QString& value) {
  const double width = Phone::shared().size.width(), bottom = top + 44;
  const auto row = std::make_shared<SystemMessageTextField>(QRectF(10, top, width - 20, bottom - top), 50);
  row->leftView->setText(localized(caption) + "：");
  row->leftView->setTextColor(white(0.7));
  row->rightView->setText(value);
  view()->addSubview(row);
  const auto line = std::make_shared<View>(QRectF(10, bottom, width, 0.5));
  line->setBackgroundColor(rgb(205, 208, 209));
  view()->addSubview(line);
  return bottom;
}

void SystemMessageDetailController::viewDidLoad() {
  ViewController::viewDidLoad();
  setTitle(localized("readSystemMessage"));
  view()->setBackgroundColor(Qt::white);
  const QString time =
      dates::stringWithFormat(sysChat_.logTime() + kSecondsFrom1970To2001, "yyyy-MM-dd HH:mm:ss");
  const double top = addRow(addRow(2, "subject", sysChat_.subject()), "systemMessageTime", time) + 2;

  const Phone& phone = Phone::shared();
  const double height = phone.applicationFrame().height() - phone.navigationBarHeight - top;
  const auto body = HtmlBodyTable::make({0, top, phone.size.width(), height}, height);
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
