#pragma once

#include "platform/views/text/label.h"
#include "platform/views/tree/view.h"

#include <cmath>

// Places the labels of a row of two lines: the title with the time at its right, and the summary below.
inline void layOutTitledRow(const View& content, double left, Label& title, Label& time, Label& summary) {
  constexpr double kGap = 5, kBetweenLines = 2;
  const double right = content.width() - kGap;
  const double titleHeight = title.font().lineHeight(), summaryHeight = summary.font().lineHeight();
  const double top = (content.height() - titleHeight - kBetweenLines - summaryHeight) / 2;
  const double bottom = top + titleHeight;
  const QSizeF clock(std::ceil(time.sizeThatFits({}).width()), time.font().lineHeight());
  time.setFrame({{right - clock.width(), bottom - kBetweenLines - clock.height()}, clock});
  title.setFrame({left, top, std::max(0.0, right - clock.width() - kGap - left), titleHeight});
  summary.setFrame({left, bottom + kBetweenLines, std::max(0.0, right - left), summaryHeight});
}
