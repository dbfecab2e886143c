#include "support/file_server_disk.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <unistd.h>
#include <atomic>
#include <cerrno>
#include <cstdio>

namespace {

std::atomic<bool> isThere{false}, isBeyondQuota{false};

}  // namespace

FileServerDisk::FileServerDisk(bool isFull) {
  isThere = true;
  isBeyondQuota = isFull;
}

FileServerDisk::~FileServerDisk() { isThere = isBeyondQuota = false; }

// These stand before the system's own.

extern "C" int statx(int folder, const char* path, int flags, unsigned mask, struct statx* facts) noexcept {
  const auto result = int(syscall(SYS_statx, folder, path, flags, mask, facts));
  if (result == 0 && isThere) facts->stx_mask &= ~STATX_BTIME;
  return result;
}

extern "C" int renameat2(int from, const char* source, int to, const char* target, unsigned flags) noexcept {
  if (!isThere || flags == 0) return int(syscall(SYS_renameat2, from, source, to, target, flags));
  errno = EINVAL;
  return -1;
}

extern "C" int fdatasync(int file) {
  if (!isBeyondQuota) return int(syscall(SYS_fdatasync, file));
  errno = EDQUOT;
  return -1;
}
