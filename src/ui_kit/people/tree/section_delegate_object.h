#pragma once

#include "ui_kit/people/tree/section_view.h"

// The usual delegate of a SectionView: a tap folds or unfolds the header's node and loads the table anew. The
// owner answers the rest by filling the other members.
//
//   header->delegate = sections_;  // a std::shared_ptr<SectionDelegateObject>
struct SectionDelegateObject : SectionViewDelegate {
  SectionDelegateObject();
  SectionDelegateObject(const SectionDelegateObject&) = delete;
  SectionDelegateObject& operator=(const SectionDelegateObject&) = delete;

  // An owner that keeps the state itself turns it round here and answers the new one.
  std::function<bool()> toggleOpen;
};
