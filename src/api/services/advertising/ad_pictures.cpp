#include "api/services/advertising/ad_pictures.h"

#include "api/account_events.h"
#include "api/services/advertising/ad_service.h"
#include "platform/base/clock.h"
#include "platform/base/folders.h"
#include "platform/base/thread_manager.h"
#include "platform/base/user_defaults.h"
#include "transfer/web_cache/web_pictures.h"
#include "utilities/dates.h"
#include "utilities/files.h"
#include "utilities/images.h"

#include <memory>

namespace {

constexpr double kDay = 86400;

QString folder() { return folders::documents() + "/ad"; }

void keepPicture(const QImage& picture, const QString& file, const std::function<void()>& didWrite) {
  const auto isWritten = std::make_shared<bool>(false);
  ThreadManager::executeInBackgroundWithBlock(
      [=] { *isWritten = files::createFolder(folder()) && !images::saveToPath(picture, file).isNull(); },
      [=] {
        if (*isWritten && didWrite) didWrite();
      });
}

void download(const QVariantMap& advertisement, const QString& updateTime, const QString& file,
              const std::function<void()>& didWrite = {}) {
  const QString address = advertisement["picUrl"].toString();
  if (address.isEmpty()) return;
  // The same address may stand for another picture now.
  web_pictures::manager().download(address, LMWebFileManager::kRetryFailed | LMWebFileManager::kRefreshCached,
                                   {}, [file, didWrite](const LMWebFileManager::Result& result) {
                                     const QImage picture = web_pictures::pictureOf(result);
                                     if (!picture.isNull()) keepPicture(picture, file, didWrite);
                                   });
  UserDefaults::standard().set(kLauchAdLastUpdateTiemKey, updateTime);
}

void handlePostData(const QString& text) {
  const auto answer = AdService::getJsonRetVal(text);
  const QVariantMap launch = answer ? AdService::getLauchAdver(*answer) : QVariantMap();
  if (launch.isEmpty()) return;
  const QString updateTime = AdService::getLastUpdateTime(*answer);
  download(launch, updateTime, ad_pictures::launchFile());
  download(AdService::getBannerAdver(*answer), updateTime, ad_pictures::bannerFile());
}

}  // namespace

QString ad_pictures::launchFile() { return folder() + "/launch.png"; }
QString ad_pictures::bannerFile() { return folder() + "/banner.png"; }

void ad_pictures::prepare() {
  const auto fetch = [](const Accountx::Ptr&) { toDownloadLauchAd(); };
  account_events::didShowMainScreen.add(fetch);
  account_events::didEnterForeground.add(fetch);
}

void ad_pictures::toDownloadLauchAd() {
  const auto updated = dates::dateFromString(UserDefaults::standard().text(kLauchAdLastUpdateTiemKey));
  if (!updated || Clock::shared().since1970() - *updated >= kDay) AdService{handlePostData}.getAdvertise();
}

void ad_pictures::downloadBanner(const QString& text, const std::function<void()>& didWrite) {
  const auto answer = AdService::hadServerError(text) ? std::nullopt : AdService::getJsonRetVal(text);
  if (!answer) return;
  download(AdService::getBannerAdver(*answer), AdService::getLastUpdateTime(*answer), bannerFile(), didWrite);
}
