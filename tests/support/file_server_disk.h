#pragma once

// While it lives, the files of this process lie as on a file server: nobody knows when one was made, no
// rename spares what stands at its target, and what goes beyond the quota is taken at first and refused only
// when it is to be kept.
class FileServerDisk {
 public:
  explicit FileServerDisk(bool isFull = false);
  ~FileServerDisk();
  FileServerDisk(const FileServerDisk&) = delete;
  FileServerDisk& operator=(const FileServerDisk&) = delete;
};
