#pragma once

#include <functional>
#include <QString>

class FileTranslation;

// The pictures and voice notes of messages, as the rows need them. Main thread.
namespace message_files {

// Any number of tables may show a message, so all hear of its download. The object is the FileTranslation*;
// "process" has the percentage.
inline const QString kDidProgress = "MessageFileDidProgress";
inline const QString kServerHasNoFile = "MessageFileIsNotOnServer";

// It lies here, with the size that its message names.
bool isComplete(const FileTranslation& file);
// An offline file lies among the user's own, who may change it: one of his at any time, another once it has
// come.
bool isEdited(const FileTranslation& file);
// What it is called on this phone, without its ending: with the number that tells versions apart.
QString titleOf(const FileTranslation& file);
bool hasThumbnail(const FileTranslation& file);
// The file itself, or at least the thumbnail of a picture; null without any.
QString bestPicture(const FileTranslation& file);

bool isUserOnline();
// Whether the network may be used for what the user hasn't asked for.
bool mayFetchUnasked();
void fetchThumbnail(const FileTranslation& file);
void fetchVoice(const FileTranslation& file);
// For whoever is about to pass a picture on: the thumbnail is a poor substitute. The row shows nothing of it.
void fetchWholePicture(const FileTranslation& file);
// Uses a picture at once, or, when the whole one is just coming, as soon as it is here or its way breaks off.
void useWhenFetched(const FileTranslation& file, std::function<void()> use);
// The same without waiting any longer, at the end of the program.
void endWaiting();
bool isBeingFetched(const FileTranslation& file);
// The same for a row that has nothing to show yet: it hears of the download, whoever has asked for it.
bool followFetching(const FileTranslation& file);
// Takes a mark of waiting off the message, unless its download has begun anew by then.
void clearStaleState(const FileTranslation& file, int bit);

}  // namespace message_files
