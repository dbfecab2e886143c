#pragma once

#include <QStringList>

class FileTranslation;
class SaveContext;

// Senders choose the names of their files, and many choose the same. No two files may meet at one place, be
// it only while one of them arrives. Paths are those of the rows: below the documents folder.
namespace file_places {

// Tells attachments apart. Each sender counts his ids by the clock, so two may have the same.
struct Identity {
  explicit Identity(const FileTranslation& file);
  bool isOneWith(const Identity& other) const;

  qint64 fileId, sId;
  qint64 senderId = 0;  // known only for the file of a message
};

// "report(2).pdf"; 0 leaves the name alone.
QString numbered(const QString& name, qint64 number);
// Whether a file of that path and the file of a row would meet, the one whole and the other still arriving.
bool crossesPartial(const FileTranslation& file, const QString& path);

// Gives a file that is still to be fetched a path that no other file has.
void takeForReceived(FileTranslation& file, SaveContext& save);
// Whether a row of the store has that full path, be its file there or still to come. Not inside a save.
bool isReserved(const QString& path);
// Whether a file of the store is on its way to the user under that full path. Not inside a save.
bool isPartial(const QString& path);
// What has come so far of the files of messages, as full paths: asked for before messages are deleted, so
// that it can be removed with them. It would lie among the user's own files as if it were one. Not inside a
// save. Nothing is removed once the user has signed out: no other store names these files.
struct Partials {
  QStringList paths;
  quint32 opening;
};
Partials partialsOfMessages();
void removeAbandoned(const Partials& partials);

// What the user calls the file of that full path: attachments of announcements lie under their ids. Not
// inside a save.
QString shownName(const QString& path);

// A path in the folder for an attachment of that name, or for its thumbnail, that only rows of the same
// attachment have.
QString forAttachment(const FileTranslation& file, const QString& folder, const QString& name,
                      bool isThumb = false);

}  // namespace file_places
