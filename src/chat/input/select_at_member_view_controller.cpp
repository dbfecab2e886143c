#include "chat/input/select_at_member_view_controller.h"

#include "api/accountx.h"
#include "directory/person.h"
#include "platform/base/localized.h"
#include "platform/views/bars/bar_button_item.h"
#include "platform/views/bars/navigation_item.h"
#include "platform/views/text/label.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/image_view.h"
#include "store/conversations/public_group_chat.h"
#include "ui_kit/cells/custom_cell.h"
#include "ui_kit/controls/qxr_search_bar.h"
#include "utilities/images.h"
#include "utilities/theme.h"

#include <QKeyEvent>

namespace {

const QString kAll = "all", kManagers = "群主、管理员", kNoLetter = "{";
constexpr double kRow = 56, kHeader = 25;

class MemberCell : public CustomCell {
 public:
  MemberCell() : CustomCell(CellStyle::kValue1, "member") {
    textLabel()->setFont(Font::system(18));
    detailTextLabel()->setFont(Font::system(16));
    detailTextLabel()->setTextColor(white(0.5));
    imageView()->setCornerRadius(4);
    imageView()->setClipsToBounds(true);
  }
  void layoutSubviews() override {
    constexpr double kMargin = 15, kPicture = 40, kIndex = 20;
    CustomCell::layoutSubviews();
    imageView()->setFrame({kMargin, (height() - kPicture) / 2, kPicture, kPicture});
    const double left = 2 * kMargin + kPicture, right = width() - kMargin - kIndex;
    const double detail = detailTextLabel()->sizeThatFits({right - left, height()}).width();
    detailTextLabel()->setFrame({right - detail, 0, detail, height()});
    textLabel()->setFrame({left, 0, right - detail - left, height()});
  }
};

}  // namespace

std::shared_ptr<SelectAtMemberViewController> SelectAtMemberViewController::withGroupOrPublicGroup(
    BaseChat* chat, SelectBlock selectBlock) {
  const std::shared_ptr<SelectAtMemberViewController> screen(new SelectAtMemberViewController);
  screen->groupOrPublicGroup_ = chat;
  screen->selectBlock_ = std::move(selectBlock);
  screen->setTitle(dynamic_cast<PublicGroupChat*>(chat) ? "选择群成员" : "选择联系组成员");
  return screen;
}

void SelectAtMemberViewController::viewDidLoad() {
  IOS7StyleTableViewController::viewDidLoad();
  const auto back = std::make_shared<BarButtonItem>(" 返回", BarButtonItem::Style::kPlain,
                                                    [this](BarButtonItem&) { close(nullptr, false); });
  appendBackItemStyleWhite(*back, true);
  navigationItem()->setLeftItem(back);

  TableView& table = *tableView();
  table.setBackgroundColor(white(245 / 255.0));
  table.setRowHeight(kRow);
  events_.heightForHeader = [this](TableView&, int section) {
    return dataSource_->allOrderKeys().value(section) == kAll ? 0 : kHeader;
  };
  events_.viewForHeader = [this](TableView& table, int section) {
    const QString key = dataSource_->allOrderKeys().value(section);
    auto header = std::make_shared<View>(QRectF(0, 0, table.width(), kHeader));
    header->setBackgroundColor(white(240 / 255.0));
    const auto label = std::make_shared<Label>(QRectF(15, 0, table.width() - 30, kHeader));
    label->setFont(Font::system(14));
    label->setTextColor(white(0.5));
    label->setText(key == kNoLetter ? "#" : localized(key));
    header->addSubview(label);
    return header;
  };
  events_.didSelectRow = [this](TableView&, IndexPath path) {
    const Person* person = dataSource_->itemAtIndexPath(path).value_or(nullptr);
    close(person, !person);
  };

  const auto search = std::make_shared<QXRSearchBar>(QRectF(0, 0, table.width(), SearchBar::kHeight));
  search->setPlaceholder(localized("群组搜索"));
  searchAnswers_.textDidChange = [this](SearchBar&, const QString& text) { setupDataSource(text.trimmed()); };
  searchAnswers_.searchPressed = [](SearchBar& bar) { bar.resignFirstResponder(); };
  search->delegate = delegateOf(this, &SelectAtMemberViewController::searchAnswers_);
  table.setTableHeaderView(search);
  setupDataSource({});
}

