#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <QString>

struct Position;

// Where a post is written: looks for it, and lets the user keep it to himself.
class DraftPosition : public std::enable_shared_from_this<DraftPosition> {
 public:
  std::function<void(const QString& text)> didChange;  // what is to be shown

  // Unless it is known, or being looked for.
  void startMap();
  void touchPositionData();
  // "longitude|latitude|address"; null when there is none, or it is switched off.
  QString position() const;

 private:
  void didLocate(const std::optional<Position>& found);
  void show() const;

  bool isPosition_ = true;
  bool isLocating_ = false;
  QString coordinates_, address_;
};
