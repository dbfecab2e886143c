#include "chat/media/browser/photo_sheet.h"

#include "platform/base/localized.h"

namespace {

QString titleOf(PhotoSheet::Action action) {
  switch (action) {
    case PhotoSheet::kForward:
      return localized("convertSend");
    case PhotoSheet::kAddToEmotion:
      return localized("addToEmotion");
    case PhotoSheet::kSave:
      return localized("saveToAlbum");
    case PhotoSheet::kDelete:
      return localized("delete");
    case PhotoSheet::kNothing:
      break;
  }
  return localized("cancel");
}

}  // namespace

void PhotoSheet::show(const std::vector<Action>& offered, std::function<void(Action)> didChoose) {
  if (sheet_) return;
  QStringList titles;
  for (const Action action : offered) titles << titleOf(action);
  events_->didDismiss = [this, offered, didChoose = std::move(didChoose)](RightAngleActionSheet& sheet,
                                                                          int index) {
    if (&sheet != sheet_.get()) return;
    const bool isCancelled = std::exchange(sheet_, nullptr)->cancelButtonIndex == index;
    const auto choose = didChoose;  // which may open the next sheet
    choose(isCancelled ? kNothing : offered[size_t(index)]);
  };
  sheet_ = RightAngleActionSheet::withTitle({}, events_, titleOf(kNothing), {}, titles);
  sheet_->show();
}

void PhotoSheet::close() {
  if (const auto sheet = std::exchange(sheet_, nullptr))
    sheet->dismissWithClickedButtonIndex(sheet->cancelButtonIndex, false);
}
