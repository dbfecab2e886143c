#include "api/services/login/first_login.h"

#include "api/account_events.h"
#include "api/services/login/folder_owners.h"
#include "api/shell.h"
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
#include "utilities/files.h"

#include <QDir>

namespace {

SessionContext& session() { return SessionContext::contextWithIdentifier(kWServerContext); }

QString failed() { return localized("登录失败！"); }

// The server has said yes, but nothing could be kept here.
QString withoutStore() {
  return localized(files::hasRoom() ? "登录失败，本机数据无法打开！" : "登录失败，请检查存储空间！");
}

// In the store that is open, which is his. A directory that came since may have given his id to somebody
// else.
const Person* personOf(const folder_owners::Owner& owner) {
  auto& store = accountStore().main();
  return owner.account.isEmpty() ? store.first<Person>({"personId = %lld", owner.personId})
                                 : store.first<Person>({"account = %@", owner.account});
}

}  // namespace

QString FirstLogin::nameFromInput(const QString& input) {
  QString name = input.toLower();
  // A copied one may bring along what nobody sees.
  name.removeIf([](QChar letter) { return letter.category() == QChar::Other_Format; });
  name = name.trimmed();
  const bool isFolder = name != "." && name != ".." && !name.contains('/') && !name.contains(QChar(0));
  return name.isEmpty() || !isFolder ? QString() : name;
}

