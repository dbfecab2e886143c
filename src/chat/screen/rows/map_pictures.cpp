#include "chat/screen/rows/map_pictures.h"

#include "api/accountx.h"
#include "api/singleton_object.h"
#include "platform/base/picture_reader.h"
#include "platform/base/thread_manager.h"
#include "store/conversations/map_info.h"
#include "utilities/files.h"
#include "utilities/images.h"
#include "utilities/web_requests.h"

#include <QFileInfo>

namespace {

QHash<QString, std::function<void()>>& underWay() {
  static QHash<QString, std::function<void()>> byPath;
  return byPath;
}

QString decimal(double number) { return QString::number(number, 'f', 6); }

void keep(const QString& path, const QByteArray& answer) {
  ThreadManager::executeInBackgroundWithBlock(
      [path, answer] {
        // Such services tell of their errors in pages that come as a success.
        if (PictureReader(answer).format().isEmpty() || !files::createFolder(QFileInfo(path).path())) return;
        files::writeAtomically(path, images::quicklyRead(answer));
      },
      [path] {
        const auto didArrive = underWay().take(path);
        if (didArrive && files::fileExist(path)) didArrive();
      });
}

}  // namespace

QString map_pictures::pathOf(const MapInfo& place) {
  const bool isOnEarth = std::abs(place.latitude()) <= 90 && std::abs(place.longitude()) <= 180 &&
                         std::abs(place.scale()) <= 1000;
  const QString folder = Accountx::currentAccount()->absoluteFilePathWithKFolder("locationImage");
  if (!isOnEarth || folder.isEmpty()) return {};
  return folder + QString("/%1_%2_%3.jpg")
                      .arg(decimal(place.latitude()), decimal(place.longitude()), decimal(place.scale()));
}

void map_pictures::downloadLocationThumbIfNeeded(const MapInfo& place, std::function<void()> didArrive) {
  const QString path = pathOf(place), service = kMapPictureService.text(), key = kMapPictureKey.text();
  if (path.isNull() || service.isEmpty() || key.isEmpty() || SingletonObject::getWNetWorkStatus() == 0 ||
      files::fileExist(path)) {
    return;
  }
  const bool isAsked = underWay().contains(path);
  underWay().insert(path, didArrive);
  if (isAsked) return;
  const QUrl url(QString("%1?location=%2&zoom=%3&size=190*120&markers=small,0x008000,0:%2&key=%4")
                     .arg(service, decimal(place.longitude()) + ',' + decimal(place.latitude()),
                          QString::number(int(place.scale())), key));
  web::send(
      {.url = url, .headers = {{"Accept", "image/*"}}, .wantsJson = false},
      [path](const JSONResponse& answer) { keep(path, answer.error.isNull() ? answer.body : QByteArray()); });
}
