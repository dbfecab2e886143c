#pragma once

#include <fcntl.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <unistd.h>
#include <atomic>
#include <cerrno>
#include <cstdio>

// While it lives, the files of this process lie as on a file server: nobody knows when one was made, no
// rename spares what stands at its target, and what goes beyond the quota is taken at first and refused only
// when it is to be kept.
class FileServerDisk {
 public:
  explicit FileServerDisk(bool isFull = false) {
    isThere = true;
    isBeyondQuota = isFull;
  }
  ~FileServerDisk() { isThere = isBeyondQuota = false; }
  FileServerDisk(const FileServerDisk&) = delete;
  FileServerDisk& operator=(const FileServerDisk&) = delete;

  static inline std::atomic<bool> isThere{false}, isBeyondQuota{false};
};

// These take the place of the system's in the whole program.
extern "C" [[gnu::used]] inline int statx(int folder, const char* path, int flags, unsigned mask,
                                          struct statx* facts) noexcept {
  const auto result = int(::syscall(SYS_statx, folder, path, flags, mask, facts));
  if (result == 0 && FileServerDisk::isThere) facts->stx_mask &= ~STATX_BTIME;
  return result;
}
extern "C" [[gnu::used]] inline int renameat2(int from, const char* source, int to, const char* target,
                                              unsigned flags) noexcept {
  if (!FileServerDisk::isThere || flags == 0)
    return int(::syscall(SYS_renameat2, from, source, to, target, flags));
  errno = EINVAL;
  return -1;
}
extern "C" [[gnu::used]] inline int fdatasync(int file) {
  if (!FileServerDisk::isBeyondQuota) return int(::syscall(SYS_fdatasync, file));
  errno = EDQUOT;
  return -1;
}
