#include "notices/team/bubbles/ad_shar_base_view.h"

#include "utilities/theme.h"

AdSharBaseView::AdSharBaseView(bool isMy) : isMy_(isMy) {
  setUserInteractionEnabled(true);
  updateBackgroupd();
}

void AdSharBaseView::setIsMy(bool isMy) {
  if (std::exchange(isMy_, isMy) != isMy) updateBackgroupd();
}

void AdSharBaseView::updateBackgroupd() {
  const QString name = isMy_ ? "blue122/dialogue_box1" : "blue122/dialogue_box2";
  const QMarginsF caps = isMy_ ? QMarginsF(9.5, 17.5, 18.5, 9) : QMarginsF(18.5, 17.5, 9.5, 9);
  // Only pixels keep their edges; a drawing would be stretched as a whole.
  const auto stretchable = [&](const QString& picture) { return themeImage(picture).resizable(caps); };
  setImage(stretchable(name));
  setHighlightedImage(stretchable(name + 'a'));
}
