#pragma once

#include "api/router.h"
#include "app/app_test.h"
#include "chat/input/input_bar.h"
#include "chat/screen/chat_view_controller.h"
#include "chat/screen/rows/chat_table_view_cell.h"
#include "chat/screen/rows/sharp_angle_view.h"
#include "directory/person.h"
#include "platform/base/reachability.h"
#include "platform/objects/object_context.h"
#include "platform/views/controls/button.h"
#include "store/account/account_store.h"
#include "store/conversations/base_chat.h"
#include "store/conversations/chat_state.h"
#include "support/test_photo_library.h"
#include "support/test_sound.h"
#include "transfer/file_translation.h"
#include "utilities/files.h"

// The user in the chat with a colleague who doesn't answer.
class ChatRoom : public AppTest {
 protected:
  static constexpr int kOutcome = kChatStateSucc | kChatStateFail | kChatStateNO | kChatStateFileTransmited;
  static constexpr int kArrived = kChatStateSucc | kChatStateFileTransmited;

  void SetUp() override {
    thinkingTime_ = std::exchange(service.colleague.thinkingTime, 1e9);
    enter();
  }
  void TearDown() override {
    service.colleague.thinkingTime = thinkingTime_;
    service.attachments.setFaults({});
    service.fileProxy.setFaults({});
    Reachability::fix(NetworkKind::kWifi);
    phone.advance(3);
  }
  void enter() {
    signIn("malong");
    phone.advance(2);
    router::openChatWithPerson(person("pengbo"));
    phone.advance(1);
  }
  quint32 me() const { return idOf("malong"); }
  quint32 other() const { return idOf("pengbo"); }
  Person* person(const QString& name) const {
    return accountStore().main().first<Person>({"personId = %u", idOf(name)});
  }
  static SBNavigationController* stack() {
    return dynamic_cast<SBNavigationController*>(main()->navigationController());
  }
  static ChatViewController& chat() {
    return dynamic_cast<ChatViewController&>(*stack()->topViewController());
  }
  static const QList<BaseChat*>& messages() { return chat().chatView()->chatArray; }
  static BaseChat& last() { return *messages().last(); }
  static FileTranslation& fileOf(const BaseChat& message) { return *message.fileTranslations().at(0); }
  static ChatTableViewCell& cellOf(const BaseChat& message) { return *chat().chatView()->cellOf(&message); }
  // A part of a row that can be seen.
  template <class T>
  static T* partOf(View& view) {
    if (view.isHidden()) return nullptr;
    if (auto* found = dynamic_cast<T*>(&view)) return found;
    for (const auto& subview : view.subviews()) {
      if (T* found = partOf<T>(*subview)) return found;
    }
    return nullptr;
  }
  void tap(const View& view) {
    phone.tapView(view);
    phone.advance(1);
  }
  void tap(const QString& text) {
    phone.tapText(text);
    phone.advance(1);
  }
  void tap(const BaseChat& message) { tap(*cellOf(message).baseView()); }
  void choose(const BaseChat& message, const QString& command) {
    phone.rightClick(ScreenDriver::middleOf(*cellOf(message).baseView()));
    phone.advance(0.5);
    tap(command);
  }
  bool isOn(const FileServer& server, const BaseChat& message) const {
    const auto content = server.files.content(me(), quint32(fileOf(message).fileId()));
    return content && content == files::read(fileOf(message).absolutePath());
  }

  TestSound sound;
  TestPhotoLibrary library;

 private:
  double thinkingTime_ = 0;
};
