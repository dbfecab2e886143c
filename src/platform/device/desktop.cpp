#include "platform/device/desktop.h"

#include <QProcess>
#include <QUrl>

namespace {

std::function<bool(const QString&)>& installed() {
  static std::function<bool(const QString&)> opener;
  return opener;
}

// xdg-open itself reports success for a scheme that nobody serves.
bool hasProgramFor(const QString& scheme) {
  QProcess query;
  query.start("xdg-mime", {"query", "default", "x-scheme-handler/" + scheme}, QIODevice::ReadOnly);
  return query.waitForFinished(2000) && !query.readAllStandardOutput().trimmed().isEmpty();
}

}  // namespace

bool desktop::openUrl(const QString& url) {
  const QUrl parsed(url, QUrl::StrictMode);
  if (!parsed.isValid() || parsed.scheme().isEmpty()) return false;
  if (installed()) return installed()(url);
  // Browsers are found in more ways than that.
  const bool isServed = parsed.scheme().startsWith("http") || hasProgramFor(parsed.scheme());
  return isServed && QProcess::startDetached("xdg-open", {url});
}

void desktop::setUrlOpener(std::function<bool(const QString& url)> opener) {
  installed() = std::move(opener);
}
