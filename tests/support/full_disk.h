#pragma once

#include <sys/resource.h>

#include <csignal>

// While it lives, no file of this process takes another byte, or grows beyond that size.
class FullDisk {
 public:
  explicit FullDisk(rlim_t largestFile = 0) {
    std::signal(SIGXFSZ, SIG_IGN);
    getrlimit(RLIMIT_FSIZE, &before_);
    const rlimit limit{largestFile, before_.rlim_max};
    setrlimit(RLIMIT_FSIZE, &limit);
  }
  ~FullDisk() { setrlimit(RLIMIT_FSIZE, &before_); }
  FullDisk(const FullDisk&) = delete;
  FullDisk& operator=(const FullDisk&) = delete;

 private:
  rlimit before_{};
};
