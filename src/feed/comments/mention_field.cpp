#include "feed/comments/mention_field.h"

#include "api/accountx.h"
#include "api/router.h"
#include "directory/person.h"
#include "platform/base/localized.h"
#include "platform/views/controllers/navigation_controller.h"
#include "platform/views/controllers/tab_bar_controller.h"
#include "platform/views/editing/text_view.h"
#include "ui_kit/navigation/way_back.h"
#include "ui_kit/people/contact_picker.h"
#include "ui_kit/status/hp_progress_hud.h"
#include "utilities/emoticon_manager.h"

TextRange MentionField::end() const { return {int(view_.text().size()), 0}; }

QString MentionField::realContent() const { return tracker_.realContent(view_.text()); }

void MentionField::didChange() {
  if (view_.isUndoing() || view_.isPasting()) tracker_.find(view_.text(), written_, kMostMentions);
}

void MentionField::replace(TextRange range, const QString& text) {
  willChange(range, text);
  view_.replaceText(range, text);
}

void MentionField::addAtPersons(const QList<Person*>& persons, TextRange range) {
  for (const Person* person : persons) {
    const QString mention = '@' + person->name();
    willChange(range, mention);
    tracker_.add(person->personId(), {range.location, int(mention.size())});
    written_[mention] = person->personId();
    view_.replaceText(range, mention);
    range = {range.location + int(mention.size()), 0};
  }
}

void MentionField::deleteBackwards(TextRange selection) {
  const TextRange whole = EmoticonManager::withWholeEmoticon(selection, view_.text());
  if (!whole.isEmpty()) replace(whole, {});
}

bool MentionField::deleteWholeEmoticon(TextRange range, const QString& text) {
  const TextRange whole = EmoticonManager::withWholeEmoticon(range, view_.text());
  if (!text.isEmpty() || view_.isUndoing() || whole == range) return false;
  replace(whole, {});
  return true;
}

void MentionField::cut(int length) {
  const int before = end().location;
  view_.shorten(length);
  willChange({end().location, before - end().location}, {});
}

void MentionField::clear() {
  willChange({0, end().location}, {});
  view_.setText({});
}

MentionField::Draft MentionField::draft() const { return {view_.text(), written_}; }

void MentionField::resume(const Draft& draft) {
  view_.setText(draft.text);
  written_ = draft.mentions;
  tracker_.clear();
  tracker_.find(draft.text, written_, kMostMentions);
}

bool MentionField::pick(ViewController& screen, const QString& tooMany,
                        std::function<void(const QList<Person*>&)> didPick) {
  const int room = kMostMentions - tracker_.count();
  if (room <= 0) {
    HPProgressHUD::showErrorWithStatus(tooMany);
    return false;
  }
  picking_ = std::make_shared<YWSelectedDelegate>();
  picking_->willSelectObjs = [tooMany](YWSelectedManager& manager, const QList<Person*>& persons) {
    const bool fit = !manager.isOutOfLimitAfterAddCount(persons.size());
    if (!fit) HPProgressHUD::showErrorWithStatus(tooMany);
    return fit;
  };
  picking_->didFinishSelect = [&screen, didPick = std::move(didPick)](YWSelectedManager&,
                                                                      const QList<Person*>& persons) {
    didPick(persons);
    way_back::popTo(screen.tabBarController() ? *screen.tabBarController() : screen);
    return true;
  };
  Person* user = Accountx::currentAccount()->person();
  router::pickContacts({.delegate = picking_,
                        .title = localized("选择联系人"),
                        .ignoreObjs = user ? QList{user} : QList<Person*>(),
                        .limit = room,
                        .ignoreDefaultSelect = false});
  return true;
}
