#include "settings/common/server_settings_controller.h"

#include "api/requests/comm_manager.h"
#include "api/services/setting_service.h"
#include "directory/records/people/contact_conf_result.h"
#include "protocol/codec/commands.h"
#include "ui_kit/alerts/alert_view_util.h"
#include "ui_kit/status/hp_progress_hud.h"

namespace {

constexpr quint16 kSettings = 173;

void askServer() {
  if (SessionContext::contextWithIdentifier(kWServerContext).connectState() == SessionContext::kConnected) {
    CommManager::contactConfSelect();
  }
}

}  // namespace

ServerSettingsController::ServerSettingsController(const RowLook& look) : SessionScreen(look) {
  session_.didHandleRecvData = [this](SessionContext&, const auto&, quint16 cmd) {
    if (cmd == kSettings) refresh();
  };
  session_.sendFailWithDataHandle = [this](SessionContext&, const auto&, quint16 cmd) {
    if (cmd == command::kLogout) return HPProgressHUD::dismiss();
    AlertViewUtil::showNetWorkToast();
    refresh();
  };
}

void ServerSettingsController::viewWillAppear(bool animated) {
  SessionScreen::viewWillAppear(animated);
  answers_ = observe(kRefreshSettings, [this](const Notification&) { refresh(); });
  askServer();  // it tells nobody what another device has changed
}

void ServerSettingsController::viewWillDisappear(bool animated) {
  SessionScreen::viewWillDisappear(animated);
  answers_.end();
  request_.cancel();
}

void ServerSettingsController::change(const QList<ContactConf>& items) {
  // Without an answer nobody knows whether the change was made: the server is asked how things stand.
  const auto ask = [this] {
    askServer();
    refresh();
  };
  request_.await<ContactConfResult>(CommManager::setContactConfig(items), {},
                                    {PendingRequest::Progress::kNone, ask});
}

void ServerSettingsController::changeWithNetwork(const QList<ContactConf>& items) {
  if (PendingRequest::checkNetwork()) return change(items);
  refresh();
}
