#include "platform/base/secret_service.h"

#include "platform/base/clock.h"
#include "platform/base/folders.h"

#include <qt6keychain/keychain.h>
#include <QDBusConnection>
#include <QDBusError>
#include <QDBusMessage>
#include <QDBusMetaType>
#include <QDBusObjectPath>
#include <QDBusPendingCallWatcher>
#include <QDBusPendingReply>
#include <QLibrary>

namespace {

const QString kService = "YarrowenW";
const QString kLibrary = "secret-1";

template <class Job>
Job* makeJob() {
  auto* job = new Job(kService);
  job->setKey(folders::home());
  job->setInsecureFallback(false);
  return job;
}

// KDE's wallet answers when its user has opened it, and the bus waits 25 s for that. It asks him once,
// however often it is asked meanwhile. One that has crashed is said not to have answered, too, but at once.
bool isUserStillAsked(const QKeychain::Job& job, double start) {
  constexpr double kShortestWait = 1;
  return job.error() == QKeychain::OtherError &&
         job.errorString().contains(QDBusError::errorString(QDBusError::NoReply)) &&
         Clock::shared().uptime() - start > kShortestWait;
}

// The library keeps to its session with the service, which one that was started anew since doesn't know.
void beginNewSession() {
  if (const auto disconnect = QLibrary::resolve(kLibrary, 0, "secret_service_disconnect")) disconnect();
}

// An item is said not to be found, too, when the user has refused to unlock its keyring. This asks without
// another dialog.
void askWhetherLocked(std::function<void(bool)> answer) {
  using Paths = QList<QDBusObjectPath>;
  using Attributes = QMap<QString, QString>;
  qDBusRegisterMetaType<Attributes>();
  auto question = QDBusMessage::createMethodCall("org.freedesktop.secrets", "/org/freedesktop/secrets",
                                                 "org.freedesktop.Secret.Service", "SearchItems");
  question << QVariant::fromValue(Attributes{{"server", kService}, {"user", folders::home()}});
  auto* call = new QDBusPendingCallWatcher(QDBusConnection::sessionBus().asyncCall(question));
  QObject::connect(call, &QDBusPendingCallWatcher::finished, call, [call, answer = std::move(answer)] {
    const QDBusPendingReply<Paths, Paths> unlockedAndLocked = *call;
    call->deleteLater();
    answer(!unlockedAndLocked.isError() && !unlockedAndLocked.argumentAt<1>().isEmpty());
  });
}

}  // namespace

void SecretService::loadLibrary() { QLibrary(kLibrary, 0).load(); }

void SecretService::read(std::function<void(Result, const QByteArray&)> answer) {
  auto* job = makeJob<QKeychain::ReadPasswordJob>();
  const double start = Clock::shared().uptime();
  QObject::connect(job, &QKeychain::Job::finished, job, [=, this, answer = std::move(answer)] {
    if (isUserStillAsked(*job, start)) return read(answer);
    switch (job->error()) {
      case QKeychain::NoError:
        return answer(Result::kFound, job->binaryData());
      case QKeychain::EntryNotFound:
        return askWhetherLocked(
            [answer](bool isLocked) { answer(isLocked ? Result::kFailed : Result::kEmpty, {}); });
      default:
        return answer(Result::kFailed, {});
    }
  });
  job->start();
}

void SecretService::write(const QByteArray& data, std::function<void(bool)> answer) {
  beginNewSession();
  auto* job = makeJob<QKeychain::WritePasswordJob>();
  job->setBinaryData(data);
  const double start = Clock::shared().uptime();
  QObject::connect(job, &QKeychain::Job::finished, job, [=, this, answer = std::move(answer)] {
    isUserStillAsked(*job, start) ? write(data, answer) : answer(job->error() == QKeychain::NoError);
  });
  job->start();
}
