#pragma once

#include "platform/views/tree/image.h"
#include "utilities/images.h"
#include "utilities/theme.h"

// The picture that tells in a picker whether a row is chosen; grey where that can't be changed.
inline Image selectionMark(bool isSelectAble, bool isSelect) {
  if (isSelectAble) return themeImage(isSelect ? "check_selected" : "check_no");
  return images::pngImageNamed(isSelect ? "blue122/check_selected_no" : "blue122/check_no_no");
}
