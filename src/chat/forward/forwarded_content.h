#pragma once

#include <QString>

class BaseChat;
class ChatViewController;

// What is being passed on: a stored message, a text, or else a picture file. Main thread.
struct ForwardedContent {
  BaseChat* transmitChat = nullptr;
  QString transmitMessage = {};
  QString filePath = {};     // a full one
  double imageRotation = 0;  // radians

  // A few words for the question before it is sent.
  QString summary() const;
  // As a new message of that chat, which tells the user of whatever stands in the way.
  void sendIn(ChatViewController& chat) const;

 private:
  bool isText() const;
};
