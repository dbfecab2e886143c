#include "contacts/card/person_info_controller.h"

#include "api/accountx.h"
#include "api/requests/comm_manager.h"
#include "api/router.h"
#include "contacts/card/contactinfo_headview.h"
#include "contacts/card/mutable_buttons_view.h"
#include "contacts/friends/friend_actions.h"
#include "directory/card_requests.h"
#include "directory/contact_info.h"
#include "directory/department.h"
#include "directory/domain.h"
#include "directory/person.h"
#include "directory/records/people/contact_select_single_vo.h"
#include "platform/objects/object_context.h"
#include "platform/views/text/label.h"
#include "platform/views/tree/color.h"
#include "protocol/session/session_context.h"
#include "store/account/account_store.h"
#include "store/conversations/single_chat.h"
#include "store/items/validation_chat_detail.h"
#include "ui_kit/alerts/alert_view_util.h"
#include "ui_kit/navigation/way_back.h"
#include "ui_kit/other_bussiness.h"
#include "ui_kit/people/account_line.h"
#include "ui_kit/people/person_popup.h"
#include "ui_kit/status/pending_request.h"
#include "utilities/images.h"

#include <bit>

std::shared_ptr<PersonInfoController> PersonInfoController::withPerson(Person* person) {
  auto card = std::make_shared<PersonInfoController>();
  card->setOnePerson(accountStore().main().take(person));
  return card;
}

PersonInfoController::PersonInfoController() = default;
PersonInfoController::~PersonInfoController() = default;

bool PersonInfoController::isUser() const {
  return onePerson_ && onePerson_->personId() == Accountx::currentAccount()->personId();
}

void PersonInfoController::setOnePerson(Person* person) {
  onePerson_ = person;
  if (!person) return;
  const ContactInfo* const info = person->contactInfo();
  const auto of = [info](QString (ContactInfo::*field)() const) {
    return info ? (info->*field)() : QString();
  };
  const int sex = info ? info->sex() : 0;
  infoArray = {person->name(),
               accountLineOf(*person),
               sex == 1   ? localized("male")
               : sex == 2 ? localized("female")
                          : QString(),
               person->departmentString(),
               of(&ContactInfo::post),
               person->remark(),
               of(&ContactInfo::mobile),
               of(&ContactInfo::tel),
               of(&ContactInfo::email)};
  if (isUser()) {
    type = kBasic | kContact | kMore;
  } else if (!person->isFriendForOrgMode()) {
    type = kBasic;
  }
}

void PersonInfoController::viewDidLoad() {
  CurrentScreen::viewDidLoad();
  setTitle(localized("contactInfocontactInfo"));
  friendActions_ = std::make_unique<FriendActions>(*this, onePerson_, validationChatDetail);
  DetailInfoTableviewCell::answer(source_, events_, sections_);
  events_.didSelectRow = [this](TableView& table, IndexPath path) {
    table.deselectRow(path, true);
    if (sections_[path.section][path.row].kind == DetailRow::kFurther)
      router::openMoreInformation(onePerson_);
  };

  headView_ = std::make_shared<ContactinfoHeadview>();
  headView_->setShowCallBtn(showsCallButtons());
  headView_->chatBtn->addAction(ControlEvent::kTouchUpInside, [this](Control&) { contactInfoChat(); });
  headView_->callBtn->addAction(ControlEvent::kTouchUpInside,
                                [this](Control&) { person_popup::checkIsolation(*onePerson_); });
  headView_->emailButton->addAction(ControlEvent::kTouchUpInside, [this](Control&) {
    if (onePerson_) OtherBussiness::sendMailTo(onePerson_->account());
  });
  tableView()->setTableHeaderView(headView_);
  refreshFooter();
  refresh();

  sessionAnswers_.sendFailWithDataHandle = [this](SessionContext&, const auto& record, quint16) {
    const auto* asked = dynamic_cast<const ContactSelectSingleVo*>(record.get());
    if (isInFront_ && asked && onePerson_ && asked->mid == onePerson_->personId())
      AlertViewUtil::showNetWorkToast();
  };
  SessionContext::contextWithIdentifier(kWServerContext)
      .addDelegate(delegateOf(this, &PersonInfoController::sessionAnswers_));
  // The other side may agree, or end the friendship, while the card is open.
  watch_ = StoreWatch({StoreWatch::of<Person>({"isFriend"})}, [this] {
    if (onePerson_ && onePerson_->isFriend() != footerIsForFriend_) refreshFooter();
  });
  if (onePerson_ && !isByScanning) news_ = card_requests::follow(*onePerson_);
}

void PersonInfoController::viewWillAppear(bool animated) {
  CurrentScreen::viewWillAppear(animated);
  isInFront_ = true;
  friendActions_->setIsInFront(true);
  if (onePerson_ && !isByScanning && PendingRequest::checkNetwork())
    CommManager::getContactInfoSingle(onePerson_);
}

void PersonInfoController::viewWillDisappear(bool animated) {
  CurrentScreen::viewWillDisappear(animated);
  isInFront_ = false;
  friendActions_->setIsInFront(false);
}

