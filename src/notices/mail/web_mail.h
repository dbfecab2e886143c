#pragma once

#include "platform/base/site_settings.h"

#include <QUrl>

class MailChat;

inline constexpr SiteSetting kWebMailHost{"webMailHost"};
inline constexpr SiteSetting kWebMailSalt{"webMailSalt"};
inline constexpr SiteSetting kWebMailOutsideWord{"webMailOutsideWord"};

// The addresses of the organisation's web mail, for the account that is signed in.
namespace web_mail {

QUrl openKeyUrl();
// Whether there is all that a login needs but the open key.
bool canLogIn();
// Signs in with the open key, and leads to the mail or, without one, to the mail box. It holds a secret.
QUrl createLoginUrl(const QString& openkid, const QString& openkey, const MailChat* mail);

}  // namespace web_mail
