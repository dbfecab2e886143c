#pragma once

#include "platform/base/operation_queue.h"

class FileTranslation;

// Five offline files go up at a time while five others come: a letter would else wait for one of five films
// that the user is fetching. Any thread.
namespace offline_file_queues {

OperationQueue& uploads();
OperationQueue& downloads();
// Where the file of a message takes its turn.
OperationQueue& of(const FileTranslation& file);
void cancelAll();

}  // namespace offline_file_queues
