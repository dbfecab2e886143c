#include "settings/profile/card_controller.h"

#include "directory/card_requests.h"
#include "directory/person.h"
#include "directory/records/people/contact_select_single_result.h"
#include "directory/records/people/contact_select_single_vo.h"
#include "ui_kit/alerts/alert_view_util.h"

CardController::CardController(Person* person, const RowLook& look) : SessionScreen(look), person_(person) {
  if (!person) return;
  news_ = card_requests::follow(*person);
  const qint64 personId = person->personId();
  session_.didHandleRecvData = [this, personId](SessionContext&, const auto& record, quint16) {
    const auto card = std::dynamic_pointer_cast<ContactSelectSingleResult>(record);
    if (card && card->person_id.toLongLong() == personId) refresh();
  };
  session_.sendFailWithDataHandle = [personId](SessionContext&, const auto& record, quint16) {
    const auto request = std::dynamic_pointer_cast<ContactSelectSingleVo>(record);
    if (request && request->mid == personId) AlertViewUtil::showNetWorkToast();
  };
}
