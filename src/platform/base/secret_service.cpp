#include "platform/base/secret_service.h"

#include "platform/base/folders.h"

#include <qt6keychain/keychain.h>
#include <QLibrary>

namespace {

const QString kService = "YarrowenW";

template <class Job>
Job* makeJob() {
  auto* job = new Job(kService);
  job->setKey(folders::home());
  job->setInsecureFallback(false);
  return job;
}

}  // namespace

void SecretService::loadLibrary() { QLibrary("secret-1", 0).load(); }

void SecretService::read(std::function<void(Result, const QByteArray&)> answer) {
  auto* job = makeJob<QKeychain::ReadPasswordJob>();
  QObject::connect(job, &QKeychain::Job::finished, job, [job, answer = std::move(answer)] {
    switch (job->error()) {
      case QKeychain::NoError:
        return answer(Result::kFound, job->binaryData());
      case QKeychain::EntryNotFound:
        return answer(Result::kEmpty, {});
      default:
        return answer(Result::kFailed, {});
    }
  });
  job->start();
}

void SecretService::write(const QByteArray& data, std::function<void(bool)> answer) {
  auto* job = makeJob<QKeychain::WritePasswordJob>();
  job->setBinaryData(data);
  QObject::connect(job, &QKeychain::Job::finished, job,
                   [job, answer = std::move(answer)] { answer(job->error() == QKeychain::NoError); });
  job->start();
}
