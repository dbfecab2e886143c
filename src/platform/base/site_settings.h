#pragma once

#include <QMap>
#include <QString>
#include <QStringList>

// One of the things that an organisation supplies. Whoever needs it declares it, and describes it in
// docs/site-settings.md. Any thread.
//
//   inline constexpr SiteSetting kHelpPage{"helpPage"};
//   if (kHelpPage.text().isEmpty()) ...
struct SiteSetting {
  const char* key;
  const char* fallback = "";  // holds while the file has no line for the key

  QString text() const;
  bool isOn() const;         // "yes", "true", "on" or "1"
  QStringList list() const;  // the parts between commas
};

// The file of these settings: lines of "key = value". It is read when the first one is asked for.
namespace site_settings {

using Values = QMap<QString, QString>;

// "site.conf" in the conf folder, unless another one is named.
void setFile(const QString& path);
// Writes such a file, for its owner alone.
bool write(const QString& path, const Values& values);

}  // namespace site_settings

// For tests: while it exists, its values stand above those of the file.
//
//   const SiteSettingsOverride site(kHelpPage, "http://127.0.0.1/help");
class SiteSettingsOverride {
 public:
  explicit SiteSettingsOverride(site_settings::Values values);
  SiteSettingsOverride(const SiteSetting& setting, const QString& value);
  ~SiteSettingsOverride();
  SiteSettingsOverride(const SiteSettingsOverride&) = delete;
  SiteSettingsOverride& operator=(const SiteSettingsOverride&) = delete;

 private:
  const site_settings::Values values_;
};
