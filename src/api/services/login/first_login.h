#pragma once

#include "api/services/login/login_service.h"
#include "platform/base/timer.h"
#include "protocol/session/session_context_delegate.h"

class ContactSelectSingleResult;

// One login from the login screen: finds the account's servers, signs in at the message server, opens the
// store and gets the user's own person. It ends once, and either all of that is there or nobody is signed in.
// Main thread.
class FirstLogin : public std::enable_shared_from_this<FirstLogin> {
 public:
  struct Result {
    enum Outcome {
      kSignedIn,
      kWrongPassword,
      kAccountGone,  // it may not be used here any more, and goes from this phone
      kRefused,
      kUnreachable,
    };
    Outcome outcome;
    QString message;  // to be shown, except for kSignedIn
    QString account;  // Accountx::account()
  };
  using Completion = std::function<void(const Result&)>;

  // `digest` as Accountx::password().
  static std::shared_ptr<FirstLogin> start(const QString& name, const QString& digest, Completion completion);

  // What the user has typed, as accounts are named. Null when it could be none: it becomes a folder, too.
  static QString nameFromInput(const QString& input);

  // Seconds from the login packet to its answer, and from that to the user's own card.
  static constexpr double kTimeOut = 30;

 private:
  explicit FirstLogin(Completion completion) : completion_(std::move(completion)) {}

  void begin(const QString& name, const QString& digest);
  void findServer();
  void signIn(quint32 routeStatus);
  bool judge(quint32 answer, quint32 lastLoginTime, quint32 mode);
  bool accept(quint32 answer);
  bool isAsLastTime() const;
  void keepOwnPerson(const ContactSelectSingleResult& card);
  void welcome();  // the own person is there
  void waitForAnswer();
  void end(Result::Outcome outcome, const QString& message = {});
  void endWithoutStore();
  Completion leave(Result::Outcome outcome);  // what is still to be called

  Completion completion_;  // null when it has ended
  Accountx::Ptr account_;
  bool isAwaitingCard_ = false;  // meanwhile nothing that arrives is handled
  bool mayOnlyRead_ = false;
  Timer timeOut_;
  LoginServiceDelegate route_;
  SessionContextDelegate session_;
  std::unique_ptr<LoginService> service_;
};
