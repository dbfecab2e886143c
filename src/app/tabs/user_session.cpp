#include "app/tabs/user_session.h"

#include "api/account_events.h"
#include "api/requests/comm_manager.h"
#include "api/shell_screen.h"
#include "api/singleton_object.h"
#include "app/app_context_delegate_object.h"
#include "app/app_delegate.h"
#include "app/login/logo_controller.h"
#include "app/message_notice.h"
#include "app/tabs/main_controller.h"
#include "directory/own_person.h"
#include "directory/person.h"
#include "platform/base/clock.h"
#include "platform/base/localized.h"
#include "platform/base/log.h"
#include "platform/base/thread_manager.h"
#include "platform/base/user_defaults.h"
#include "platform/objects/save_context.h"
#include "platform/views/controllers/navigation_controller.h"
#include "protocol/codec/commands.h"
#include "protocol/codec/records/login_result.h"
#include "protocol/codec/records/message_ack.h"
#include "protocol/session/check_connect_operation.h"
#include "protocol/session/network/server_info.h"
#include "protocol/session/session_context.h"
#include "protocol/session/session_context_controller.h"
#include "store/account/account_store.h"
#include "store/account/system_setting.h"
#include "store/conversations/group_chat.h"
#include "store/conversations/public_group_chat.h"
#include "store/feed/feed_outbox.h"
#include "store/receiving/read_report.h"
#include "store/receiving/un_recv_message_list.h"
#include "store/receiving/unconfirmed_messages.h"
#include "transfer/transfers.h"
#include "ui_kit/alerts/alert_view_util.h"
#include "ui_kit/status/hp_progress_hud.h"
#include "utilities/device.h"

#include <map>

namespace {

constexpr double kAboveLock = kWindowLevelAlert + 300;
constexpr qint16 kOffline = 0, kOnline = 3;

bool isOnline() {
  const Person* person = Accountx::currentAccount()->person();
  return person && person->isOnline();
}

// It has been changed elsewhere: the login screen offers it no more.
void forgetPassword() {
  const auto account = Accountx::currentAccount();
  account->setKeepPassword(false);
  account->saveToFile();
}

QString lastGetServerDateKey() { return "kLastGetServerDateKey" + application::appVersion(); }

// The route server is asked once a day of its own accord: the organisation may have moved.
bool isNeedReGetServer() {
  const QString key = lastGetServerDateKey();
  const QString today = Clock::shared().now().toString("yyyy-MM-dd");
  UserDefaults& defaults = UserDefaults::standard();
  if (defaults.text(key) == today) return false;
  defaults.set(key, today);
  return true;
}

// The server sends only the newest of each conversation by itself, and doesn't tell whom the others mention.
constexpr int kMostForMentions = 5000;
QList<Predicate> unreadInGroups() {
  ObjectContext& rows = accountStore().main();
  if (!rows.first<UnRecvMessageList>({"read=NO"})) return {};
  // Where alarms or chatter go on all day, few are mentioned, and the quiet groups must not wait for that.
  std::multimap<int, Predicate> groups;
  const auto add = [&](const BaseChat& group) {
    const Predicate missed = UnRecvMessageList::ofConversation(group) && Predicate("read=NO");
    if (const int count = rows.count<UnRecvMessageList>(missed)) groups.emplace(count, missed);
  };
  for (const auto* group : Accountx::currentAccount()->person()->pubilcGroups()) add(*group);
  for (const auto* chat : rows.find<GroupChat>("exit=NO")) add(*chat);
  QList<Predicate> quietFirst;
  for (const auto& [count, missed] : groups) quietFirst.append(missed);
  return quietFirst;
}

}  // namespace

std::shared_ptr<UserSession> UserSession::make(MainController& main,
                                               const std::weak_ptr<LogoController>& logoVC) {
  auto session = std::make_shared<UserSession>();
  session->main_ = &main;
  session->logoVC_ = logoVC;
  session->answerSession();
  session->checkLoginName();
  session->names_ = StoreWatch({StoreWatch::of<Person>({"account", "bindMail", "bindPhone"})},
                               [self = session.get()] { self->checkLoginName(); });
  session->missedInGroups_ =
      std::make_unique<AnnouncedMessages>(unreadInGroups, AnnouncedMessages::DidCome(), kMostForMentions);
  return session;
}

