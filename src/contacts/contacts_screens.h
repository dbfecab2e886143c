#pragma once

// Tells the router of this room's screens. Called once, at launch.
namespace contacts_screens {

void prepare();

}  // namespace contacts_screens
