#include "transfer/transfers.h"

#include "api/account_events.h"
#include "api/services/login/login_service.h"
#include "directory/organization_service.h"
#include "directory/person.h"
#include "platform/base/main_queue.h"
#include "platform/base/signal.h"
#include "platform/base/site_settings.h"
#include "platform/base/thread_manager.h"
#include "platform/base/timer.h"
#include "protocol/session/network/comm_data_service.h"
#include "protocol/session/network/server_info.h"
#include "transfer/attachments/chat_attach_recv_list.h"
#include "transfer/attachments/chat_attach_send_list.h"
#include "transfer/avatars/avatar_configuration.h"
#include "transfer/avatars/avatar_req.h"
#include "transfer/avatars/avatar_service.h"
#include "transfer/delegate_service/wc_attach_recv_list.h"
#include "transfer/delegate_service/wc_attach_send_list.h"
#include "transfer/file_translation.h"
#include "transfer/offline_files/offline_file_queues.h"

namespace {

constexpr SiteSetting kAvatarPort{"avatarPort"};

quint16 avatarPort() {
  const quint16 port = kAvatarPort.text().toUShort();
  return port != 0 ? port : AvatarConfiguration::kPort;
}

}  // namespace

void transfers::prepare() {
  using Account = const Accountx::Ptr&;
  // The directory of a first login comes before the main screen, and a later login may have another password.
  for (auto* event :
       {&account_events::didOpenStore, &account_events::didShowMainScreen, &account_events::didComeOnline}) {
    event->add([](Account account) { configAvatar(*account); });
  }
  account_events::didComeOnline.add([](Account) { LoginService::clearFailTranslations(); });
  account_events::didShowMainScreen.add([](Account) {
    static auto* const timer = new Timer;  // goes on whoever is signed in
    auto& queue = ThreadManager::getInstance().otherOperQueue();
    queue.async(FileTranslation::reserveFileIds);
    *timer = Timer::repeating(FileTranslation::kReservedSeconds / 2, FileTranslation::reserveFileIds, queue);
  });
  account_events::didLoseNetwork.add([](Account) { AvatarReq::shareReq().cancelAllAvatarOperation(); });
  account_events::didLogout.add([](Account) { cancelAllAndWait(); });
  account_events::willTerminate.add([](Account) {
    finishUploads();
    MainQueue::shared().runPending();
    cancelAllAndWait();
    FileTranslation::handBackFileIds();
  });
  account_events::didReturnToLogin.add([](Account) {
    AvatarConfiguration::configuration({});
    AvatarReq::shareReq().cancelAllAvatarOperation();
  });
}

bool transfers::areUploading() {
  return ThreadManager::getInstance().chatAttachSendQueue().operationCount() +
             offline_file_queues::uploads().operationCount() >
         0;
}

// The message of a picture or a voice note goes ahead of its upload: its receivers would look at an empty
// frame until the user comes back and sends it again. That of a file, and a post with pictures, leave once
// the main thread has been told that all is up.
void transfers::finishUploads() {
  constexpr double kLongest = 5;
  if (!areUploading()) return;
  const Signal areUp;
  ThreadManager::executeInBackgroundWithBlock([areUp] {
    ThreadManager::getInstance().chatAttachSendQueue().waitUntilFinished();
    offline_file_queues::uploads().waitUntilFinished();
    areUp.set();
  });
  areUp.wait(kLongest);
}

void transfers::configAvatar(const Accountx& account) {
  AvatarConfiguration::configuration({
      .host = ServerInfo::shareInstance().hostAtIndex(ServerInfo::kImServer),
      .port = avatarPort(),
      .account = account.account(),
      .password = account.password(),
      .accountPath = account.accountPath(),
      .commDataDelegate = std::make_shared<CommDataService>(),
      .avatarSyncDelegate = {AvatarService::didSearchAvatar, AvatarService::didSaveAvatar},
  });
  Person::fetchAvatar = [](const QString& domain, qint64 id) {
    AvatarReq::shareReq().downloadAvatar(domain, id);
  };
  OrganizationService::searchAvatar = [](const QStringList& domains, const QList<double>& times) {
    AvatarReq::shareReq().searchAvatar(domains, times);
  };
}

void transfers::cancelAllAndWait() {
  auto& queues = ThreadManager::getInstance();
  AvatarReq::shareReq().cancelAllAvatarOperation();
  offline_file_queues::cancelAll();
  ChatAttachRecvList::getInstance().clearControl();
  ChatAttachSendList::getInstance().clearControl();
  WCAttachRecvList::getInstance().clearControl();
  WCAttachSendList::getInstance().clearControl();
  for (auto* queue : {&offline_file_queues::uploads(), &offline_file_queues::downloads(),
                      &queues.chatAttachRecvQueue(), &queues.chatAttachSendQueue()}) {
    for (const auto& operation : queue->operations()) {
      if (operation->isCancelled()) operation->waitUntilFinished();
    }
  }
  AvatarReq::shareReq().waitUntilFinishedAllAvatarOperation();
}
