#include "feed/text/circle_label_link_delegate_object.h"

#include "api/accountx.h"
#include "api/router.h"
#include "directory/card_requests.h"
#include "directory/directory_state.h"
#include "directory/person.h"
#include "feed/models/model.h"
#include "feed/person/person_circle_view_controller.h"
#include "platform/base/localized.h"
#include "platform/objects/save_context.h"
#include "store/account/account_store.h"
#include "store/feed/circle_links.h"
#include "store/feed/dong_tai_service.h"
#include "ui_kit/alerts/link_offer.h"
#include "ui_kit/status/hp_progress_hud.h"

namespace {

void didSelectLink(LinkLabel& label, const LabelLink& link) {
  const QUrl url(link.target);
  const auto parameter = [&](const char* name) { return circle_links::parameter(url, name); };
  if (url.scheme() == "yw") {
    if (url.host() == "nav" && parameter("action") == "PersonCircleViewController") {
      CircleLabelLinkDelegateObject::openPersonCircle(parameter("personId").toLongLong());
    }
  } else if (url.scheme() == "goto") {
    if (url.host() == "nav") {
      router::openTitledWebPage(parameter("detailUrl"), parameter("title"), parameter("showtitle") == "1");
    }
  } else {
    link_offer::show(link, label.text());
  }
}

}  // namespace

std::weak_ptr<LinkLabelDelegate> CircleLabelLinkDelegateObject::defaultDelegateObject() {
  static const auto shared = std::make_shared<LinkLabelDelegate>(LinkLabelDelegate{didSelectLink});
  return shared;
}

void CircleLabelLinkDelegateObject::openPersonCircle(qint64 personId) {
  const auto account = Accountx::currentAccount();
  Person* person = personId == account->personId() ? account->person() : colleagueOrClean(personId);
  if (person) router::push(PersonCircleViewController::withPersonId(personId));
}

Person* CircleLabelLinkDelegateObject::colleagueOrClean(qint64 personId) {
  Person* person = Model::personWithId(personId);
  if (person && !(person->personState() & kStateDeleted)) return person;
  HPProgressHUD::showErrorWithStatus(localized("无该联系人信息！"));
  if (card_requests::isAwaited(personId)) return nullptr;  // somebody new, whose posts are to stay
  accountStore().save([&](SaveContext& save) { DongTaiService::cleanDongtaiWithContact(personId, save); });
  return nullptr;
}
