#pragma once

#include "platform/base/site_settings.h"

#include <functional>
#include <memory>
#include <optional>
#include <QJsonObject>
#include <QVariantMap>

inline constexpr SiteSetting kAdSalt{"adSalt"};

// Settings of the application.
inline const QString kAdSiteRequestLastTime = "kAdSiteRequestLastTime";
inline const QString kLauchAdLastUpdateTiemKey = "kLauchAdLastUpdateTiemKey";
inline const QString kLauchAdDetailKey = "kLauchAdDetailKey";
inline const QString kBannerAdDetailKey = "kBannerAdDetailKey";

// Asks the advertisement host, once a day at most, which pictures to show at launch and above the feed, and
// takes its answer apart. Main thread.
class AdService {
 public:
  // Gets the answer; a null text when none came. It hears nothing of an error that the server names.
  std::function<void(const QString& answer)> handlePostData;

  void getAdvertise() const;
  void postData(const QString& url, const QString& param) const;

  static bool hadServerError(const QString& answer);
  static std::pair<int, QString> getServerError(const QString& answer);
  static std::optional<QJsonObject> getJsonRetVal(const QString& answer);
  static QString getLastUpdateTime(const QJsonObject& answer);
  static int getAdverCount(const QJsonObject& answer);
  // "url", "picUrl" and "hrefShow", which are kept in the settings too. Empty when there is none.
  static QVariantMap getLauchAdver(const QJsonObject& answer) { return getAdverDetail(answer, 1); }
  static QVariantMap getBannerAdver(const QJsonObject& answer) { return getAdverDetail(answer, 2); }
  static QVariantMap getAdverDetail(const QJsonObject& answer, int index);

  // Asks the message server for the feed's advertisements that are newer than the stored ones.
  static void getCircleAdMsg();
};
