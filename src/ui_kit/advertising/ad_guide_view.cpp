#include "ui_kit/advertising/ad_guide_view.h"

#include "api/services/advertising/ad_pictures.h"
#include "utilities/images.h"

bool AdGuideView::setupAdvertise() {
  setImage(images::read(ad_pictures::launchFile()));
  return !image().isNull();
}
