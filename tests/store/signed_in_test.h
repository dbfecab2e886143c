#pragma once

#include "api/requests/comm_manager.h"
#include "api/requests/ws_chat_req.h"
#include "api/services/login/login_service.h"
#include "api/singleton_object.h"
#include "directory/person.h"
#include "platform/device/system_sound.h"
#include "platform/objects/save_context.h"
#include "platform/views/controllers/navigation_controller.h"
#include "protocol/codec/records/servers2.h"
#include "protocol/session/check_connect_operation.h"
#include "protocol/session/dispatch/ws_recv_operation_factory.h"
#include "protocol/session/network/server_info.h"
#include "service/loopback_client.h"
#include "service/sessions/loopback_network.h"
#include "store/account/system_setting.h"
#include "store/account_test.h"
#include "store/receiving/session_service.h"
#include "support/print_qt.h"
#include "transfer/transfers.h"

// 林月 with her store and a session that the chat service handles, 陈默 with a session and nothing else, and
// the service between them. Her files really travel: a transfer has ended when the clock has settled.
class SignedInTest : public AccountTest {
 protected:
  struct Phone : Screens {
    std::shared_ptr<NavigationController> navigationController() const override { return navigation; }
    bool isInBackground() const override { return isAway; }
    void postMessageOfBaseChat(BaseChat& chat, double) override { banners.append(chat.content()); }
    void notifyOfBaseChat(BaseChat& chat) override { notices.append(chat.content()); }
    void showError(const QString& text, double) override { errors.append(text); }
    void closeGroupChat(qint64 chatId) override { closed.append(chatId); }

    std::shared_ptr<NavigationController> navigation = std::make_shared<NavigationController>();
    bool isAway = false;
    QStringList banners;
    QStringList notices;
    QStringList errors;
    QList<qint64> closed;
  };

  SignedInTest() {
    SessionContext::setNetWorkStatus(1);
    SingletonObject::setQNetWorkStatus(1);
    ServerInfo::shareInstance().update(service.serversFor(idOf("linyue")));
    Shell::install(phone);
    system_sound::setPlayer([this](const QString& name) { sounds.append(name); });
    service.colleague.script.clear();
    service.colleague.smallTalk.clear();
    chenmo = LoopbackClient::make(kPXWServerContext, "chenmo");
    chenmo->logIn();
    linyue = LoopbackClient::make(kWServerContext, "linyue");
    startProgram();
  }
  ~SignedInTest() override {
    transfers::cancelAllAndWait();
    CheckConnectOperation::setIsCanAutoConnect(false);
    CheckConnectOperation::setCurrentUser({});
    chenmo->context.cancelAndWait();
    linyue->context.cancelAndWait();
    ManualClock::settle();
    system_sound::setPlayer({});
  }

  quint32 idOf(const QString& name) const {
    return service.organisation.personWithAccount(name + '@' + Organisation::kDomain)->id;
  }

  // Opens the account's store; nobody is logged in yet.
  void startProgram() {
    accountStore().close();
    ASSERT_TRUE(signIn(linyue->user()->name()));
    Accountx::currentAccount()->setPersonId(idOf("linyue"));
    Accountx::currentAccount()->setPassword(linyue->user()->password().toUpper());
    save([this](SaveContext& save) {
      if (save.count<Person>() > 0) return;
      for (const char* name : {"linyue", "chenmo"}) {
        const auto* known =
            service.organisation.personWithAccount(QString(name) + '@' + Organisation::kDomain);
        auto* person = save.create<Person>();
        person->setPersonId(known->id);
        person->setName(known->name);
        person->setState(3);
      }
      save.create<SystemSetting>()->setServerIsPushPc(1);
    });
    Accountx::currentAccount()->setupPerson();
  }
  // And asks what was missed.
  void logIn() {
    linyue->context.configure(CommandTable::imServer(), WSRecvOperationFactory::operationWithCmd, services,
                              [](SessionContext&, auto& user, bool) {
                                WSChatReq::shareReq().login(user->name(), user->password(), "127.0.0.1",
                                                            LoopbackService::kPort + 1, 19, 2, "phone", 0,
                                                            true, false, true, 0);
                              });
    linyue->logIn();
    clock.advance(1);
    EXPECT_EQ(linyue->context.connectState(), SessionContext::kConnected);
    CommManager::messageListSync();
    clock.advance(1);
  }
  // Her session is gone, at the server too, and what was on its way with it.
  void goOffline() {
    linyue->context.cancelAndWait();
    service.restart();
    chenmo->logIn();
    clock.advance(1);
  }

  void chenmoWrites(const QString& text) {
    chenmo->send<BaseChatSendVo>(74, [&](BaseChatSendVo& record) {
      record.type = 1;
      record.recverIds = {idOf("linyue")};
      record.context = text;
    });
    clock.advance(1);
  }

  // 林月 writes to 陈默 on another of her devices.
  void writeElsewhere(const QString& words = "好") {
    BaseChatSendVo text;
    text.type = 1;
    text.recverIds = {idOf("chenmo")};
    text.context = words;
    service.im.chat().sendText(idOf("linyue"), text);
  }

  std::shared_ptr<Phone> phone = std::make_shared<Phone>();
  SessionContextServiceProxy::Services services{std::make_shared<SessionService>()};
  QStringList sounds;
  LoopbackService service;
  LoopbackNetwork network{service};
  std::shared_ptr<LoopbackClient> chenmo, linyue;
};