UserSession::~UserSession() = default;

void UserSession::answerSession() {
  sessionDelegate_ = {
      .willChangeConnectState = [this](SessionContext&, int state) { willChangeConnectState(state); },
      .didLoginWithResult =
          [this](SessionContext&, const auto& result) {
            const auto login = std::dynamic_pointer_cast<LoginResult>(result);
            return login && didLogin(*login);
          },
      .didLogoutWithResult = [](SessionContext&, const auto&) { LoginService::doSomethingWhenDidLogout(); },
      .didRecvDataHandle =
          [this](SessionContext&, const auto& record, quint16 cmd) {
            const auto notice = std::dynamic_pointer_cast<MessageAck>(record);
            if (cmd == command::kLogout && notice) forcedLogoutWithResult(notice->mAck);
          },
      .didHandleRecvData = [this](SessionContext&, const auto&, quint16 cmd) { didHandle(cmd); },
      .sendFailWithDataHandle =
          [this](SessionContext&, const auto&, quint16 cmd) {
            directory_.end(false);
            if (cmd == command::kLogout) logoutSuccHandle();
          },
      .autoLoginFailCount = [this](SessionContext& context, int count) { autoLoginFailed(context, count); },
  };
  directory_.didEnd = [this](bool succeeded) {
    main_->tellScreens([succeeded](ShellScreen& screen) { screen.refreshDidEnd(succeeded); });
  };
  loginDelegate_.didGetServer = [this](quint32 status) { didGetServer(status); };
  loginDelegate_.didGetNoServer = [this] {
    UserDefaults::standard().remove(lastGetServerDateKey());  // it is still to be asked today
    didGetServer(0);                                          // the others may be back where they were
  };
  loginSer_ = std::make_unique<LoginService>(delegateOf(this, &UserSession::loginDelegate_));
  // Dismissed by a tap, by a key or by another alert: there is no staying.
  leaveDelegate_.willDismiss = [this](TQAlertView&, int) {
    if (isBackToLogo_) main_->dismissSelfAnimated(true);
  };
  appDelegate_ = AppContextDelegateObject::make(
      [this](SessionContext& context, int count) { autoLoginFailed(context, count); });
  SessionContext::contextWithIdentifier(kWServerContext)
      .addDelegate(delegateOf(this, &UserSession::sessionDelegate_));
}

void UserSession::answerOtherSessions() {
  for (const auto& name : {kMServerContext, kAppServerContext}) {
    if (SessionContext::isExist(name)) {
      SessionContext::contextWithIdentifier(name).addDelegate(appDelegate_->sessionDelegate());
    }
  }
}

void UserSession::end() {
  isBackToLogo_ = true;  // whatever still appears here signs nobody in again
  loginSer_->cancelGetServer();
  for (SessionContext* context : SessionContext::allContext()) {
    context->cancelAndWait();
    context->removeDelegate(delegateOf(this, &UserSession::sessionDelegate_));
    context->removeDelegate(appDelegate_->sessionDelegate());
    // With a goodbye or without: whoever signs in next must not go on in this user's session, nor send what
    // has waited here.
    context->sendList().clear();
    if (context->identifier() != kWServerContext) context->setConnectState(SessionContext::kNotConnected);
  }
}

void UserSession::willChangeConnectState(int state) {
  logInfo(QString("Session state %1").arg(state));
  main_->tellScreens([state](ShellScreen& screen) { screen.showConnectState(state); });
  if (state == SessionContext::kNotConnected && isOnline()) {
    own_person::setPresence(kOffline);
    connectFail();
  }
}

// Answers to logins.

