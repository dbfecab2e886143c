#pragma once

#include "utilities/folder_unit.h"

#include <optional>
#include <QSet>

// Frees the room that the signed-in account takes. No link is followed, so nothing outside its folders is
// counted or touched. All of it is work for a worker.
namespace clean_up {

enum Group { kPictureCache, kVoiceCache, kMyFolder, kGroupCount };

FolderUnit folderUnit(Group group);  // not summed yet
void sumFolderUnit(FolderUnit& unit);
// Empties the folders in their order, up to the first that can't be. What is still to be sent stays.
bool cleanWithFolderUnit(const FolderUnit& unit);
bool deleteAllFilesAtPath(const QString& folder, double createdBefore1970, const QSet<QString>& spared = {});

// Deletes the messages and the cached pictures and voice notes from before that moment, or all of them. A
// file that a message needs goes with the message, however old it is. Transfers are ended, and what arrives
// meanwhile waits. When the store refuses anything, all stays as it was.
bool cleanRecords(std::optional<double> before1970);
// Afterwards, on the main thread: what was made from the old rows goes.
void didCleanRecords();

}  // namespace clean_up
