#include "settings/about/yarrw_system_seting_about.h"

#include "api/accountx.h"
#include "platform/base/localized.h"
#include "platform/views/tree/phone.h"
#include "settings/about/feedback_mail.h"
#include "settings/about/yarrw_system_seting_feedback.h"
#include "settings/about/yw_help_new_view_controller.h"
#include "ui_kit/rows/page.h"
#include "utilities/device.h"
#include "utilities/geometry.h"
#include "utilities/theme.h"

namespace {

std::shared_ptr<Label> addSmallPrint(View& parent, double top, const QString& text) {
  const auto line = page::addLine(parent, top, text, 12, rgb(151, 151, 155));
  frame::setHeight(*line, 14);
  return line;
}

}  // namespace

void YARRWSystemSetingAbout::viewDidLoad() {
  RowsViewController::viewDidLoad();
  const auto header = std::make_shared<View>(QRectF(0, 0, page::width(), 0));
  const auto logo = page::addPicture(*header, 62, themeImage("About_logo"));
  const auto version = addSmallPrint(*header, frame::maxY(*logo) + 15,
                                     "iPhone " + localized("ywVersion") + 'V' + application::shortVersion());
  const QString address = feedback_mail::kRecipient.text();
  const auto service = addSmallPrint(*header, frame::maxY(*version) + 41,
                                     address.isEmpty() ? "" : localized("客服邮箱：") + address);
  frame::setHeight(*header, frame::maxY(*service) + 60 + tableView()->tableHeaderView()->height());
  tableView()->setTableHeaderView(header);
  tableView()->setScrollEnabled(false);
  addSmallPrint(*tableView(), Phone::shared().applicationFrame().height() - 44 - 26, localized("copyright"));
}

RowSections YARRWSystemSetingAbout::sections() {
  return {
      {{{.title = localized("setingFeedback"),
         .action = [this] { page::push(*this, std::make_shared<YARRWSystemSetingFeedback>(), "feedBack"); }},
        {.title = localized("setingHelp"), .action = [this] { setingHelp(); }}}}};
}

void YARRWSystemSetingAbout::setingHelp() {
  page::push(*this, std::make_shared<YWHelpNewViewController>());
  const auto account = Accountx::currentAccount();
  account->setIsClickHelp(true);
  const auto saved = Accountx::getAllAccounts();
  const auto own = std::ranges::find_if(saved, [&](const Accountx::Ptr& other) {
    return other->personId() == account->personId() && other->account() == account->account();
  });
  if (own != saved.end()) (*own)->setIsClickHelp(true);
  Accountx::saveAllAccount(saved);
}
