#pragma once

#include <functional>
#include <QString>
#include <vector>

// An action sheet whose buttons say what they do; "cancel" comes by itself. A choice runs when the sheet has
// gone, so it holds its screen weakly. Titles of choices are keys of texts.
//
//   choice_sheet::show(number, {{"呼叫", call}, {"复制", copy}});
namespace choice_sheet {

struct Choice {
  QString title;
  std::function<void()> action;
};

void show(const QString& title, const std::vector<Choice>& choices, const QString& subTitle = {});
// Asks before something is deleted: the one choice is red.
void showDestructive(const QString& title, const Choice& choice);

}  // namespace choice_sheet
