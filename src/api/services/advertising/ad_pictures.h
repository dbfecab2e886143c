#pragma once

#include <functional>
#include <QString>

// The two pictures that the advertisement host offers, kept for all accounts. Main thread.
namespace ad_pictures {

QString launchFile();
QString bannerFile();

// Has them fetched after a login and on the way back to the front. Once, at launch.
void prepare();
// Fetches them unless those that are kept are less than a day old.
void toDownloadLauchAd();
// Fetches the banner alone, when the host's answer names one. `didWrite` is called once its file is new.
void downloadBanner(const QString& answer, const std::function<void()>& didWrite);

}  // namespace ad_pictures
