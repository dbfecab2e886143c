#include "api/registrations.h"

#include <vector>

namespace {

struct Declared {
  std::source_location place;
  std::function<bool()> isFilled;
};

std::vector<Declared>& declared() {
  static std::vector<Declared> all;
  return all;
}

}  // namespace

void registrations::declare(const std::source_location& place, std::function<bool()> isFilled) {
  declared().push_back({place, std::move(isFilled)});
}

QStringList registrations::missing() {
  QStringList places;
  for (const auto& [place, isFilled] : declared()) {
    if (!isFilled())
      places << QString("%1:%2").arg(QString(place.file_name()).section('/', -1)).arg(place.line());
  }
  return places;
}
