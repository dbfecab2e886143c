#pragma once

#include "platform/base/site_settings.h"

// The organisation's route servers: "HOST", or "DOMAIN = HOST" for the accounts of one domain.
inline constexpr SiteSetting kRouteHosts{"routeHosts"};
