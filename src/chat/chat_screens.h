#pragma once

// What this room can show. The program calls it once, before anybody signs in.
namespace chat_screens {

void prepare();

}  // namespace chat_screens
