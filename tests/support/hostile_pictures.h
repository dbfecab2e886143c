#pragma once

#include <QByteArray>
#include <QString>

#include <vector>

// What somebody might send in place of a picture, to freeze, crash or fill the client of whoever gets it.
struct HostilePicture {
  const char* name;
  QByteArray bytes;
};

// `ownPath` is where the client will keep it, as one of them names itself.
std::vector<HostilePicture> hostilePictures(const QString& ownPath);
