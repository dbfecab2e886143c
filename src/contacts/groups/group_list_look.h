#pragma once

#include <memory>
#include <QColor>
#include <QString>

class Label;
class TableView;
class View;

// What the screens about groups have in common to the eye.
namespace group_list_look {

// Rows of that height on light grey, and no empty ones below them.
void dress(TableView& table, double rowHeight);
// The colour stays while the row is pressed.
void style(Label& label, double fontSize, const QColor& color);
// What stands in the middle of a screen that has nothing to show. Hidden at first.
std::shared_ptr<View> placeholder(const QString& textKey, const QString& imageName);

}  // namespace group_list_look
