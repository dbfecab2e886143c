#include "platform/device/sound/sound_hardware.h"

#include "platform/device/modules.h"

namespace {
SoundHardware* standIn = nullptr;
}

SoundHardware* SoundHardware::current() { return standIn ? standIn : modules::get<SoundHardware>(); }

void SoundHardware::setStandIn(SoundHardware* hardware) { standIn = hardware; }
