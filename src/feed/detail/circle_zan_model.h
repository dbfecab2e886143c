#pragma once

#include "feed/models/model.h"

#include <QList>
#include <QRectF>

class DongTai;

// The row with the pictures of those who like a post.
class CircleZanModel : public Model {
 public:
  static constexpr qint64 kMore = -1;

  static std::shared_ptr<CircleZanModel> modelWithDongTai(const DongTai& post);

  double estimatedHeight() override;
  QRectF frameOfPlace(int index) const;

  // Person ids, the newest like first; a hundred at most. Of more, the first 98 are followed by kMore and the
  // last.
  QList<qint64> dongTaiZans;

 private:
  int placesInARow() const;
};
