#pragma once

#include "platform/views/tree/view.h"

class Button;
class Label;
class Person;

// Above the calls with a person: picture and name, and the heading with the button that clears them.
class CallRecordDetailHeadview : public View {
 public:
  CallRecordDetailHeadview(double width, const Person* person);

  const std::shared_ptr<Button>& clearCallRecordBtn() const { return clearCallRecordBtn_; }
  // Without records a word says so, in place of heading and button.
  void showRecord(bool hasRecord);

 private:
  std::shared_ptr<Label> addLabel(const QString& text, const QPointF& origin, const QColor& color);

  std::shared_ptr<Label> chCallRecordLabel_, noRecordLabel_;
  std::shared_ptr<Button> clearCallRecordBtn_;
};
