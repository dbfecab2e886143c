#pragma once

#include "support/desktop_bus.h"

#include <QDBusArgument>
#include <QDBusMessage>
#include <QDBusMetaType>
#include <QDBusVirtualObject>

// A desktop's secret service with one keyring. While that is locked, nobody agrees to unlock it.
class Keyring : public QDBusVirtualObject {
 public:
  using Attributes = QMap<QString, QString>;

  struct Secret {
    QDBusObjectPath session;
    QByteArray parameters, value;
    QString contentType;

    friend QDBusArgument& operator<<(QDBusArgument& out, const Secret& secret) {
      out.beginStructure();
      out << secret.session << secret.parameters << secret.value << secret.contentType;
      out.endStructure();
      return out;
    }
    friend const QDBusArgument& operator>>(const QDBusArgument& in, Secret& secret) {
      in.beginStructure();
      in >> secret.session >> secret.parameters >> secret.value >> secret.contentType;
      in.endStructure();
      return in;
    }
  };

  Keyring() {
    qDBusRegisterMetaType<Attributes>();
    qDBusRegisterMetaType<Secret>();
    qDBusRegisterMetaType<QMap<QDBusObjectPath, Secret>>();
    QDBusConnection& connection = DesktopBus::shared().connection;
    isThere = connection.registerVirtualObject(kRoot, this, QDBusConnection::SubPath) &&
              connection.registerService("org.freedesktop.secrets");
  }

  QString introspect(const QString&) const override { return {}; }
  bool handleMessage(const QDBusMessage& call, const QDBusConnection& from) override {
    const auto arguments = call.arguments();
    const auto reply = [&](const auto&... values) {
      return from.send(call.createReply({QVariant::fromValue(values)...}));
    };
    if (call.member() == "GetAll") return reply(QVariantMap());
    if (call.member() == "OpenSession") {
      if (arguments[0] != "plain") return from.send(call.createErrorReply(QDBusError::NotSupported, "plain"));
      sessions.append(QDBusObjectPath(kRoot + QString("/session/%1").arg(++lastSession_)));
      return reply(QDBusVariant(""), sessions.last());
    }
    if (call.member() == "SearchItems") {
      QList<QDBusObjectPath> found;
      const auto wanted = qdbus_cast<Attributes>(arguments[0]);
      for (const auto& [path, item] : items_) {
        Attributes matching = item.attributes;
        matching.insert(wanted);
        if (matching == item.attributes) found.append(path);
      }
      const QList<QDBusObjectPath> none;
      return isLocked ? reply(none, found) : reply(found, none);
    }
    if (call.member() == "Unlock")
      return reply(QList<QDBusObjectPath>(), QDBusObjectPath(kRoot + "/prompt/1"));
    if (call.member() == "Prompt") {
      ++refusals;
      auto refusal = QDBusMessage::createSignal(call.path(), "org.freedesktop.Secret.Prompt", "Completed");
      refusal << true << QVariant::fromValue(QDBusVariant(QVariant::fromValue(QList<QDBusObjectPath>())));
      return from.send(call.createReply()) && from.send(refusal);
    }
    if (call.member() == "GetSecrets") {
      QMap<QDBusObjectPath, Secret> secrets;
      for (const auto& path : qdbus_cast<QList<QDBusObjectPath>>(arguments[0])) {
        secrets[path] = items_.at(path).secret;
        secrets[path].session = qdbus_cast<QDBusObjectPath>(arguments[1]);
      }
      return reply(secrets);
    }
    if (call.member() == "CreateItem") {
      const auto secret = qdbus_cast<Secret>(arguments[1]);
      if (!sessions.contains(secret.session))
        return from.send(call.createErrorReply("org.freedesktop.Secret.Error.NoSession", "unknown"));
      const auto attributes = qdbus_cast<Attributes>(
          qdbus_cast<QVariantMap>(arguments[0]).value("org.freedesktop.Secret.Item.Attributes"));
      if (arguments[2].toBool())
        std::erase_if(items_, [&](const auto& item) { return item.second.attributes == attributes; });
      const QDBusObjectPath path(kRoot + QString("/collection/login/%1").arg(++writes));
      items_[path] = {attributes, secret};
      return reply(path, QDBusObjectPath("/"));
    }
    return false;
  }
  size_t count() const { return items_.size(); }

  bool isThere = false, isLocked = false;
  int writes = 0, refusals = 0;
  QList<QDBusObjectPath> sessions;  // a restarted service knows none

 private:
  struct Item {
    Attributes attributes;
    Secret secret;
  };
  static inline const QString kRoot = "/org/freedesktop/secrets";
  std::map<QDBusObjectPath, Item> items_;
  int lastSession_ = 0;
};
