#pragma once

#include "platform/base/localized.h"
#include "platform/views/text/label.h"
#include "platform/views/tree/image_view.h"
#include "ui_kit/people/tree/section_view.h"
#include "utilities/images.h"

// The header above a list that is managed: a tap on it adds to the list.
inline std::shared_ptr<View> addRowHeader(const QString& titleKey,
                                          std::weak_ptr<SectionViewDelegate> delegate) {
  const auto header = std::make_shared<SectionView>();
  header->delegate = std::move(delegate);
  header->leftImageView()->setImage(images::pngImageNamed("blue122/contacts_icon_4"));
  header->titleLabel()->setText(localized(titleKey));
  header->setRightLabelString({});
  return header;
}
