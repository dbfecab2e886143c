#pragma once

#include "directory/person.h"
#include "platform/objects/save_context.h"
#include "protocol/codec/context_names.h"
#include "protocol/codec/data_handle_factory.h"
#include "protocol/session/session_context.h"
#include "store/account_test.h"
#include "store/conversations/recent_chat.h"
#include "store/records/stored_record.h"
#include "support/print_qt.h"

// Hands records to the store as the server sends them, whole packets, and shows what became of them. The user
// is person 1.
class ReceivedTest : public AccountTest {
 protected:
  static constexpr quint32 kTime = 1709647629;  // the present, as long as nobody moves the clock
  static constexpr double kLogTime = kTime - kSecondsFrom1970To2001;

  ReceivedTest() {
    Accountx::currentAccount()->setPersonId(1);
    save([](SaveContext& save) {
      for (const auto& [id, name] : {std::pair(1, "林月"), {2, "陈默"}, {3, "周一"}}) {
        auto* person = save.create<Person>();
        person->setPersonId(id);
        person->setName(QString::fromUtf8(name));
      }
    });
  }

  // What was asked of the server stays here.
  ~ReceivedTest() override { SessionContext::contextWithIdentifier(kWServerContext).sendList().clear(); }

  // The record after it has been stored, and the conversation or item that it gave.
  template <class Record>
  struct Stored {
    std::shared_ptr<Record> record;
    BaseChat* chat = nullptr;
  };
  template <class Record>
  Stored<Record> receive(Record record, quint16 cmd, bool isRead = false) {
    record.isPushed = true;
    record.countFields();
    record.setCmd(cmd);
    Stored<Record> stored{std::dynamic_pointer_cast<Record>(
        DataHandleFactory::dataHandleWithPacket(record.packets().first(), kWServerContext))};
    if (!stored.record) {
      ADD_FAILURE() << "no packet";
      return stored;
    }
    stored.record->isRead = isRead;
    ObjectId id;
    save([&](SaveContext& save) {
      auto* chat = stored.record->persistentInContext(save);
      if (chat) id = chat->objectID();
    });
    stored.chat = main().object<BaseChat>(id);
    return stored;
  }

  // The messages of one kind, a text each: how long after kTime, and the content.
  template <class Message>
  QStringList messages() {
    QStringList texts;
    for (auto* message : main().find<Message>({}, "logTime:YES")) {
      texts.append(QString::number(message->logTime() - kLogTime, 'f', 4) + ' ' + message->content());
    }
    return texts;
  }
};
