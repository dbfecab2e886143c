#include "settings/security/account_manager_controller.h"

#include "api/requests/comm_manager.h"
#include "platform/base/localized.h"
#include "protocol/codec/records/online_list_vo.h"
#include "protocol/codec/records/trans_ack.h"
#include "ui_kit/alerts/alert_view_util.h"
#include "ui_kit/rows/page.h"
#include "utilities/data_util.h"
#include "utilities/device.h"
#include "utilities/geometry.h"

namespace {

constexpr QSizeF kButton{105, 34};

std::shared_ptr<View> addBox(View& parent, double top) {
  // Wider than the screen, so that only its upper and lower lines show.
  const auto box = std::make_shared<View>(QRectF(-0.5, top, page::width() + 1, 0));
  box->setBackgroundColor(Qt::white);
  box->setBorder(0.5, rgb(211, 211, 211));
  parent.addSubview(box);
  return box;
}

QRectF buttonFrame(const View& box) {
  return {QPointF(page::width() - 15 - kButton.width(), (box.height() - kButton.height()) / 2), kButton};
}

}  // namespace

AccountManagerController::AccountManagerController() {
  session_.didRecvDataHandle = [this](SessionContext&, const auto& record, quint16) {
    if (const auto sessions = std::dynamic_pointer_cast<OnlineListVo>(record)) showSessions(*sessions);
    const auto answer = std::dynamic_pointer_cast<TransAck>(record);
    if (!answer || answer->transid != transID_) return;
    if (answer->state == 1) showOrHideBottomViews(true);
    CommManager::isLoginByPc();  // there may be more of them, or one that has signed in anew meanwhile
  };
  session_.sendFailWithDataHandle = [](SessionContext&, const auto&, quint16) {
    AlertViewUtil::showNetWorkToast();
  };
}

void AccountManagerController::viewDidLoad() {
  setTitle(localized("accountManageaccountManage"));
  view()->setBackgroundColor(page::kBackground);
  view()->setClipsToBounds(true);
  const auto explanation = page::addText(*view(), {15, 20, page::width() - 30, TextLayout::kUnlimited},
                                         localized("accountManageText0"), 16, Qt::black);
  if (SingletonObject::getWNetWorkStatus() != 0) addSessionBoxes(frame::maxY(*explanation) + 20);
}

void AccountManagerController::addSessionBoxes(double top) {
  const QRectF room(15, 10, page::width() / 2 + 20, TextLayout::kUnlimited);
  const auto own = addBox(*view(), top);
  const auto name = page::addText(
      *own, room,
      localized("accountManageText1") + application::shortVersion() + localized("accountManageText12"), 16,
      Qt::black);
  frame::setHeight(*own, name->height() + 20);
  page::addLine(*own, 0, localized("accountLogining"), 16, page::kBlue.normal)->setFrame(buttonFrame(*own));

  baseView2_ = addBox(*view(), frame::maxY(*own) - 0.5);
  frame::setHeight(*baseView2_, own->height());
  otherName_ = page::addText(*baseView2_, room, localized("accountManageText2"), 16, Qt::black);
  frame::setCenterY(*otherName_, own->height() / 2);
  page::addButton(*baseView2_, buttonFrame(*baseView2_), localized("logout"), page::kRed, [this] {
    logoutHandle();
  })->setFont(Font::system(16));
}

void AccountManagerController::viewWillAppear(bool animated) {
  SessionScreen::viewWillAppear(animated);
  showOrHideBottomViews(true);
}

void AccountManagerController::viewDidAppear(bool animated) {
  SessionScreen::viewDidAppear(animated);
  CommManager::isLoginByPc();
}

void AccountManagerController::showSessions(const OnlineListVo& sessions) {
  showOrHideBottomViews(sessions.list.size() < 2);
  // Other copies of this client count as phones, whatever they run on.
  const quint32 own = SessionContext::contextWithIdentifier(kWServerContext).sessionId();
  QList<quint32> computers, copies;
  for (const OnlinePersionVo& session : sessions.list) {
    if (session.sessionid != own) (session.isDesktop() ? computers : copies).append(session.sessionid);
  }
  otherSessionIds_ = computers.isEmpty() ? copies : computers.last(1);
  const char* const name = computers.isEmpty() ? "accountManageText12" : "accountManageText2";
  if (otherName_) otherName_->setText(localized(name).trimmed());
}

void AccountManagerController::showOrHideBottomViews(bool hides) {
  if (baseView2_) baseView2_->setHidden(hides);
}

void AccountManagerController::logoutHandle() {
  transID_ = quint32(DataUtil::getSecondsFromCurrentDate());
  for (const quint32 id : otherSessionIds_) CommManager::loginoutByPc(id, *transID_);
}
