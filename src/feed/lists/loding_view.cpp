#include "feed/lists/loding_view.h"

#include "platform/base/localized.h"
#include "platform/views/controls/spinner.h"
#include "platform/views/text/label.h"
#include "utilities/geometry.h"

LodingView::LodingView() : indicatorView_(std::make_shared<Spinner>()) {
  const auto label = std::make_shared<Label>();
  label->setFont(Font::system(14));
  label->setText(localized("正在加载..."));
  label->sizeToFit();
  frame::setOrigin(*label, {indicatorView_->width() + 10, (indicatorView_->height() - label->height()) / 2});
  addSubview(indicatorView_);
  addSubview(label);
  View::setFrame({0, 0, frame::maxX(*label), indicatorView_->height()});
}
