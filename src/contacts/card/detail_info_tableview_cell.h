#pragma once

#include "platform/views/lists/table_view.h"
#include "ui_kit/cells/right_angle_group_cell.h"

// One line of a card.
struct DetailRow {
  enum Kind {
    kText,    // wraps
    kMobile,  // one line; unless empty, with buttons to call and to send a text
    kPhone,   // to call
    kMail,    // to write
    kFurther  // leads on
  };
  QString titleKey;
  QString value;
  Kind kind = kText;
};
using DetailSections = QList<QList<DetailRow>>;

// The row of a card: the field's name, and its value beside it.
class DetailInfoTableviewCell : public RightAngleGroupCell {
 public:
  static double heigthOfCell(const QString& text);
  // Lets the table show these rows, which the caller keeps.
  static void answer(TableDataSource& source, TableDelegate& events, const DetailSections& sections);

  DetailInfoTableviewCell();

  double accessoryViewLeftPadding = 15;
  double accessoryViewRightPadding = 15;

  void setRow(const DetailRow& row);
  void layoutSubviews() override;
};
