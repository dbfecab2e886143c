#pragma once

#include <optional>
#include <QString>

class BaseChat;
class CustomGroup;
class QImage;

// Changes the stored backgrounds of chats. A picture of the user's lives as long as a background names it; no
// other file is ever deleted. Each change answers whether it was stored. Main thread.
namespace chat_backgrounds {

struct Choice {
  bool official = false;
  QString path;
};

// No picture, and the eleven of the program.
QStringList officialPaths();
// The place among those of what the conversation shows, or without one all chats; -1 for any other picture.
int officialIndexFor(const BaseChat* chat);

// Writes a picture into the account's folder "background". Nothing when that fails.
std::optional<Choice> write(const QImage& picture);

bool setForCurrent(const Choice& choice, BaseChat* chat, CustomGroup* group);
// For all chats that have none of their own.
bool setForAllUndefine(const Choice& choice);
// The same, and none has its own any more. Without a choice the common one stays what it is.
bool setForAll(const std::optional<Choice>& choice);

}  // namespace chat_backgrounds