bool UserSession::didLogin(const LoginResult& result) {
  logInfo(QString("Login answered with %1").arg(result.mAck));
  switch (result.mAck) {
    case LoginResult::kWelcome:
    case LoginResult::kWelcomeToRead: {
      if (result.mAck == LoginResult::kWelcome) LoginService::setIsAutoReconnect(true);
      const auto account = Accountx::currentAccount();
      account->didLogin(result.lastLoginTime, int(result.orgType));
      account->saveToFile();
      own_person::setMayWrite(result.mAck != LoginResult::kWelcomeToRead);
      toOnline();
      return true;
    }
    case LoginResult::kWrongPassword:
      forgetPassword();
      showAndLeave("kLogoutTypePasswordChanged");
      break;
    case LoginResult::kTimeLimited:
      showAndLeave("loginTimeLimited");
      break;
    case LoginResult::kIpLimited:
      showAndLeave("loginIPLimited");
      break;
    case LoginResult::kNeedsUpdate:
      showAndLeave("loginNeedUpdate");
      break;
    case LoginResult::kDeleted:
      leaveAccount("kLogoutTypeAccountDeleted");
      break;
    case LoginResult::kForbidden:
      leaveAccount("loginYarrowenFirbid");
      break;
    case LoginResult::kForbiddenOnPhones:
      leaveAccount("loginMobileForbid");
      break;
    case LoginResult::kElsewhere:
      runAfter(0.4, [self = weak(this)] {
        if (const auto session = self.lock()) session->forcedLogoutWithResult(8);
      });
      return false;
    default:  // not today, but perhaps in a moment
      if (!isBackToLogo_) CheckConnectOperation::checkAllContextButApp();
  }
  HPProgressHUD::dismiss();
  return false;
}

// The screens are still there for a while, but nothing logs in again.
void UserSession::beginToLeave() {
  isBackToLogo_ = true;
  CheckConnectOperation::setIsCanAutoConnect(false);
  CheckConnectOperation::cancel();
  loginSer_->cancelGetServer();
}

// Says why, and goes back once that has been read.
void UserSession::showAndLeave(const QString& textKey) {
  if (isBackToLogo_) return;
  beginToLeave();
  leaveOtherServers();
  AlertViewUtil::dismissAllActionsheet();
  TQAlertView::withTitle({}, localized(textKey), delegateOf(this, &UserSession::leaveDelegate_),
                         localized("confirm"))
      ->showWithLevel(kAboveLock);
  message_notice::showLogout(localized(textKey));
}

// Goes back at once; the login screen forgets the account and says why.
void UserSession::leaveAccount(const QString& textKey) {
  if (isBackToLogo_) return;
  isBackToLogo_ = true;
  const QString account = Accountx::currentAccount()->account();
  leaveOtherServers();
  main_->dismissSelfAnimated(true, [logo = logoVC_, text = localized(textKey), account] {
    if (const auto screen = logo.lock()) screen->destroyBySelf(text, account);
    message_notice::showLogout(text);
  });
}

void UserSession::autoLoginFailed(SessionContext& context, int count) {
  const auto account = Accountx::currentAccount();
  // This session outlives the account for which it was made.
  if (context.identifier() == kMServerContext && account->serverMode() != 1) return;
  const bool isIm = context.identifier() == kWServerContext;
  // The others may be missing for days, so they ask less often.
  const bool mayHaveMoved = isIm ? count >= 3 : count % 3 == 0;
  if (isNeedReGetServer() || mayHaveMoved) {
    askForServers();
  } else {
    context.loginWithUserInfo(account, !isIm);
  }
}

// One answer serves all sessions; asking again would only put it off.
void UserSession::askForServers() {
  if (std::exchange(isAskingForServers_, true)) return;
  idAtServer_ = ServerInfo::shareInstance().personId();
  loginSer_->getServer(Accountx::currentAccount());
}

// It may be given up on another device, or changed by the organisation. The session goes on then, but
// pictures and files are refused to it.
void UserSession::checkLoginName() {
  const auto account = Accountx::currentAccount();
  const Person* person = account->person();
  if (!person || isBackToLogo_) return;
  const QStringList names{person->account(), person->bindMail(), person->bindPhone()};
  if (names.contains(account->name(), Qt::CaseInsensitive)) {
    loginName_ = LoginName::kOwn;
  } else if (loginName_ == LoginName::kOwn) {
    loginName_ = LoginName::kLost;
    askForServers();
  }
}

