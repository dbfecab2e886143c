#pragma once

#include "platform/base/site_settings.h"

class LoopbackService;

// What the organisation of the loopback service supplies to its clients. The program writes it into a file
// for them; a test puts it in force with a SiteSettingsOverride.
site_settings::Values siteValuesOf(LoopbackService& service);
