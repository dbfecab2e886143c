#pragma once

#include <functional>

class FileTranslation;

// Who wants to hear of a download. Main thread, with the main context's row. A failure shows in the row's
// state.
struct AttachDownloadOperationDelegate {
  // Whenever the percentage changes; 100 when the file stands at its place and the row says so.
  std::function<void(FileTranslation* file, int process)> attachDownload;
  // The attachment server has been asked several times, in vain.
  std::function<void(FileTranslation* file)> attachDownloadServerNoFile;
};
