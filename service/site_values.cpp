#include "service/site_values.h"

#include "service/accounts/help_page.h"
#include "service/loopback_service.h"
#include "service/web/map_picture.h"

site_settings::Values siteValuesOf(LoopbackService& service) {
  site_settings::Values values;

  values["avatarPort"] = QString::number(service.avatarPort());

  // The device.
  values["position"] = "120.1302, 30.2595";
  values["positionAddress"] = "CN, 中国, 浙江省, 杭州市, 西湖区";

  // Accounts, feedback and help.
  values["accountApi"] = service.http.url("/").toString();
  values["accountApiSalt"] = AccountDesk::kSalt;
  values["helpPage"] = service.http.url(kHelpPath).toString();
  values["serviceMailAddress"] = FeedbackMailbox::kRecipient;
  values["feedbackSender"] = FeedbackMailbox::kSender;
  values["feedbackPassword"] = FeedbackMailbox::kPassword;
  values["feedbackRelay"] = QString("127.0.0.1:%1").arg(service.feedback.port());

  // Codes and maps.
  values["mapPictureService"] = service.http.url(kMapPath).toString();
  values["mapPictureKey"] = kMapKey;
  values["loginCodeSalt"] = LoginPage::kSalt;

  // Feed, notices and mail.
  values["adSalt"] = AdvertisementDesk::kSalt;
  values["webMailHost"] = service.http.url().authority();
  values["webMailSalt"] = WebMailbox::kSalt;
  values["feedTab"] = "yes";

  return values;
}
