#include "feed/person/person_circle_view_controller.h"

#include "api/router.h"
#include "feed/lists/circle_change_bg_view_controller.h"
#include "feed/models/person_circle_model.h"
#include "feed/person/person_circle_cell.h"
#include "platform/base/localized.h"
#include "platform/views/bars/navigation_item.h"
#include "store/feed/dong_tai.h"
#include "store/feed/dong_tai_service.h"
#include "ui_kit/navigation/way_back.h"

std::shared_ptr<PersonCircleViewController> PersonCircleViewController::withPersonId(qint64 personId,
                                                                                     bool isAboveCard) {
  const auto screen = std::make_shared<PersonCircleViewController>(personId);
  screen->isAboveCard_ = isAboveCard;
  screen->setTitle(screen->isOwn() ? localized("我的动态") : Model::nameOf(personId));
  return screen;
}

void PersonCircleViewController::viewDidLoad() {
  PostListViewController::viewDidLoad();
  headerView()->hideNotices();
  headerView()->leadsToCover = isOwn();
  if (isOwn()) navigationItem()->setRightItem(makeCommentItem());
}

void PersonCircleViewController::viewWillAppear(bool animated) {
  PostListViewController::viewWillAppear(animated);
  DongTaiService::selectDongtaiListWithPersonId(personId());
}

QString PersonCircleViewController::sbNavBackTitleForController(SBNavigationController&, ViewController&) {
  return localized("返回");
}

QString PersonCircleViewController::cellIdentifier() const { return PersonCircleCell::kIdentifier; }

double PersonCircleViewController::heightOf(const StoredObject& item) const {
  return PersonCircleModel::modelWithDongTai(static_cast<const DongTai&>(item))->size.height();
}

std::shared_ptr<PostCell> PersonCircleViewController::cellFor(StoredObject& item,
                                                              const std::shared_ptr<TableViewCell>& reused) {
  const auto cell =
      reused ? std::static_pointer_cast<PersonCircleCell>(reused) : std::make_shared<PersonCircleCell>();
  cell->setDongTai(static_cast<DongTai&>(item));
  return cell;
}

void PersonCircleViewController::didTapHeader(CircleHeaderView::Part part) {
  if (part != CircleHeaderView::Part::kAvatar) {
    if (isOwn()) router::push(std::make_shared<CircleChangeBGViewController>());
  } else if (isAboveCard_) {
    way_back::pop(*this);
  } else if (isOwn()) {
    const auto profile = router::openMyInformation.make();
    profile->setTitle(localized("myInformation"));
    router::push(profile);
  } else if (Person* person = Model::personWithId(personId())) {
    router::openPersonCard(person);
  }
}
