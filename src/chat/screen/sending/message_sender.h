#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <QList>
#include <QString>

class BaseChat;
class Person;

// What a new message consists of.
struct OutgoingMessage {
  struct Place {
    float latitude = 0, longitude = 0, scale = 0;
    QString location;
  };

  QString text;
  QString atInfos;  // as in BaseChat
  QString attach;   // the path of its file
  quint32 fileId = 0;
  QString fileType;  // "png", "amr" or "file"
  std::optional<Place> place;
  bool isTyped = false;  // it is what the conversation may hold as its draft
};

// The way of every message into one conversation: it is checked, stored and handed to the servers. What the
// checks find the user is told, in an alert or in a notice among the messages. Work that prepares a message
// holds this, so nothing is lost when the screen goes meanwhile. Main thread.
class MessageSender : public std::enable_shared_from_this<MessageSender> {
 public:
  static constexpr qint64 kLargestPicture = 5 << 20;

  MessageSender(BaseChat& conversation, bool isFromYWDataLine)
      : chat_(conversation), isFromYWDataLine_(isFromYWDataLine) {}

  // Nobody else is left in the chat, and the user wants to add somebody.
  std::function<void()> wantsMembers;

  // Whether the message itself was stored to be sent. `failed` is one whose place it takes.
  bool validateFirbid(const OutgoingMessage& message, const BaseChat* failed = nullptr);

  bool sendPicWithPath(const QString& path, quint32 picId);  // whether it was stored to be sent
  // A recording, which a worker encodes first, or an AMR file.
  void sendAudio(const QString& path, int duration, quint32 audioId);
  void sendFileWithPath(const QString& path);
  void sendLocationData(const OutgoingMessage::Place& place);
  // Forwards a stored message of any kind and any conversation.
  void sendCopyOf(const BaseChat& message);
  // A failed message becomes a new one, with its file or place, at the end of the conversation. False when it
  // stays as it is.
  bool resend(const BaseChat& failed);

 private:
  QList<Person*> creatFirbidArray(int bar) const;
  bool isSelfFirbid(int bar) const;
  bool mayReachMembers(const OutgoingMessage& message);
  void askForMembers();
  bool sendBase(const OutgoingMessage& message, const BaseChat* failed);
  void storeNotice(const QString& text, const OutgoingMessage& instead, const QString& atInfos = {});
  BaseChat* store(const OutgoingMessage& message, bool isNotice, const BaseChat* failed);
  void handOver(BaseChat& message, double sendDate) const;

  BaseChat& chat_;  // of the main context
  const bool isFromYWDataLine_;
};