void UserSession::didGetServer(quint32 status) {
  isAskingForServers_ = false;
  if (status != 0 && loginName_ == LoginName::kLost) return logoutForLoginNameChange();
  // The number that was signed in with is a colleague's now, or people have been numbered anew. What is
  // written here would be that colleague's; the next login finds out whose files these are.
  const quint32 id = ServerInfo::shareInstance().personId();
  if (id != idAtServer_ && id != 0 && idAtServer_ != 0) return logoutForLoginNameChange();
  const auto account = Accountx::currentAccount();
  const int mode = account->serverMode();
  account->setupServerModeAndOhter();
  account_events::didGetServers.run(account);
  if (isOnline() && account->serverMode() != mode) refresh();  // the directory is told in another form now
  for (SessionContext* context : SessionContext::allContext()) {
    // One that has come up meanwhile stays as it is.
    if (!context->isReady() || context->connectState() != SessionContext::kNotConnected) continue;
    if (context->identifier() == kMServerContext) context->addDelegate(appDelegate_->sessionDelegate());
    context->loginWithUserInfo(account, context->identifier() != kWServerContext);
  }
}

void UserSession::toOnline() {
  own_person::setPresence(kOnline);
  unconfirmed_messages::presenceDidChange();
  CommManager::requestForRefreshForLogin(true);
  directory_.begin();
  main_->tellScreens([](ShellScreen& screen) { screen.refreshDidBegin(); });
  account_events::didComeOnline.run(Accountx::currentAccount());
  main_->tellScreens([](ShellScreen& screen) {
    if (screen.openConversation()) screen.reloadRows();
  });
}

// The refresh of the contacts.

void UserSession::refresh() {
  if (directory_.isOn()) return;
  directory_.begin();
  const bool hasNetwork = SingletonObject::getWNetWorkStatus() != 0;
  if (hasNetwork && isOnline()) return CommManager::requestForRefreshForLogin(false);
  if (!hasNetwork) HPProgressHUD::showErrorWithStatus(localized("当前网络不可用，请检查您的网络设置！"), 2);
  // Not before the list that was pulled knows that it refreshes.
  runOnMain([self = weak(this)] {
    if (const auto session = self.lock()) session->directory_.end(false);
  });
}

void UserSession::didHandle(quint16 cmd) {
  if (!directory_.didHandle(cmd)) return;
  const auto account = Accountx::currentAccount();
  const Person* person = account->setupPerson();
  if (person && !person->isOnline()) own_person::setPresence(kOnline);
  directory_.end(true);
  accountStore().saveLater([](SaveContext& save) {
    if (auto* setting = save.first<SystemSetting>()) {
      setting->setServerOrganizationTime(Clock::shared().since1970() - kSecondsFrom1970To2001);
    }
  });
  appDelegate_->directoryDidLoad();
  if (isNeedReGetServer()) askForServers();
}

void UserSession::dayDidChange() {
  if (!isOnline()) return;
  // Windows that always stay in front ask for neither at any other time.
  CommManager::messageListSync();
  if (isNeedReGetServer()) askForServers();
}

// Losses.

void UserSession::connectFail() {
  runOnMain([self = weak(this)] {
    const auto session = self.lock();
    if (!session) return;
    unconfirmed_messages::presenceDidChange();
    session->directory_.end(false);
    session->main_->reloadAllVc();
    session->main_->tellScreens([](ShellScreen& screen) {
      if (screen.openConversation()) screen.reloadRows();
    });
  });
}

void UserSession::noNetHandle() {
  directory_.end(false);
  LoginService::doSomethingWhenDidLogout();
  main_->reloadAllVc();
}

void UserSession::logoutSuccHandle() {
  connectFail();
  LoginService::doSomethingWhenDidLogout();
}

// Logouts.

// The server of messages has ended its session itself.
void UserSession::leaveOtherServers() {
  LoginService::commForLogoutWithWServer(false);
  logoutSuccHandle();
}

