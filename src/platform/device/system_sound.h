#pragma once

#include <functional>
#include <QString>

// Short sounds of the program. Main thread.
namespace system_sound {

// Plays the sound of that name ("msg") from the program's own; returns at once. Nothing is heard without a
// loudspeaker, nor during a recording, which would hold it.
void play(const QString& name);
// Desktops don't shake: only tests hear of it.
void vibrate();

// For tests: gets the names of all sounds from now on, "vibrate" for the other; none gives them back.
void setPlayer(std::function<void(const QString& name)> player);

}  // namespace system_sound
