#pragma once

#include "platform/views/tree/image.h"

#include <optional>
#include <QSet>
#include <QString>

class BaseChat;
class CustomGroup;

// The stored backgrounds of chats. A picture of the user's lives as long as a background names it; no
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

// What the chat shows: the background of the contact group it was opened from, which it keeps if it has none,
// else its own, else the common one. A null picture for none; nothing when the file can't be read.
std::optional<Image> pictureFor(BaseChat& chat, const CustomGroup* group);

// Writes a picture into the account's folder "background". Nothing when that fails. Takes a while, so a
// worker.
std::optional<Choice> write(const QImage& picture);

bool setForCurrent(const Choice& choice, BaseChat* chat, CustomGroup* group);
// For all chats that have none of their own.
bool setForAllUndefine(const Choice& choice);
// The same, and none has its own any more. Without a choice the common one stays what it is.
bool setForAll(const std::optional<Choice>& choice);

// For whoever deletes a conversation, and its background with it: the user's pictures that are named now, and
// afterwards the end of those among them that no longer are.
QSet<QString> customPaths();
void discardUnused(const QSet<QString>& paths);

}  // namespace chat_backgrounds
