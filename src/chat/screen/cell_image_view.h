#pragma once

#include "platform/views/tree/image_view.h"

class FileTranslation;

// A picture in a message. It opens when it is tapped.
class CellImageView : public ImageView {
 public:
  FileTranslation* translation = nullptr;
};
