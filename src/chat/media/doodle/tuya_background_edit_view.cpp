#include "chat/media/doodle/tuya_background_edit_view.h"

#include "platform/base/delegate.h"
#include "platform/views/touches/touch.h"
#include "utilities/geometry.h"
#include "utilities/images.h"

namespace {
enum Choice { kLibrary, kCamera, kBlank, kChoices = 6 };
}

TuyaBackgroundEditView::TuyaBackgroundEditView() : DoodlePopup({136, 94}) {
  for (int i = 0; i < kChoices; ++i) {
    const auto choice =
        std::make_shared<ImageView>(images::pngImageNamed(QString("blue122/scrawl_bg_btn%1.png").arg(i + 1)));
    frame::setOrigin(*choice, placeOfCell(i, 10.2));
    addSubview(choice);
  }
}

void TuyaBackgroundEditView::touchesEnded(Touch& touch) {
  using Delegate = pTuyaBackgroundEditViewDelegate;
  const int index = indexForPoint(touch.location(this));
  if (index == kLibrary) return ask(delegate, &Delegate::pickFromLibrary, *this);
  if (index == kCamera) return ask(delegate, &Delegate::takeAPhoto, *this);
  if (index >= kChoices) return;
  ask(delegate, &Delegate::pickedImage, *this,
      index == kBlank ? Image() : images::pngImageNamed(QString("blue122/scrawl_bg%1").arg(index - kBlank)));
}
