#pragma once

#include <optional>
#include <QString>

// How a message of the service team is shown. Made anew whenever a row is measured or filled.
class AdMessage {
 public:
  enum TimeType { kUndecided = 0, kShowsTime = 1, kHidesTime = 2 };
  static constexpr int kArticles = 5;

  virtual ~AdMessage() = default;

  // A message of the same minute as the one above it shows no time.
  void calculateTimeLabelWithMessage(const AdMessage* above);
  QString timeString() const;
  virtual double cellHeight() { return 0; }

  int type = 0;
  std::optional<double> time;  // seconds since 1970
  bool isRight = false;
  TimeType timeType = kUndecided;
  double height = 0;  // once it is known

 protected:
  double timeLabelHeight() const { return timeType == kShowsTime ? 30 : 0; }
};
