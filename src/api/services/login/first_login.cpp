#include "api/services/login/first_login.h"

#include "api/account_events.h"
#include "api/services/login/folder_owners.h"
#include "directory/own_person.h"
#include "directory/person.h"
#include "directory/records/people/contact_select_single_result.h"
#include "directory/records/people/contact_select_single_vo.h"
#include "platform/base/localized.h"
#include "platform/objects/save_context.h"
#include "protocol/codec/commands.h"
#include "protocol/codec/records/login_result.h"
#include "protocol/session/session_context.h"
#include "store/account/account_store.h"
#include "store/account/db_manager.h"
#include "utilities/data_util.h"
#include "utilities/files.h"

namespace {

SessionContext& session() { return SessionContext::contextWithIdentifier(kWServerContext); }

QString failed() { return localized("登录失败！"); }

QString unreachable() {
  const bool hasNetwork = SessionContext::networkStatus() != 0;
  return localized(hasNetwork ? "连接服务器失败！" : "当前网络不可用，请检查您的网络设置！");
}

QString damaged() { return localized("本机的聊天记录已损坏。请重新登录，最近的消息将从服务器恢复！"); }

}  // namespace

QString FirstLogin::nameFromInput(const QString& input) {
  // Chinese input methods write "。" and wide letters.
  QString name = input.normalized(QString::NormalizationForm_KC).toLower().replace(u'。', u'.');
  // A copied one may bring along what nobody sees.
  name.removeIf([](QChar letter) { return letter.category() == QChar::Other_Format; });
  name = name.trimmed();
  if (const QString number = DataUtil::mobileNumber(name); !number.isEmpty()) return number;
  const bool isFolder = name != "." && name != ".." && !name.contains('/') && !name.contains(QChar(0));
  return name.isEmpty() || !isFolder ? QString() : name;
}

std::shared_ptr<FirstLogin> FirstLogin::start(const QString& name, const QString& digest,
                                              Completion completion) {
  const std::shared_ptr<FirstLogin> login(new FirstLogin(std::move(completion)));
  auto* self = login.get();
  login->route_.didGetServer = [self](quint32 status) { self->signIn(status); };
  login->route_.didGetNoServer = [self] { self->end(Result::kUnreachable, unreachable()); };
  login->service_ = std::make_unique<LoginService>(delegateOf(self, &FirstLogin::route_));
  login->session_.didLoginWithResult = [self](SessionContext&, const auto& record) {
    const auto result = std::dynamic_pointer_cast<LoginResult>(record);
    return result && self->judge(result->mAck, result->lastLoginTime, result->orgType);
  };
  login->session_.sendFailWithDataHandle = [self](SessionContext&, const auto&, quint16 cmd) {
    if (cmd != command::kLogin && cmd != command::kPersonCard) return;
    self->end(Result::kUnreachable, unreachable());
  };
  login->session_.didRecvDataHandle = [self](SessionContext&, const auto& record, quint16 cmd) {
    if (cmd == command::kLogout) return self->end(Result::kRefused, failed());
    if (const auto card = std::dynamic_pointer_cast<ContactSelectSingleResult>(record))
      self->keepOwnPerson(*card);
  };
  // What the last account leaves behind must not hit this one.
  LoginService::afterLogoutWork([weak = std::weak_ptr(login), name, digest] {
    if (auto login = weak.lock()) login->begin(name, digest);
  });
  return login;
}

void FirstLogin::begin(const QString& name, const QString& digest) {
  account_ = Accountx::savedAccountWithName(name);
  if (!account_) {
    account_ = std::make_shared<Accountx>();
    account_->setAccount(name);
    account_->setName(name);
  }
  account_->setPassword(digest);
  Accountx::setCurrentAccount(account_);
  if (!DbManager::isStoreSuspect(*account_)) return findServer();
  DbManager::putDamagedStoreAside(*account_, [self = shared_from_this()](bool wasDamaged) {
    wasDamaged ? self->end(Result::kRefused, damaged()) : self->findServer();
  });
}

void FirstLogin::findServer() {
  session().addDelegate(delegateOf(this, &FirstLogin::session_));
  if (Accountx::serverHostWithAccount(account_).isEmpty()) {
    return end(Result::kRefused, localized("请先在“登录设置”中填写服务器地址！"));
  }
  if (SessionContext::networkStatus() == 0) return end(Result::kUnreachable, unreachable());
  service_->getServer(account_);
}

void FirstLogin::signIn(quint32 routeStatus) {
  if (!completion_) return;
  if (routeStatus != 0) return end(Result::kRefused, failed());
  account_->setupServerModeAndOhter();
  account_events::didGetServers.run(account_);
  waitForAnswer();
  session().loginWithUserInfo(account_, true);
}

void FirstLogin::waitForAnswer() {
  timeOut_ = Timer::once(kTimeOut, [this] { end(Result::kUnreachable, unreachable()); });
}