void UserSession::forcedLogoutWithResult(quint32 code) {
  logInfo(QString("Sent away with %1").arg(code));
  if (code == 1 || code == 2) {  // the session stays
    isBackToLogo_ = false;
    return;
  }
  switch (code) {
    case 0:
      HPProgressHUD::dismiss();
      break;
    case 3:
      return leaveAccount("kLogoutTypeAccountDeleted");
    case 4:
      return leaveAccount("loginYarrowenFirbid");
    case 9:
      return leaveAccount("loginMobileForbid");
    case 5:
    case 6:
    case 7:
    case 8: {
      if (isBackToLogo_) return;
      isBackToLogo_ = true;
      if (code == 5) forgetPassword();
      leaveOtherServers();
      main_->dismissSelfAnimated(true);
      AlertViewUtil::dismissAllActionsheet();
      const QString text = localized(code == 5 ? "kLogoutTypePasswordChanged" : "otherLogin");
      TQAlertView::withTitle({}, text, {}, localized("confirm"))->showWithLevel(kAboveLock);
      return message_notice::showLogout(text);
    }
  }
  logoutSuccHandle();
  LoginService::afterLogoutWork([self = weak(this)] {
    const auto session = self.lock();
    if (session && !session->isBackToLogo_) CheckConnectOperation::checkAllContext();
  });
}

void UserSession::logout() {
  const auto question = TQAlertView::withTitle(localized("prompt"), localized("注销登录后不会再接收消息！"),
                                               {}, localized("cancel"), {localized("logout")});
  question->buttonActionHandler = [self = weak(this), question = std::weak_ptr(question)](int index) {
    const auto session = self.lock();
    const auto asked = question.lock();
    if (session && asked && index != asked->cancelButtonIndex()) session->userLogout();
  };
  question->show();
}

void UserSession::showNoYarrowenWAccess() {
  const auto alert = TQAlertView::withTitle({}, localized("您输入的帐号不存在！"), {}, localized("confirm"));
  alert->buttonActionHandler = [self = weak(this)](int) {
    if (const auto session = self.lock()) session->userLogout();
  };
  alert->show();
}

void UserSession::userLogout() {
  if (isOnline()) {
    const bool isSending =
        transfers::areUploading() || unconfirmed_messages::areOnTheirWay() || FeedOutbox::isSending();
    return isSending ? leaveOnceAllIsSent() : logoutAndBackToLogoWithoutNotice();
  }
  LoginService::doSomethingWhenDidLogout();
  main_->dismissSelfAnimated(true);
}

// At the end of a shift, the list for the next one is sent and the account left at once.
void UserSession::leaveOnceAllIsSent() {
  HPProgressHUD::showWithStatus(localized("请稍候..."));
  ThreadManager::executeInBackgroundWithBlock(
      [] {
        transfers::finishUploads();
        runOnMainAndWait([] {});  // what follows them has been handed over
        for (const auto& server : {kWServerContext, kAppServerContext})
          SessionContextController::finishSending(SessionContext::contextWithIdentifier(server));
      },
      [self = weak(this)] {
        const auto session = self.lock();
        if (session && !session->isBackToLogo_) session->logoutAndBackToLogoWithoutNotice();
      });
}

void UserSession::logoutAndBackToLogoWithoutNotice() { leaveWithGoodbye({}); }

void UserSession::leaveWithGoodbye(const std::function<void()>& didLeave) {
  beginToLeave();
  ReadReport::send();  // of the last answer in an open chat, too
  LoginService::commForLogoutWithWServer(true);
  // The goodbyes get a moment to go out.
  runAfter(0.1, [self = weak(this), didLeave] {
    const auto session = self.lock();
    if (!session || !session->main_->isSignedIn()) return;
    LoginService::doSomethingWhenDidLogout();
    session->main_->dismissSelfAnimated(true, didLeave);
  });
}

void UserSession::logoutForLoginNameChange() {
  leaveWithGoodbye([] { message_notice::showLogout(localized(LogoController::kLoginNameChange)); });
  if (const auto logo = logoVC_.lock()) logo->noticeLoginNameChange();
}
