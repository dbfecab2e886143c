#pragma once

#include "platform/base/site_settings.h"

#include <functional>
#include <memory>
#include <optional>
#include <QJsonObject>

class Image;
class View;

// Small services that many screens share.
class OtherBussiness {
 public:
  // What an empty list shows: a picture, if any, and below it a line of grey text.
  static std::shared_ptr<View> getNoRecordViewWithTitle(const QString& title, const Image& tipImage,
                                                        double width);

  // Opens the companion mail program, or else the desktop's, to write to the address. Says so when there is
  // none.
  static void sendMailTo(const QString& address);

  // Settings: where to ask for the newest version, and as what the store knows the program. Without them
  // nothing is known.
  static constexpr SiteSetting kStoreLookupUrl{"storeLookup"};
  static constexpr SiteSetting kStoreIdentifier{"storeIdentifier"};
  using AppInfo = std::optional<QJsonObject>;
  // What the store says about the program: nothing without a network, an empty object without an answer.
  // Takes up to 10 seconds; workers only. `updateResult` hears of it on the main thread, before this returns.
  static AppInfo getAppInfoFromAppStore(const std::function<void(const AppInfo&)>& updateResult = {});
};
