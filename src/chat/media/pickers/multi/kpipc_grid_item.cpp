#include "chat/media/pickers/multi/kpipc_grid_item.h"

#include "platform/base/localized.h"
#include "ui_kit/alerts/alert_view_util.h"

bool KPIPCGridItem::toggle() {
  if (!selected && !ask(delegate, &KPIPCGridItemDelegate::canSelect, false, *this)) return false;
  selected = !selected;
  ask(delegate, &KPIPCGridItemDelegate::didChangeSelectionState, shared_from_this());
  return true;
}

bool KPIPCGridItem::isOverLimitAndNotice() const {
  constexpr qint64 kMostBytes = 5 << 20;
  if (asset.byteSize <= kMostBytes) return false;
  AlertViewUtil::showAlertNoTitle(localized("单张照片发送大小限制5M以内！"));
  return true;
}

void KPIPCGridItem::noticeLimit(int most) {
  AlertViewUtil::showAlertNoTitle(localized("您最多只能选择") + QString::number(most) + localized("张图片"));
}
