#pragma once

#include <memory>
#include <QString>

// The account as a session sees it: who logs in, with which digest. The account record implements it and
// guards itself, since sessions read it from their own threads.
class SessionUser {
 public:
  virtual ~SessionUser() = default;
  // The login name; empty while nobody is signed in.
  virtual QString name() const = 0;
  virtual QString password() const = 0;
  virtual void setPassword(const QString& password) = 0;
};

using SessionUserPtr = std::shared_ptr<SessionUser>;
