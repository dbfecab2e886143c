#include "service/site_values.h"

#include "service/loopback_service.h"

site_settings::Values siteValuesOf([[maybe_unused]] const LoopbackService& service) {
  site_settings::Values values;

  values["avatarPort"] = QString::number(service.avatarPort());

  // The device.
  values["position"] = "120.1302, 30.2595";
  values["positionAddress"] = "CN, 中国, 浙江省, 杭州市, 西湖区";

  // Accounts, feedback and help.

  // Codes and maps.
  values["loginCodeSalt"] = "loopback-login-code";

  // Feed, notices and mail.

  return values;
}
