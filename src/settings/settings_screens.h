#pragma once

// What this room can show. The program calls it once, before anybody signs in.
namespace settings_screens {

void prepare();

}  // namespace settings_screens
