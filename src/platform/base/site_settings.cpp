#include "platform/base/site_settings.h"

#include "platform/base/files.h"
#include "platform/base/folders.h"
#include "platform/base/log.h"

#include <mutex>
#include <QFile>
#include <QSaveFile>
#include <vector>

using site_settings::Values;

namespace {

constexpr auto kOwnerAlone = QFile::ReadOwner | QFile::WriteOwner;
constexpr auto kOthers = QFile::ReadGroup | QFile::WriteGroup | QFile::ReadOther | QFile::WriteOther;

QString ownFile() { return folders::conf() + "/site.conf"; }

struct State {
  std::mutex mutex;
  QString chosenFile;
  QString readFile;
  Values values;
  std::vector<const Values*> overrides;

  QString file() const { return chosenFile.isEmpty() ? ownFile() : chosenFile; }
};

State& state() {
  static auto* const shared = new State();  // workers may ask while the program ends
  return *shared;
}

// Salts consist of any characters, so nothing behind the first "=" has a meaning of its own.
Values read(const QString& path) {
  const auto content = files::read(path);
  if (!content) {
    // Copied for others it may still be its first owner's alone.
    if (QFile::exists(path)) logWarning("The site settings can't be read: " + path);
    return {};
  }
  // One that lies elsewhere may be there for all who work on that computer or network.
  const bool isShared = path != ownFile();
  if (QFile::permissions(path) & kOthers && (isShared || !QFile::setPermissions(path, kOwnerAlone)))
    logWarning("Others can read the site settings " + path);
  Values values;
  int number = 0;
  for (const QString& raw : QString::fromUtf8(*content).split('\n')) {
    ++number;
    const QString line = raw.trimmed();
    if (line.isEmpty() || line.startsWith('#')) continue;
    if (line.indexOf('=') < 1) {
      logWarning(QString("Line %1 of the site settings is no \"key = value\"").arg(number));
      continue;
    }
    values.insert(line.section('=', 0, 0).trimmed(), line.section('=', 1).trimmed());
  }
  return values;
}

}  // namespace

QString SiteSetting::text() const {
  State& site = state();
  const std::lock_guard lock(site.mutex);
  for (auto values = site.overrides.rbegin(); values != site.overrides.rend(); ++values) {
    if ((*values)->contains(key)) return (*values)->value(key);
  }
  if (const QString file = site.file(); file != site.readFile) {
    site.values = read(file);
    site.readFile = file;
  }
  return site.values.value(key, fallback);
}

bool SiteSetting::isOn() const {
  return QStringList{"yes", "true", "on", "1"}.contains(text(), Qt::CaseInsensitive);
}

QStringList SiteSetting::list() const {
  const QString value = text();
  QStringList parts = value.isEmpty() ? QStringList() : value.split(',');
  for (QString& part : parts) part = part.trimmed();
  return parts;
}

void site_settings::setFile(const QString& path) {
  const std::lock_guard lock(state().mutex);
  state().chosenFile = path;
  state().readFile.clear();
}

bool site_settings::write(const QString& path, const Values& values) {
  QSaveFile file(path);
  if (!file.open(QIODevice::WriteOnly) || !file.setPermissions(kOwnerAlone)) return false;
  for (auto entry = values.begin(); entry != values.end(); ++entry) {
    file.write((entry.key() + " = " + entry.value() + '\n').toUtf8());
  }
  return file.flush() && file.commit();  // commit() alone misses a full disk
}

SiteSettingsOverride::SiteSettingsOverride(Values values) : values_(std::move(values)) {
  const std::lock_guard lock(state().mutex);
  state().overrides.push_back(&values_);
}

SiteSettingsOverride::SiteSettingsOverride(const SiteSetting& setting, const QString& value)
    : SiteSettingsOverride(Values{{setting.key, value}}) {}

SiteSettingsOverride::~SiteSettingsOverride() {
  const std::lock_guard lock(state().mutex);
  std::erase(state().overrides, &values_);
}
