#include "feed/rows/avatar_view.h"

#include "directory/person.h"
#include "feed/models/model.h"
#include "feed/text/circle_label_link_delegate_object.h"
#include "platform/views/touches/tap_gesture_recognizer.h"
#include "ui_kit/cells/cell_look.h"
#include "utilities/images.h"

AvatarView::AvatarView(bool opensPage) : ImageView(kFrame) {
  cells::roundFace(*this, kFrame.width());
  if (!opensPage) return;
  setUserInteractionEnabled(true);
  const auto tap = std::make_shared<TapGestureRecognizer>();
  tap->addAction([this](GestureRecognizer&) { CircleLabelLinkDelegateObject::openPersonCircle(personId_); });
  addGestureRecognizer(tap);
}

void AvatarView::setPersonId(qint64 personId) {
  personId_ = personId;
  const Person* person = Model::personWithId(personId);
  setImage(person ? person->originalAvatar() : images::pngImageNamed(Person::defaultAvatarName()));
}
