#pragma once

#include "platform/objects/object_id.h"
#include "protocol/session/session_user.h"

#include <mutex>
#include <QDateTime>
#include <QList>
#include <QVariantMap>

class MobilePrivilege;
class ObjectContext;
class Person;
class SystemSetting;

// An account that signs in on this phone, and what is known of it. Any thread, unless told otherwise.
class Accountx final : public SessionUser {
 public:
  using Ptr = std::shared_ptr<Accountx>;

  // The one signed in; one without a name when nobody is.
  static Ptr currentAccount();
  static void setCurrentAccount(Ptr account);

  // Normally name@domain: the user name at most servers.
  QString account() const { return get(values_.account); }
  void setAccount(const QString& account) { set(values_.account, account); }
  // Where its store and files lie, below the documents folder. Usually named like the account; who signs in
  // with a second name goes on in the folder of the first.
  QString folder() const;
  void setFolder(const QString& folder) { set(values_.folder, folder); }
  // As typed at the login, trimmed and in lower case; also a bound mail address or phone number. Secrets are
  // kept under it. Empty: nobody is signed in.
  QString name() const override { return get(values_.name); }
  void setName(const QString& name) { set(values_.name, name); }
  // The digest of it, in upper case. It is kept in the keychain and nowhere else.
  QString password() const override { return get(password_); }
  void setPassword(const QString& password) override { set(password_, password); }

  // The own person's.
  qint64 personId() const { return get(values_.personId); }
  void setPersonId(qint64 personId) { set(values_.personId, personId); }
  qint64 orgId() const { return get(values_.orgId); }
  void setOrgId(qint64 orgId) { set(values_.orgId, orgId); }
  // The own person's organisation, as far as the directory has told it.
  QString domainName() const { return get(domainName_); }
  void setDomainName(const QString& name) { set(domainName_, name); }

  // 1: everybody in the organisation is a contact. 2: only friends are.
  int mode() const { return get(values_.mode); }
  void setMode(int mode);
  // The directory shows other people than before, so that all of it has to be asked for again.
  bool isChangeMode() const { return get(values_.isChangeMode); }
  void setIsChangeMode(bool isChangeMode) { set(values_.isChangeMode, isChangeMode); }
  // 1: the account also has a mail session. 2: the user has signed up on their own.
  int serverMode() const { return get(values_.serverMode); }
  void setServerMode(int mode) { set(values_.serverMode, mode); }
  // 2: another person's mail line is a link.
  int proType() const { return get(values_.proType); }
  void setProType(int type) { set(values_.proType, type); }
  // Seconds since 1970, by the server's clock.
  quint32 lastLoginTime() const { return get(values_.lastLoginTime); }
  void setLastLoginTime(quint32 seconds) { set(values_.lastLoginTime, seconds); }

  // What stands in the way of messages, as the conversation list tells it.
  enum Type : unsigned {
    kNoNetwork = 1,
    kDesktopAndPhone = 2,  // signed in at the user's computer too, and the phone is still alerted
    kDesktopOnly = 4,      // the same, and it is not
  };
  unsigned type() const { return get(type_); }
  // The screens hear of it on the main queue.
  void setType(unsigned type) { changeType(~0U, type); }
  // Clears some bits and sets others.
  void changeType(unsigned clear, unsigned bits);
  // The session of the user's computer; 0 when it isn't signed in.
  quint64 pcSessionId() const { return get(pcSessionId_); }
  void setPcSessionId(quint64 pcSessionId);
  // Posted when the session of the user's computer has changed.
  static inline const QString kPcSessionIdChanged = "pcSessionId";

  // May create public groups, when no MobilePrivilege tells.
  bool isPublicGroupPriv() const { return get(values_.isPublicGroupPriv); }
  void setIsPublicGroupPriv(bool isPublicGroupPriv) { set(values_.isPublicGroupPriv, isPublicGroupPriv); }
  bool isSuperAdmin() const { return get(isSuperAdmin_); }
  void setIsSuperAdmin(bool isSuperAdmin) { set(isSuperAdmin_, isSuperAdmin); }
  // The user has opened the help.
  bool isClickHelp() const { return get(values_.isClickHelp); }
  void setIsClickHelp(bool isClickHelp) { set(values_.isClickHelp, isClickHelp); }
  // The login screen may use the stored password.
  bool keepPassword() const { return get(values_.keepPassword); }
  void setKeepPassword(bool keepPassword) { set(values_.keepPassword, keepPassword); }
  // Invalid when no banner has been closed.
  QDateTime lastCloseBanner() const { return get(values_.lastCloseBanner); }
  void setLastCloseBanner(const QDateTime& time) { set(values_.lastCloseBanner, time); }