bool SelectAtMemberViewController::keyPressed(const QKeyEvent& event) {
  if (event.key() == Qt::Key_Escape) {
    close(nullptr, false);
    return true;
  }
  const auto& field = static_cast<SearchBar&>(*tableView()->tableHeaderView()).textField();
  const bool isText = !event.text().isEmpty() && event.text().front().isPrint();
  if (isText && !field->isFirstResponder() && field->becomeFirstResponder()) return field->keyPressed(event);
  return IOS7StyleTableViewController::keyPressed(event);
}

void SelectAtMemberViewController::setupDataSource(const QString& searched) {
  Source::Items sections;
  QStringList keys;
  const auto add = [&](const QString& key, Person* person) {
    if (person && !searched.isEmpty() && !person->name().contains(searched, Qt::CaseInsensitive) &&
        !person->account().contains(searched, Qt::CaseInsensitive)) {
      return;
    }
    if (!keys.contains(key)) keys << key;
    if (!sections[key].contains(person)) sections[key] << person;
  };
  if (searched.isEmpty()) add(kAll, nullptr);
  QList<Person*> members;
  if (const auto* group = dynamic_cast<PublicGroupChat*>(groupOrPublicGroup_)) {
    if (group->creater()) add(kManagers, group->creater());
    for (Person* admin : Person::sortPersonArrayNoSelfFirst(group->admins())) add(kManagers, admin);
    members = group->sortedPersons();
    members.removeIf(
        [&](Person* person) { return person == group->creater() || group->admins().contains(person); });
    members = Person::sortPersonArrayNoSelfFirst(members);
  } else {
    members = groupOrPublicGroup_->partners();
    if (Person* own = Accountx::currentAccount()->person(); own && !members.contains(own)) members << own;
    members = Person::sortPersonArrayNoSelfFirst(members);
  }
  for (Person* person : members)
    add(person->indexTitle().isEmpty() ? kNoLetter : person->indexTitle(), person);
  if (keys.removeOne(kNoLetter)) keys << kNoLetter;
  dataSource_ = Source::withDic(
      sections, keys, [this](TableView& table, Person* person, IndexPath) { return cellFor(table, person); });
  dataSource_->setIndexTitleHidden(!searched.isEmpty());
  tableView()->setDataSource(dataSource_->tableSource());
  tableView()->reloadData();
}

std::shared_ptr<TableViewCell> SelectAtMemberViewController::cellFor(TableView& table,
                                                                     const Person* person) const {
  auto cell = table.dequeue<MemberCell>("member");
  if (!cell) cell = std::make_shared<MemberCell>();
  cell->imageView()->setImage(person ? person->avatar() : images::pngImageNamed("blue122/Category_icon_15"));
  cell->textLabel()->setText(person ? person->name() : localized("全体成员"));
  const auto* group = dynamic_cast<PublicGroupChat*>(groupOrPublicGroup_);
  cell->detailTextLabel()->setText(!person                     ? QString()
                                   : group                     ? person->groupLevelStringInGroupChat(group)
                                   : person->isCurrentPerson() ? "我"
                                                               : QString());
  cell->setNeedsLayout();  // the names share the line
  return cell;
}

void SelectAtMemberViewController::close(const Person* person, bool isEveryone) {
  const auto told = std::exchange(selectBlock_, nullptr);  // a second tap is one too many
  if (!told) return;
  dismissViewControllerAnimated(true, [told, person, isEveryone] { told(person, isEveryone); });
}
