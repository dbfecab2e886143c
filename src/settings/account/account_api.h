#pragma once

#include "platform/base/site_settings.h"

#include <functional>
#include <memory>

// The web service that binds numbers and addresses to an account and changes its name. Main thread.
namespace account_api {

inline constexpr SiteSetting kAddress{"accountApi"};  // what stands before "api/index.php"
inline constexpr SiteSetting kSalt{"accountApiSalt"};

// Proves who asks, without the password's own digest.
QString pcode(qint64 personId, const QString& passwordDigest);
// Proves that the request is a client's. Parameters are "key=value", in any order.
QString ochecksum(const QString& salt, QStringList parameters);

// Sends the action behind the progress display, and tells the user why when it is refused or fails. After a
// success the display is still up, and `succeeded` runs if the screen that asked is still there.
void send(const std::weak_ptr<void>& screen, const QString& action, const QStringList& ownParameters,
          const std::function<void()>& succeeded);

}  // namespace account_api
