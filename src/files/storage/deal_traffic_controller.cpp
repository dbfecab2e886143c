#include "files/storage/deal_traffic_controller.h"

#include "files/storage/detail_label_view.h"
#include "platform/base/localized.h"
#include "protocol/session/network/traffic.h"
#include "ui_kit/alerts/choice_sheet.h"
#include "ui_kit/rows/page.h"

namespace {

Row counter(const char* title, quint64 bytes) {
  const Font font = Font::system(16);
  const QString value = DealTrafficController::valueText(bytes);
  const auto label = std::make_shared<DetailLabelView>();
  label->setText(value, font, Qt::black);
  label->setKeyWordTextArray({value.section(' ', 0, 0)}, font, rgb(255, 128, 0));
  label->sizeToFit();
  return {.title = localized(title), .accessory = label};
}

}  // namespace

DealTrafficController::DealTrafficController() { setTitle(localized("countTraffic")); }

QString DealTrafficController::valueText(quint64 bytes) {
  const auto inUnit = [bytes](double size, const char* unit) {
    return QString::number(double(bytes) / size, 'f', 2) + unit;
  };
  return bytes < 1 << 10 ? inUnit(1, " B") : bytes < 1 << 20 ? inUnit(1 << 10, " K") : inUnit(1 << 20, " M");
}

void DealTrafficController::viewDidLoad() {
  RowsViewController::viewDidLoad();
  const auto footer = std::make_shared<View>(QRectF(0, 0, page::width(), 70));
  page::addButton(
      *footer, {10, 20, page::width() - 20, 40}, localized("cleanTraffic"), page::kBlue,
      [this] { emptyTrafficData(); }, 3);
  tableView()->setTableFooterView(footer);
}

RowSections DealTrafficController::sections() {
  const Traffic& traffic = Traffic::getInstance();
  const auto network = [](const char* name, quint64 total, quint64 thisTime) {
    return RowSection{{counter("countOfCurrent", total), counter("countOfThisTime", thisTime)},
                      localized(name)};
  };
  return {network("2GAnd3G", traffic.totalGSize(), traffic.thisGSize()),
          network("wifiTraffic", traffic.totalWifiSize(), traffic.thisWifiSize())};
}

void DealTrafficController::emptyTrafficData() {
  choice_sheet::showDestructive(localized("emptyTraffic?"), {"emptyTraffic", [self = weak(this)] {
                                                               Traffic::getInstance().cleanTraffic();
                                                               if (const auto screen = self.lock())
                                                                 screen->refresh();
                                                             }});
}
