#pragma once

#include "platform/views/tree/view.h"

// The day above its calls, with a line to the right of it.
class CallRecordSectionHeaderView : public View {
 public:
  CallRecordSectionHeaderView(const QRectF& frame, const QString& day);
};