bool FirstLogin::judge(quint32 answer, quint32 lastLoginTime, quint32 mode) {
  if (!completion_) return false;  // too late
  switch (answer) {
    case LoginResult::kWelcome:
    case LoginResult::kWelcomeToRead:
      account_->didLogin(lastLoginTime, int(mode));
      return accept(answer);
    case LoginResult::kWrongPassword:
      if (const auto saved = Accountx::savedAccountWithName(account_->name())) {
        saved->setKeepPassword(false);
        saved->saveToFile();
      }
      end(Result::kWrongPassword, localized("loginUsernameOrPasswordError"));
      break;
    case LoginResult::kDeleted:
      end(Result::kAccountGone, localized("kLogoutTypeAccountDeleted"));
      break;
    case LoginResult::kForbidden:
      end(Result::kAccountGone, localized("loginYarrowenFirbid"));
      break;
    case LoginResult::kForbiddenOnPhones:
      end(Result::kAccountGone, localized("loginMobileForbid"));
      break;
    case LoginResult::kTimeLimited:
      end(Result::kRefused, localized("loginTimeLimited"));
      break;
    case LoginResult::kIpLimited:
      end(Result::kRefused, localized("loginIPLimited"));
      break;
    case LoginResult::kNeedsUpdate:
      end(Result::kRefused, localized("loginNeedUpdate"));
      break;
    case LoginResult::kElsewhere:
      end(Result::kRefused, localized("otherLogin"));
      break;
    default:
      end(Result::kRefused, failed());
  }
  return false;
}

bool FirstLogin::accept(quint32 answer) {
  mayOnlyRead_ = answer == LoginResult::kWelcomeToRead;
  // No handler of the session runs before this has answered, so none runs without a store.
  if (isAsLastTime()) {
    if (!LoginService::succLogin(account_)) {
      endWithoutStore();
      return false;
    }
    if (const Person* person = account_->setupPerson()) {
      folder_owners::note(account_->folder(),
                          folder_owners::ownerOf(*person, account_->server(), account_->orgId()));
      welcome();
      return true;
    }
  }
  // Whose files these are is known by the card. What comes before it waits, and is stored with them.
  if (!std::exchange(isAwaitingCard_, true)) session().pauseServiceQueue();
  accountStore().closeSoon();
  waitForAnswer();
  auto request = std::make_shared<ContactSelectSingleVo>();
  request->setCmd(command::kPersonCard);
  session().sendList().addObject(request);
  return true;
}

// Numbers and addresses pass on, and ids are given anew, so only the login name and the ids together tell.
bool FirstLogin::isAsLastTime() const {
  const auto owner = folder_owners::ofFolder(account_->folder());
  return owner.account.toLower() == account_->name() && owner.server == account_->server() &&
         owner.orgId == account_->orgId() && owner.personId == account_->personId();
}

void FirstLogin::keepOwnPerson(const ContactSelectSingleResult& card) {
  if (!isAwaitingCard_ || !completion_) return;
  account_->setPersonId(card.person_id.toLongLong());
  const folder_owners::Owner user{account_->server(), account_->orgId(), account_->personId(),
                                  card.account,       card.name,         card.mobile};
  account_->setFolder(folder_owners::folderOf(user, *account_));
  folder_owners::note(account_->folder(), user);
  if (!LoginService::succLogin(account_)) return endWithoutStore();
  accountStore().save([&](SaveContext& save) { card.persistentInContext(save); });
  if (!account_->setupPerson()) return endWithoutStore();
  welcome();
}

void FirstLogin::welcome() {
  own_person::setMayWrite(!mayOnlyRead_);
  end(Result::kSignedIn);
}

void FirstLogin::end(Result::Outcome outcome, const QString& message) {
  if (!completion_) return;
  // The session goes on when the caller of its delegates has heard the answer; screens come after that.
  runOnMain([self = shared_from_this(), completion = leave(outcome),
             result = Result{outcome, message, account_->account()}] { completion(result); });
}

// The server has said yes, but nothing could be kept here.
void FirstLogin::endWithoutStore() {
  if (!files::hasRoom()) return end(Result::kRefused, localized("登录失败，请检查存储空间！"));
  if (!completion_) return;
  const auto tell = [self = shared_from_this(), completion = leave(Result::kRefused)](bool wasDamaged) {
    const QString message = wasDamaged ? damaged() : localized("登录失败，本机数据无法打开！");
    completion({Result::kRefused, message, self->account_->account()});
  };
  DbManager::putDamagedStoreAside(*account_, tell);
}

FirstLogin::Completion FirstLogin::leave(Result::Outcome outcome) {
  timeOut_.stop();
  service_->cancelGetServer();
  session().removeDelegate(delegateOf(this, &FirstLogin::session_));
  if (outcome != Result::kSignedIn) {
    if (outcome == Result::kUnreachable || isAwaitingCard_) LoginService::doSomethingWhenDidLogout();
    LoginService::cleanupWhenBackToLoginView();
  }
  if (std::exchange(isAwaitingCard_, false)) session().resumeServiceQueue();
  return std::exchange(completion_, nullptr);
}
