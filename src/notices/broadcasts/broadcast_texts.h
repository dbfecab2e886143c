#pragma once

#include <QList>
#include <QString>

class BroadCast;
class Person;

// The texts that are made of a broadcast.
namespace broadcast_texts {

// As a page, with each occurrence of the searched words marked.
QString page(const QString& content, const QString& searchText);
// What an answer begins with: room to write, and the answered one below it.
QString quote(const BroadCast& answered);
// Names those to whom the user may not write; with a limit only so many of them.
QString refusal(const QList<Person*>& barred, qsizetype mostNames = -1);
// The same above the text that hasn't reached them.
QString isolationNotice(const QList<Person*>& barred, const QString& text);

}  // namespace broadcast_texts
