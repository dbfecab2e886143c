#include "contacts/groups/public_groups/public_group_info_cell.h"

#include "contacts/groups/group_list_look.h"
#include "platform/views/text/label.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/phone.h"

#include <cmath>

namespace {

constexpr double kTop = 13, kTextLeft = 90, kMargin = 15;

double lineHeight() { return std::ceil(Font::system(16).lineHeight()); }
double textWidth() { return Phone::shared().applicationFrame().width() - kMargin - kTextLeft; }

void write(Label& label, const QString& text) {
  group_list_look::style(label, 16, Qt::black);
  label.setAlignment(TextAlignment::kLeft);
  label.setLineBreak(LineBreak::kCharacterWrap);
  label.setNumberOfLines(0);
  label.setText(text);
}

}  // namespace

PublicGroupInfoCell::PublicGroupInfoCell(const QString& caption, const QString& text)
    : RightAngleGroupCell(CellStyle::kValue1, "cell") {
  group_list_look::style(*textLabel(), 16, white(0.5));
  textLabel()->setText(caption);
  write(*detailTextLabel(), text);
}

double PublicGroupInfoCell::heightForText(const QString& text) {
  const auto label = std::make_shared<Label>();
  write(*label, text);
  const double height = std::ceil(label->sizeThatFits({textWidth(), TextLayout::kUnlimited}).height());
  return std::max(height, lineHeight()) + 2 * kTop;
}

void PublicGroupInfoCell::layoutSubviews() {
  RightAngleGroupCell::layoutSubviews();
  textLabel()->setFrame({kMargin, kTop, 60, lineHeight()});
  detailTextLabel()->setFrame({kTextLeft, kTop, textWidth(), height() - 2 * kTop});
}
