#pragma once

#include <memory>
#include <mutex>
#include <QString>

// An account that signs in on this phone, and what is known of it. Any thread.
class Accountx {
 public:
  // The one signed in; one without a name when nobody is.
  static std::shared_ptr<Accountx> currentAccount();
  static void setCurrentAccount(std::shared_ptr<Accountx> account);

  // Normally name@domain: names the account's folder and is the user name at most servers.
  QString account() const { return get(account_); }
  void setAccount(const QString& account) { set(account_, account); }
  // The own person's.
  qint64 personId() const { return get(personId_); }
  void setPersonId(qint64 personId) { set(personId_, personId); }

  // The folder that holds all of the account's files; null without an account.
  QString accountPath() const;

 private:
  template <class T>
  T get(const T& field) const {
    std::lock_guard lock(mutex_);
    return field;
  }
  template <class T>
  void set(T& field, const T& value) {
    std::lock_guard lock(mutex_);
    field = value;
  }

  mutable std::mutex mutex_;
  QString account_;
  qint64 personId_ = 0;
};
