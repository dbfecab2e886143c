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
  // As typed at the login.
  QString name() const { return get(name_); }
  void setName(const QString& name) { set(name_, name); }
  // The own person's.
  qint64 personId() const { return get(personId_); }
  void setPersonId(qint64 personId) { set(personId_, personId); }
  // The own person's organisation, as far as the directory has told it.
  QString domainName() const { return get(domainName_); }
  void setDomainName(const QString& name) { set(domainName_, name); }

  // 1: everybody in the organisation is a contact. 2: only friends are.
  int mode() const { return get(mode_); }
  void setMode(int mode) { set(mode_, mode); }
  // 1: the account also has a mail session. 2: the user has signed up on their own.
  int serverMode() const { return get(serverMode_); }
  void setServerMode(int mode) { set(serverMode_, mode); }

  // The mail domain of the account that is signed in.
  static QString currentDomain();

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
  QString name_;
  QString domainName_;
  qint64 personId_ = 0;
  int mode_ = 0;
  int serverMode_ = 0;
};
