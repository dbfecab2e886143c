#include "service/files/avatar_server.h"

#include "service/people/organisation.h"

namespace {

constexpr qsizetype kLongestLine = 1024;

QStringList wordsOf(const std::optional<QByteArray>& line) {
  return QString::fromUtf8(line.value_or("")).trimmed().split(' ');
}

}  // namespace

void AvatarServer::put(quint32 personId, const QByteArray& picture, quint32 time) {
  std::lock_guard lock(picturesMutex_);
  pictures_[personId] = {.bytes = picture, .time = time};
}

void AvatarServer::put(quint32 personId, std::function<QByteArray()> make, quint32 time) {
  std::lock_guard lock(picturesMutex_);
  pictures_[personId] = {.make = std::move(make), .time = time};
}

void AvatarServer::serve(Connection& client) {
  if (!answer(client, "connect success\r\n")) return;
  const QStringList login = wordsOf(client.readLine(kLongestLine));
  if (login.size() != 3 || !client.read(1)) return;  // a zero byte follows it
  const bool isWelcome = admits(login[1], login[2]);
  if (!answer(client, isWelcome ? "* login success\r\n" : "* login failed\r\n") || !isWelcome) return;

  for (bool isWell = true; isWell;) {
    const QStringList words = wordsOf(client.readLine(kLongestLine));
    if (words.size() < 3 || words[0] != "avatar") return;
    if (words[1] == "down") {
      isWell = givePicture(client, words[2].toUInt());
    } else if (words[1] == "search") {
      const bool isOurs = words.size() == 3 || words[2] == Organisation::kDomain;
      isWell =
          answer(client, "*avatar list\r\n" + (isOurs ? listNewerThan(words.last().toUInt()) : QByteArray()) +
                             "*ok avatar search done\r\n");
    } else {
      isWell = words[1] == "set";
    }
  }
}

bool AvatarServer::givePicture(Connection& client, quint32 personId) {
  Picture picture;
  {
    std::lock_guard lock(picturesMutex_);
    if (const auto found = pictures_.find(personId); found != pictures_.end()) {
      if (found->second.make) found->second.bytes = std::exchange(found->second.make, {})();
      picture = found->second;
    }
  }
  qint64 position = 0;
  const auto sendPiece = [&](qint64 most) {
    return answer(client, picture.bytes.sliced(std::exchange(position, position + most), most)) ? most : 0;
  };
  return answer(client,
                QString("* avatar get %1 %2\r\n").arg(picture.bytes.size()).arg(picture.time).toUtf8()) &&
         moveInPieces(0, picture.bytes.size(), sendPiece) && answer(client, "\r\n* avatar get ok\r\n");
}

QByteArray AvatarServer::listNewerThan(quint32 time) {
  std::lock_guard lock(picturesMutex_);
  QString list;
  for (const auto& [personId, picture] : pictures_) {
    if (picture.time > time) list += QString("* id:%1 time:%2\r\n").arg(personId).arg(picture.time);
  }
  return list.toUtf8();
}
