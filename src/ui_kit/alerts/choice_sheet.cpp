#include "ui_kit/alerts/choice_sheet.h"

#include "platform/base/localized.h"
#include "platform/base/main_queue.h"
#include "ui_kit/alerts/right_angle_action_sheet.h"

namespace {

// Nobody else owns these answers: they keep themselves until the sheet has gone.
std::shared_ptr<ActionSheetDelegate> answersFor(const std::vector<choice_sheet::Choice>& choices) {
  const auto answers = std::make_shared<ActionSheetDelegate>();
  answers->didDismiss = [answers, choices](RightAngleActionSheet&, int index) {
    runOnMain([answers] { answers->didDismiss = nullptr; });
    if (index >= 0 && index < int(choices.size())) choices[size_t(index)].action();
  };
  return answers;
}

}  // namespace

void choice_sheet::show(const QString& title, const std::vector<Choice>& choices, const QString& subTitle) {
  QStringList titles;
  for (const Choice& choice : choices) titles << localized(choice.title);
  const auto sheet =
      RightAngleActionSheet::withTitle(title, answersFor(choices), localized("cancel"), {}, titles);
  sheet->setSheetSubTitle(subTitle);
  sheet->show();
}

void choice_sheet::showDestructive(const QString& title, const Choice& choice) {
  RightAngleActionSheet::withTitle(title, answersFor({choice}), localized("cancel"), localized(choice.title))
      ->show();
}
