#include "settings/security/pc_login_manager_view_controller.h"

#include "api/accountx.h"
#include "api/requests/comm_manager.h"
#include "api/services/other_service.h"
#include "platform/base/localized.h"
#include "platform/objects/save_context.h"
#include "store/account/account_store.h"
#include "store/account/system_setting.h"
#include "ui_kit/alerts/alert_view_util.h"
#include "ui_kit/navigation/way_back.h"
#include "ui_kit/rows/page.h"
#include "utilities/data_util.h"
#include "utilities/geometry.h"
#include "utilities/images.h"

namespace {

enum Command : quint16 { kSetPush = 86, kPushState = 89 };

bool alertsHere() {
  const SystemSetting* setting = Accountx::currentAccount()->setting();
  return setting && setting->serverIsPushPc() == 1;
}

void storeAlertsHere(bool does) {
  accountStore().save([does](SaveContext& save) {
    if (auto* setting = save.first<SystemSetting>()) setting->setServerIsPushPc(does ? 1 : 2);
  });
  OtherService::showDesktopSession();
}

}  // namespace

PcLoginManagerViewController::PcLoginManagerViewController() {
  session_.didHandleRecvData = [this](SessionContext&, const auto&, quint16 cmd) {
    if (cmd == kPushState) refresh();
  };
  // The change has no answer and is stored at once; one that never reached the server is taken back.
  session_.sendFailWithDataHandle = [this](SessionContext&, const auto&, quint16 cmd) {
    if (cmd != kSetPush) return;
    storeAlertsHere(!alertsHere());
    AlertViewUtil::showNetWorkToast();
    refresh();
  };
}

void PcLoginManagerViewController::viewDidLoad() {
  SessionScreen::viewDidLoad();
  setTitle(localized("电脑版"));
  const auto header = std::make_shared<View>(QRectF(0, 0, page::width(), 0));
  const auto picture = page::addPicture(*header, 38, images::pngImageNamed("blue122/pc_img_2"));
  const auto words =
      page::addLine(*header, frame::maxY(*picture) + 20, localized("您已在电脑登录YW"), 17, Qt::black);
  frame::setHeight(*header, frame::maxY(*words) + 35);
  tableView()->setTableHeaderView(header);

  const auto footer = std::make_shared<View>(QRectF(0, 0, page::width(), 53));
  page::addButton(*footer, {10, 13, page::width() - 20, 40}, localized("注销电脑版"), page::kBlue,
                  [this] { logout(); });
  tableView()->setTableFooterView(footer);
}

RowSections PcLoginManagerViewController::sections() {
  return {{{{.title = localized("新消息通知"), .isOn = alertsHere(), .toggled = [this](bool isOn) {
               setIsServerIsPushPc(isOn);
             }}}}};
}

void PcLoginManagerViewController::viewDidAppear(bool animated) {
  SessionScreen::viewDidAppear(animated);
  closeWithoutComputer();
  computer_ = observe(Accountx::kPcSessionIdChanged, [this](const Notification&) { closeWithoutComputer(); });
}

void PcLoginManagerViewController::viewWillDisappear(bool animated) {
  SessionScreen::viewWillDisappear(animated);
  computer_.end();
}

void PcLoginManagerViewController::closeWithoutComputer() {
  if (Accountx::currentAccount()->pcSessionId() == 0)
    leave_ = Timer::once(0, [this] { way_back::pop(*this); });
}

void PcLoginManagerViewController::setIsServerIsPushPc(bool isOn) {
  if (Accountx::currentAccount()->pcSessionId() == 0 || isOn == alertsHere()) return refresh();
  storeAlertsHere(isOn);
  CommManager::setPush(true, isOn, quint32(DataUtil::getSecondsFromCurrentDate()));
}

void PcLoginManagerViewController::logout() {
  const auto question =
      AlertViewUtil::showAlertWithMessage(localized("是否注销YW电脑版？"), "", localized("cancel"), {});
  question->buttonActionHandler = [self = weak(this)](int index) {
    const auto screen = self.lock();
    const auto computer = quint32(Accountx::currentAccount()->pcSessionId());
    if (index == 0 || !screen || computer == 0) return;
    CommManager::loginoutByPc(computer, 0);
    way_back::pop(*screen);
  };
}
