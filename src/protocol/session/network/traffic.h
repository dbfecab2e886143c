#pragma once

#include <mutex>
#include <QtGlobal>

// Counts the bytes that travel, apart for the mobile network and everything else: since the login screen was
// last shown ("this") and since the last clean-up ("total"). Any thread.
class Traffic {
 public:
  // Read from "traffic.plist" on first use.
  static Traffic& getInstance();

  void addTraffic(quint64 bytes);
  quint64 thisGSize() const { return read(thisGSize_); }
  quint64 totalGSize() const { return read(totalGSize_); }
  quint64 thisWifiSize() const { return read(thisWifiSize_); }
  quint64 totalWifiSize() const { return read(totalWifiSize_); }

  void saveTrafficToFile();
  // Everything to 0, in the file too.
  void cleanTraffic();
  void resetThisTraffic();

 private:
  Traffic();
  quint64 read(const quint64& size) const {
    std::lock_guard lock(mutex_);
    return size;
  }

  mutable std::mutex mutex_;
  quint64 thisGSize_ = 0;
  quint64 totalGSize_ = 0;
  quint64 thisWifiSize_ = 0;
  quint64 totalWifiSize_ = 0;
};
