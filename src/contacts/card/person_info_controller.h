#pragma once

#include "api/shell_screen.h"
#include "contacts/card/detail_info_tableview_cell.h"
#include "contacts/current_screen.h"
#include "platform/base/notification_center.h"
#include "platform/objects/store_watch.h"
#include "protocol/session/session_context_delegate.h"

class ContactinfoHeadview;
class FriendActions;
class Person;
class ValidationChatDetail;

// A person's card: who it is, how to reach them, and at its foot what the user can do about being friends. It
// asks the server for the details whenever it comes to the front. This is the card of strangers, of scanned
// cards and of friend requests; everybody else has its heir, ContactInfoViewController.
class PersonInfoController : public CurrentScreen<>, public ShellScreen {
 public:
  // Bits of `type`. The sections shown are the first so many of the three.
  enum Type { kBasic = 2, kContact = 4, kMore = 8, kCallButtons = 16 };
  // Places in `infoArray`.
  enum Info { kName, kAccount, kSex, kDepartment, kPost, kRemark, kMobile, kTel, kEmail };

  static std::shared_ptr<PersonInfoController> withPerson(Person* person);
  PersonInfoController();
  ~PersonInfoController() override;

  // Set after the person, before the card is shown.
  int type = kBasic | kContact | kMore | kCallButtons;
  QStringList infoArray;
  bool isByScanning = false;                             // the server is not asked
  ValidationChatDetail* validationChatDetail = nullptr;  // the friend request that the card answers

  Person* onePerson() const { return onePerson_; }
  void setOnePerson(Person* person);
  void refresh();

  void viewDidLoad() override;
  void viewWillAppear(bool animated) override;
  void viewWillDisappear(bool animated) override;

  // ShellScreen.
  void reloadPerson(qint64 personId) override;
  void reloadAvatars() override;

 protected:
  virtual DetailSections sections() const;
  virtual std::shared_ptr<View> makeFooter();
  virtual bool showsCallButtons() const;
  bool isUser() const;
  void contactInfoChat();
  FriendActions& friendActions() const { return *friendActions_; }

 private:
  void refreshFooter();

  Person* onePerson_ = nullptr;
  DetailSections sections_;
  std::shared_ptr<ContactinfoHeadview> headView_;
  std::unique_ptr<FriendActions> friendActions_;
  SessionContextDelegate sessionAnswers_;
  StoreWatch watch_, news_;
  bool footerIsForFriend_ = false;
  bool hasChatButton_ = false;  // in the footer
  bool isInFront_ = false;
};
