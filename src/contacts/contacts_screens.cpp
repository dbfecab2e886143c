#include "contacts/contacts_screens.h"

#include "api/router.h"
#include "contacts/card/contact_info_view_controller.h"
#include "contacts/friends/check_for_add_contacts_controller.h"
#include "contacts/lists/contacts_controller.h"
#include "store/items/validation_chat_detail.h"

namespace {

std::shared_ptr<ViewController> scannedCard(Person* person, const QStringList& fields) {
  const auto card = fields.isEmpty() ? ContactInfoViewController::withPerson(person)
                                     : PersonInfoController::withPerson(person);
  card->isByScanning = true;
  if (fields.isEmpty()) return card;
  card->infoArray = fields;
  card->type = PersonInfoController::kBasic;
  return card;
}

std::shared_ptr<ViewController> validationCard(Person* person, BaseChat* item) {
  auto* const request = dynamic_cast<ValidationChatDetail*>(item);
  const bool isAdded = request && request->status() == friend_request::kAddedBack;
  const auto card =
      isAdded ? ContactInfoViewController::withPerson(person) : PersonInfoController::withPerson(person);
  if (!isAdded) card->type = PersonInfoController::kBasic;
  card->validationChatDetail = request;
  return card;
}

}  // namespace

void contacts_screens::prepare() {
  router::contacts.with([] { return ContactsController::make(); });
  router::chooseBusinessCard.with(ContactsController::withBusinessCardFor);
  router::openPersonCard.with(ContactInfoViewController::withPerson);
  router::openScannedCard.with(scannedCard);
  router::openValidationCard.with(validationCard);
  router::openAddFriend.with(CheckForAddContactsController::withPerson);
}
