#include "platform/base/localized.h"

#include <QFile>
#include <QHash>
#include <QJsonDocument>
#include <QJsonObject>

namespace {

QHash<QString, QString> readTexts() {
  QFile file(QStringLiteral(":/texts.json"));
  if (!file.open(QIODevice::ReadOnly)) return {};
  const QJsonObject object = QJsonDocument::fromJson(file.readAll()).object();
  QHash<QString, QString> texts;
  for (auto it = object.begin(); it != object.end(); ++it) texts.insert(it.key(), it.value().toString());
  return texts;
}

}  // namespace

QString localized(const QString& key) {
  static const QHash<QString, QString> texts = readTexts();
  return texts.value(key, key);
}