void PersonInfoController::reloadPerson(qint64 personId) {
  if (!isViewLoaded() || !onePerson_ || onePerson_->personId() != personId) return;
  // What was read from a code is stored nowhere, and must outlast the arrival of the portrait.
  if (!isByScanning) setOnePerson(onePerson_);
  refresh();
}

void PersonInfoController::reloadAvatars() {
  if (isViewLoaded() && onePerson_) headView_->setImage(onePerson_->originalAvatar());
}

void PersonInfoController::refresh() {
  sections_ = sections();
  tableView()->reloadData();
  if (onePerson_) return headView_->setPerson(*onePerson_);
  headView_->setImage(images::resizeImageNamed(Person::defaultAvatarName()));
  headView_->setName(infoArray.value(kName));
  headView_->setEmail(infoArray.value(kAccount), false);
}

DetailSections PersonInfoController::sections() const {
  const auto text = [this](Info place) { return infoArray.value(place); };
  const DetailSections all{{{"sex", text(kSex)},
                            {"deparment", text(kDepartment)},
                            {"post", text(kPost)},
                            {"remark", text(kRemark)}},
                           {{"mobile", text(kMobile), DetailRow::kMobile},
                            {"telephone", text(kTel), DetailRow::kPhone},
                            {"电子邮件", text(kEmail), DetailRow::kMail}},
                           {DetailRow{"更多资料", {}, DetailRow::kFurther}}};
  return all.first(std::popcount(unsigned(type & (kBasic | kContact | kMore))));
}

bool PersonInfoController::showsCallButtons() const {
  return type & kCallButtons && onePerson_ && onePerson_->isFriendForOrgMode() && !isUser();
}

void PersonInfoController::refreshFooter() {
  footerIsForFriend_ = onePerson_ && onePerson_->isFriend();
  tableView()->setTableFooterView(makeFooter());
}

std::shared_ptr<View> PersonInfoController::makeFooter() {
  using Buttons = MutableButtonsView;
  if (!onePerson_ || isUser()) return nullptr;
  const auto footer = std::make_shared<Buttons>();
  const auto add = [&](const char* key, const Buttons::Colors& colors, void (FriendActions::*action)()) {
    footer->addButtonTitle(localized(key), colors, std::bind_front(action, friendActions_.get()));
  };
  const bool countsAsFriend = onePerson_->isFriendForOrgMode();
  if (const ValidationChatDetail* item = validationChatDetail) {
    const bool isOwn = item->sender() && item->sender()->personId() == Accountx::currentAccount()->personId();
    if (item->status() == friend_request::kOpen) {
      add("同意", Buttons::kBlue, &FriendActions::agree);
      add("同意并添加为好友", Buttons::kGreen, &FriendActions::agreeAndAdd);
      add("拒绝", Buttons::kRed, &FriendActions::reject);
    } else if (item->status() == friend_request::kRefused && !isOwn) {
      const auto label = std::make_shared<Label>(QRectF(0, 0, footer->width(), 30));
      label->setText(localized("您已拒绝该好友请求"));
      label->setFont(Font::system(16));
      label->setTextColor(rgb(153, 153, 153));
      label->setAlignment(TextAlignment::kCenter);
      return label;
    } else if (item->status() == friend_request::kRefused) {
      add("添加联系人", Buttons::kGreen, &FriendActions::addContact);
    } else if ((item->status() == friend_request::kAgreed ||
                item->status() == friend_request::kAddedUnasked) &&
               !countsAsFriend) {
      add("添加联系人", Buttons::kGreen, &FriendActions::sendCheckMessage);
    } else if (item->status() == friend_request::kAddedBack) {
      return nullptr;
    }
  } else if (!countsAsFriend) {
    add("添加联系人", Buttons::kGreen, &FriendActions::addContact);
  } else {
    // Who is seen anyway stays a contact, friend or not.
    constexpr int kSeen = kStateOpen | kStateGranted;
    const DirectoryNode* const place = onePerson_->department()
                                           ? static_cast<DirectoryNode*>(onePerson_->department())
                                           : onePerson_->domain();
    if (onePerson_->isFriend() && !(place && (place->state() & kSeen) == kSeen)) {
      add("删除联系人", Buttons::kRed, &FriendActions::confirmDeletion);
    } else if (!hasChatButton_) {
      return nullptr;
    }
  }
  // It stays when the stranger becomes a friend: the header has none.
  hasChatButton_ |= !countsAsFriend;
  if (hasChatButton_) {
    footer->addButtonTitle(localized("消息"), Buttons::kGreen,
                           [this] { router::openChatWithPerson(onePerson_); });
  }
  return footer;
}

void PersonInfoController::contactInfoChat() {
  const auto& stack = navigationController()->viewControllers();
  const auto below = stack.size() > 1 ? stack[stack.size() - 2] : nullptr;
  const auto* screen =
      below && below->className() == "ChatViewController" ? dynamic_cast<ShellScreen*>(below.get()) : nullptr;
  const auto* chat = screen ? dynamic_cast<SingleChat*>(screen->openConversation()) : nullptr;
  if (chat && chat->partners().contains(onePerson_)) return way_back::pop(*this);
  router::openChatWithPerson(onePerson_);
}
