#include "transfer/avatars/avatar_req.h"

#include "platform/base/main_queue.h"
#include "platform/base/thread_manager.h"
#include "transfer/avatars/avatar_operation.h"

AvatarReq& AvatarReq::shareReq() {
  static AvatarReq req;
  return req;
}

void AvatarReq::downloadAvatar(const QString& domain, qint64 avatarId) {
  runOnMain([domain, avatarId] { AvatarList::getInstance().push(domain, avatarId); });
}

void AvatarReq::searchAvatar(const QStringList& domains, const QList<double>& avatarTimes) {
  ThreadManager::addOperation(AvatarOperation::withAvatarTypeSearch(domains, avatarTimes),
                              AvatarOperation::queue());
}

void AvatarReq::cancelAllAvatarOperation() {
  BaseOperation::cancelAllOperationInQueue<AvatarOperation>(AvatarOperation::queue());
}

void AvatarReq::waitUntilFinishedAllAvatarOperation() {
  for (const auto& operation :
       BaseOperation::allOperationInQueue<AvatarOperation>(AvatarOperation::queue())) {
    // One that a list on the screen has started since the cancelling would be waited for in vain.
    if (operation->name().endsWith("-1") && !operation->isCancelled()) operation->cancel();
    operation->waitUntilFinished();
  }
}

bool AvatarReq::isExistAvatarDownload() const { return AvatarList::getInstance().isEmpty(); }
