#pragma once

#include "platform/views/text/label.h"

// The title above or below a section of a table whose delegate gives no view of its own.
class TableHeading final : public View {
 public:
  static std::shared_ptr<TableHeading> make(const QString& title, bool isGrouped, bool isHeader);

  void layoutSubviews() override;

 private:
  std::shared_ptr<Label> label_;
  bool isGrouped_ = false;
  bool isHeader_ = false;
};
