#pragma once

namespace notices_screens {

// Registers the screens of this room. Once, at launch.
void prepare();

}  // namespace notices_screens
