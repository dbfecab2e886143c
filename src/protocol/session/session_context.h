#pragma once

#include "platform/base/main_queue.h"
#include "protocol/codec/context_names.h"
#include "protocol/session/dispatch/service_queue.h"
#include "protocol/session/dispatch/session_context_service_proxy.h"
#include "protocol/session/engine/recv_list.h"
#include "protocol/session/engine/send_list.h"
#include "protocol/session/engine/session_state.h"
#include "protocol/session/network/socket_manager.h"
#include "protocol/session/session_context_delegate.h"
#include "protocol/session/session_user.h"

#include <atomic>

struct CommandTable;
class SessionRunner;

// The session with one server: found by its identifier, made on first use, there until the program ends.
// Any thread may call it. Delegates are called from the main queue, the handlers of received packets on the
// session's service queue.
//
//   SessionContext& context = SessionContext::contextWithIdentifier(kWServerContext);
//   context.sendList().addObject(record, succ, fail);
class SessionContext {
 public:
  using Record = std::shared_ptr<Parser>;
  using State = session_state::State;
  using enum session_state::State;

  // Points the context at its server and queues the login packet. Called on the main thread for each login.
  using LoginBlock =
      std::function<void(SessionContext& context, const SessionUserPtr& user, bool clearSendList)>;
  // What a received command asks for: an operation for the service queue, or none.
  using OperationFactory = Queue::Block (*)(quint16 cmd, SessionContext& context, const Record& dataHandle,
                                            ServiceQueue& queue);

  static SessionContext& contextWithIdentifier(const QString& identifier);
  // Whether the context exists and is ready to log in.
  static bool isExist(const QString& identifier);
  static std::vector<SessionContext*> allContext();
  // 0 no network, 1 Wi-Fi, 2 mobile network. Without network every request fails at once.
  static void setNetWorkStatus(int status);
  static int networkStatus();

  ~SessionContext();

  // Makes the context ready to log in. Once, before the first login; see SessionContextController.
  void configure(const CommandTable& commands, OperationFactory factory,
                 SessionContextServiceProxy::Services services, LoginBlock login);
  bool isReady() const;

  const QString& identifier() const { return identifier_; }
  void setHost(const QString& host);
  void setPort(quint16 port);
  QString host() const;
  quint16 port() const;
  quint32 sessionId() const { return sessionId_; }
  // Decimal text; empty when the session's numbers travel unmasked.
  QString securityCode() const;
  int connectState() const { return connectState_; }
  // Services move a running session between receiving and connected; one that has ended stays so.
  void setConnectState(int state);

  SendList& sendList() { return sendList_; }
  RecvList& recvList() { return recvList_; }
  SocketManager& socketManager() { return socketManager_; }
  // Null before the context is configured.
  std::shared_ptr<const SessionContextServiceProxy> serviceProxy() const;

  // Held weakly; adding one twice does nothing.
  void addDelegate(const std::weak_ptr<SessionContextDelegate>& delegate);
  void removeDelegate(const std::weak_ptr<SessionContextDelegate>& delegate);

  void loginWithUserInfo(const SessionUserPtr& user, bool clearSendList);
  // Lets the delegates judge the answer to a login.
  void notifyDidLoginWithResult(const Record& result);
  void notifyDidRecvDataHandle(const Record& record, quint16 cmd);

  // No handler runs between the two. Pausing waits for the running one, so never pause inside a store save.
  void pauseServiceQueue() { serviceQueue_.pause(); }
  void resumeServiceQueue() { serviceQueue_.resume(); }
  // Lets a session send again after cancelAndWait(); every login does, too.
  void startOperations();
  // Ends the sending at once.
  void cancelAndWait();
  void resetSeqAndSession();

 private:
  friend class CheckConnectOperation;
  friend class RecvOperation;
  friend class SessionRunner;

  explicit SessionContext(const QString& identifier);
  OperationFactory factory() const;
  LoginBlock loginBlock() const;

  using Delegates = std::vector<std::shared_ptr<SessionContextDelegate>>;
  Delegates delegates();
  // Calls those delegates that answer, on the main queue.
  template <class... Parameters>
  void tell(std::function<void(SessionContext&, Parameters...)> SessionContextDelegate::*call,
            std::type_identity_t<std::decay_t<Parameters>>... arguments) {
    runOnMain([this, call, arguments...] {
      for (auto& delegate : delegates()) {
        if (delegate.get()->*call) (delegate.get()->*call)(*this, arguments...);
      }
    });
  }

  const QString identifier_;
  std::atomic<int> connectState_{kNotConnected};
  std::atomic<quint32> sessionId_{0};

  mutable std::mutex mutex_;  // guards the next group
  QString host_;
  quint16 port_ = 0;
  QString securityCode_;
  std::vector<std::weak_ptr<SessionContextDelegate>> delegates_;
  std::shared_ptr<const SessionContextServiceProxy> serviceProxy_;
  OperationFactory factory_ = nullptr;
  LoginBlock loginBlock_;

  ServiceQueue serviceQueue_;
  const std::unique_ptr<SessionRunner> runner_;
  RecvList recvList_;
  SendList sendList_;
  SocketManager socketManager_;
};
