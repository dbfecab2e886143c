#pragma once

#include "platform/views/tree/view.h"

// Picture, name and id of a public group, above its profile.
class PublicGroupInofHeaderView : public View {
 public:
  PublicGroupInofHeaderView(const QString& groupName, qint64 sid);
};