std::shared_ptr<FirstLogin> FirstLogin::start(const QString& name, const QString& digest,
                                              Completion completion) {
  const std::shared_ptr<FirstLogin> login(new FirstLogin(std::move(completion)));
  auto* self = login.get();
  login->route_.didGetServer = [self](quint32 status) { self->signIn(status); };
  login->route_.didGetNoServer = [self] { self->end(Result::kUnreachable); };
  login->service_ = std::make_unique<LoginService>(delegateOf(self, &FirstLogin::route_));
  login->session_.didLoginWithResult = [self](SessionContext&, const auto& record) {
    const auto result = std::dynamic_pointer_cast<LoginResult>(record);
    return result && self->judge(result->mAck, result->lastLoginTime, result->orgType);
  };
  login->session_.sendFailWithDataHandle = [self](SessionContext&, const auto&, quint16 cmd) {
    if (cmd != command::kLogin && cmd != command::kPersonCard) return;
    Shell::shared()->showNetWorkToast();
    self->end(Result::kUnreachable);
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
  session().addDelegate(delegateOf(this, &FirstLogin::session_));
  if (Accountx::serverHostWithAccount(account_).isEmpty()) {
    return end(Result::kRefused, localized("请先在“登录设置”中填写服务器地址！"));
  }
  if (SessionContext::networkStatus() == 0) {
    Shell::shared()->showNetWorkToast();
    return end(Result::kUnreachable);
  }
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
  timeOut_ = Timer::once(kTimeOut, [this] {
    Shell::shared()->showNetWorkToast();
    end(Result::kUnreachable);
  });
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

// No handler of the session runs before this has answered, so none runs without a store.
bool FirstLogin::accept(quint32 answer) {
  findFolder();
  if (!LoginService::succLogin(account_)) {
    end(Result::kRefused, withoutStore());
    return false;
  }
  isAccepted_ = true;
  mayOnlyRead_ = answer == LoginResult::kWelcomeToRead;
  // Who stands in the store under a new id is somebody else, until his card is there.
  if (isDoubtful_ || !account_->setupPerson()) {
    waitForAnswer();
    auto request = std::make_shared<ContactSelectSingleVo>();
    request->setCmd(command::kPersonCard);
    session().sendList().addObject(request);
    return true;
  }
  welcome();
  return true;
}

// An organisation renames people, and numbers and addresses that they have bound are names, too. Who signs in
// with a name for the first time finds all that he has under his other one, and nobody finds what belongs to
// its former owner. Ids alone don't tell who somebody is: another organisation's servers give out the same.
// Who isn't known by the ids of his server is known when his card is there.
void FirstLogin::findFolder() {
  if (account_->personId() <= 0) return;
  for (const auto& other : Accountx::getAllAccounts()) {  // have signed in before that was noted
    if (folder_owners::ofFolder(other->folder()).personId <= 0) folder_owners::put(*other);
  }
  if (isFolderOfAnother()) {
    account_->setFolder(account_->account() + '-' + QString::number(account_->personId()));
  } else if (Accountx::savedAccountWithName(account_->name()) || QDir(account_->accountPath()).exists()) {
    return;
  }
  QString known = folder_owners::folderOf(*account_);
  const bool isItsServer = !known.isNull();
  if (!isItsServer) known = folder_owners::folderElsewhere(*account_);
  if (known.isNull()) return;
  const QString own = account_->folder();
  account_->setFolder(known);
  isDoubtful_ = !isNamedLikeColleague() && isItsServer;
  if (isDoubtful_) return;
  account_->setFolder(own);
  // That colleague may have left, and his name is the user's now; or the server has moved, and the user was
  // renamed as well.
  const auto* owner = personOf(folder_owners::ofFolder(known));
  formerFolder_ = known;
  formerOwner_ = owner ? owner->name() : QString();
}

// A server that was set up anew gives its ids to others, whom the store still knows by their former ones.
bool FirstLogin::isNamedLikeColleague() const {
  if (!DbManager::setupDbWithAccount(account_)) return false;
  const QString name = account_->name();
  auto namesakes = accountStore().main().find<Person>({"account BEGINSWITH[c] %@", name});
  namesakes.removeIf([&](const Person* person) {  // some sign in without their domain
    const QString rest = person->account().mid(name.size());
    return !rest.isEmpty() && !rest.startsWith('@');
  });
  const auto isUser = [&](const Person* person) { return person->personId() == account_->personId(); };
  return !namesakes.isEmpty() && std::ranges::none_of(namesakes, isUser);
}

bool FirstLogin::isFolderOfAnother() {
  const QString folder = account_->folder();
  const auto owner = folder_owners::ofFolder(folder);
  const bool isItsServer = owner.server == account_->server() && owner.orgId == account_->orgId();
  if (owner.personId <= 0 || (isItsServer && owner.personId == account_->personId())) return false;
  // People get a new id, too: with a new employer or server, or when their account is made anew. The
  // organisation's own names stay with them; who comes with one that people bind is known when his card is
  // there.
  isDoubtful_ = account_->serverMode() != 2 || account_->name() == owner.account.toLower();
  if (isDoubtful_) return false;
  if (!DbManager::setupDbWithAccount(account_)) return true;
  const auto* person = personOf(owner);
  if (!person) return true;
  const QStringList names{person->account(), person->bindNickName()};
  isDoubtful_ = names.contains(account_->name(), Qt::CaseInsensitive);
  if (isDoubtful_) return false;
  formerFolder_ = folder;
  formerOwner_ = person->name();
  return true;
}

// His login name or his id was that of somebody else, whose files these are: the store that is open knows
// both.
bool FirstLogin::isColleague(const ContactSelectSingleResult& card) const {
  const auto owner = folder_owners::ofFolder(account_->folder());
  const auto namesakes = accountStore().main().find<Person>({"name = %@", card.name});
  const auto isOwner = [&](const Person* person) {
    return person->personId() == owner.personId || person->account() == owner.account;
  };
  return owner.personId > 0 && !namesakes.isEmpty() && std::ranges::none_of(namesakes, isOwner);
}

// The store that is open knows nobody of that card yet.
QString FirstLogin::folderOf(const ContactSelectSingleResult& card) const {
  const QString present = account_->folder();
  if (!formerOwner_.isEmpty() && formerOwner_ == card.name) return formerFolder_;  // under another id
  if (isColleague(card)) {
    const QString known = folder_owners::folderOf(*account_);
    account_->setFolder(known);
    const bool isHis = !known.isNull() && DbManager::setupDbWithAccount(account_) && !isColleague(card);
    account_->setFolder(present);
    return isHis ? known : account_->account() + '-' + card.person_id;
  }
  // Only names that people bind themselves pass on: with others, a folder in use is the right one.
  const bool isInUse = account_->serverMode() != 2 && accountStore().main().first<Person>();
  if (isInUse || folder_owners::ofFolder(present).account == card.account) return present;
  const QString known = folder_owners::folderOfPerson(card.account);
  return known.isNull() ? present : known;
}

void FirstLogin::welcome() {
  folder_owners::put(*account_);
  own_person::setMayWrite(!mayOnlyRead_);
  end(Result::kSignedIn);
}

void FirstLogin::keepOwnPerson(const ContactSelectSingleResult& card) {
  if (!isAccepted_ || !completion_) return;
  if (const QString known = folderOf(card); known != account_->folder()) {
    account_->setFolder(known);
    if (!LoginService::succLogin(account_)) return end(Result::kRefused, withoutStore());
  }
  accountStore().save([&](SaveContext& save) {
    if (const auto* person = card.persistentInContext(save)) account_->setPersonId(person->personId());
  });
  if (!account_->setupPerson()) return end(Result::kRefused, withoutStore());
  account_->saveToFile();
  welcome();
}

void FirstLogin::end(Result::Outcome outcome, const QString& message) {
  if (!completion_) return;
  const auto self = shared_from_this();
  timeOut_.stop();
  service_->cancelGetServer();
  session().removeDelegate(delegateOf(this, &FirstLogin::session_));
  if (outcome != Result::kSignedIn) {
    if (outcome == Result::kUnreachable || isAccepted_) LoginService::doSomethingWhenDidLogout();
    LoginService::cleanupWhenBackToLoginView();
  }
  // The session goes on when the caller of its delegates has heard the answer; screens come after that.
  runOnMain([self, completion = std::exchange(completion_, nullptr),
             result = Result{outcome, message, account_->account()}] { completion(result); });
}