  // Rows of the account's store, for screens: main thread, null while the store has none or is closed.
  Person* person() const;
  SystemSetting* setting() const;
  MobilePrivilege* mobilePriv() const;
  // The user's own person in the context of a save or of a worker.
  Person* personIn(ObjectContext& context) const;
  // Once the store is open, and again when the directory has come: looks for the user's own person, and keeps
  // what others want to know of it. Main thread.
  Person* setupPerson();
  // Takes over what the route server has told of the account.
  void setupServerModeAndOhter();
  // The same for the message server, which has let it in.
  void didLogin(quint32 lastLoginTime, int mode);
  // That server, as host:port. All who sign in there have ids of their own. Empty: not known.
  QString server() const { return get(values_.server); }
  void setServer(const QString& server) { set(values_.server, server); }

  // The mail domain of the account that is signed in.
  static QString currentDomain();

  // The folder that holds all of the account's files; null without an account.
  QString accountPath() const;
  // A folder of the account ("emotion"), as stored paths have it: below the documents folder.
  QString filePathWithKFolder(const QString& folder) const;
  QString absoluteFilePathWithKFolder(const QString& folder) const;
  // Makes all folders of the account; false when one is missing afterwards.
  bool checkAccountFolder() const;

  // Folders of the account that is signed in.
  static QString absoluteThumbPath() { return currentFolder("thumb"); }
  static QString absoluteImagePath() { return currentFolder("image"); }
  static QString absoluteImageFilePath() { return currentFolder("fileImage"); }
  static QString absoluteSendAudioPath() { return currentFolder("audio"); }
  static QString absoluteMusicPath() { return currentFolder("music"); }
  static QString absoluteDocPath() { return currentFolder("doc"); }
  static QString absoluteVideoPath() { return currentFolder("video"); }
  static QString absoluteOtherPath() { return currentFolder("other"); }
  // Where voice notes are recorded.
  static QString recvAudioPath();
  static QString absoluteRecvAudioPath();

  // The accounts that have signed in here, each with its password from the keychain. What is saved reaches
  // the disk a moment later.
  static QList<Ptr> getAllAccounts();
  static void saveAllAccount(const QList<Ptr>& accounts);
  static void waitUntilSaved();  // at the end of the program
  // Accounts that lie among the documents are brought to where they belong. Once, at launch.
  static void moveToAccountxPlist();
  // The saved account of that login name, or null.
  static Ptr savedAccountWithName(const QString& name);
  // Puts this one among them, in the place of the one with the same account().
  void saveToFile() const;

  // Where the account's servers are asked for: what the user has set, or else what the site settings say for
  // the account's mail domain.
  static QString serverHostWithAccount(const Ptr& account);
  static int serverPortWithAccount(const Ptr& account);
  // The user's settings, for all accounts.
  static inline const QString kServerHost = "kServerHost";
  static inline const QString kServerPort = "kServerPort";

 private:
  // What is kept of an account that has signed in.
  struct Values {
    QString account;
    QString folder;
    QString server;
    QString name;
    qint64 personId = 0;
    qint64 orgId = 0;
    int serverMode = 0;
    int mode = 0;
    bool isChangeMode = false;
    int proType = 0;
    quint32 lastLoginTime = 0;
    bool isPublicGroupPriv = false;
    bool isClickHelp = false;
    bool keepPassword = false;
    QDateTime lastCloseBanner;
  };
  template <class Visitor>
  static void visit(Values& values, Visitor visitor);

  QVariantMap entry() const;  // in the file of accounts

  static QString currentFolder(const QString& folder);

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
  template <class T>
  T* onlyRow(ObjectId& id) const;

  mutable std::mutex mutex_;
  Values values_;
  QString password_;
  QString domainName_;
  unsigned type_ = 0;
  quint64 pcSessionId_ = 0;
  bool isSuperAdmin_ = false;
  // Main thread only.
  mutable ObjectId person_, setting_, mobilePriv_;
};
