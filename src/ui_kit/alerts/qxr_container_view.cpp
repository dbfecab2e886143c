#include "ui_kit/alerts/qxr_container_view.h"

void QXRContainerView::setSelect(bool selected, int index) {
  for (const auto& view : subviews()) {
    if (view->tag() >= kFirstMark) view->setHidden(!selected || view->tag() != kFirstMark + index);
  }
}
