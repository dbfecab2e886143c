#pragma once

#include "platform/base/delegate.h"
#include "protocol/codec/records/login_handle.h"
#include "protocol/session/engine/command_table.h"
#include "protocol/session/session_context.h"
#include "service/loopback_service.h"

#include <QCryptographicHash>

// A message session with the loopback service and nothing around it: no account, no store. Keeps what it
// receives.
class LoopbackClient : public std::enable_shared_from_this<LoopbackClient> {
 public:
  static std::shared_ptr<LoopbackClient> make(const QString& contextName, const QString& account) {
    auto client = std::make_shared<LoopbackClient>(contextName, account);
    client->context.addDelegate(delegateOf(client.get(), &LoopbackClient::delegate_));
    return client;
  }
  LoopbackClient(const QString& contextName, const QString& account)
      : context(SessionContext::contextWithIdentifier(contextName)), user_(std::make_shared<User>(account)) {
    context.configure(CommandTable::imServer(), nullptr, {}, [this](SessionContext& own, auto& user, bool) {
      own.setHost("127.0.0.1");
      own.setPort(LoopbackService::kPort + 1);
      auto login = std::make_shared<LoginHandle>();
      login->setCmd(3);
      login->mUsername = user->name();
      login->mPassword = user->password();
      login->divice_id = own.identifier();
      login->mLoginId = ++logins_;
      login->mul_online = 1;
      login->mSourcetype = 2;
      own.sendList().addObject(login, [&own] { own.sendList().resetMutiplyPacktLocation(); });
    });
    delegate_.didLoginWithResult = [](SessionContext&, auto&) { return true; };
    delegate_.didRecvDataHandle = [this](SessionContext&, auto& record, quint16) { received.append(record); };
  }
  ~LoopbackClient() {
    context.cancelAndWait();
    context.configure(CommandTable::imServer(), nullptr, {}, nullptr);
  }

  void logIn() { context.loginWithUserInfo(user_, true); }
  SessionUserPtr user() const { return user_; }
  void setPassword(const QString& password) { user_->setPassword(User::digest(password)); }

  template <class Record>
  QList<std::shared_ptr<Record>> all() const {
    QList<std::shared_ptr<Record>> records;
    for (const auto& record : received) {
      if (auto own = std::dynamic_pointer_cast<Record>(record)) records.append(own);
    }
    return records;
  }
  template <class Record>
  std::shared_ptr<Record> last() const {
    const auto records = all<Record>();
    return records.isEmpty() ? nullptr : records.last();
  }

  // Queues a record of the class, filled by the closure.
  template <class Record, class Fill>
  void send(quint16 cmd, Fill fill) {
    auto record = std::make_shared<Record>();
    fill(*record);
    record->countFields();
    record->setCmd(cmd);
    record->contextIdentifier = kWServerContext;
    context.sendList().addObject(
        record, [this](auto&) { ++successes; }, [this] { ++failures; });
  }

  SessionContext& context;
  QList<std::shared_ptr<Parser>> received;
  int successes = 0;
  int failures = 0;

 private:
  class User final : public SessionUser {
   public:
    explicit User(const QString& account) : name_(account + '@' + Organisation::kDomain) {}
    static QString digest(const QString& password) {
      return QCryptographicHash::hash(password.toUtf8(), QCryptographicHash::Md5).toHex();
    }
    QString name() const override { return name_; }
    QString password() const override { return password_; }
    void setPassword(const QString& password) override { password_ = password; }

   private:
    const QString name_;
    QString password_ = digest(LoopbackService::kPassword);
  };

  const std::shared_ptr<User> user_;
  quint32 logins_ = 0;
  SessionContextDelegate delegate_;
};
