#pragma once

#include "platform/views/lists/table_view_cell.h"

class ImageView;

// What all rows of the program have in common, whatever they show. Main thread.
namespace cells {

// A face is rounded everywhere alike, whatever its side, and as the pictures of groups and categories are.
void roundFace(ImageView& face, double side);

// A selected row has the colour of the skin.
void showThemeSelection(TableViewCell& cell);
// So has the mark of a row that is chosen in editing mode. Call it after each change of highlight, selection
// and editing mode.
void showThemeMark(TableViewCell& cell);
// A white row with a rounded portrait, a name and a grey detail of that size.
void showPortraitLook(TableViewCell& cell, double detailSize);

}  // namespace cells
