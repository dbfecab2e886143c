#pragma once

#include "support/built_program.h"

// The program yarrowen-service at free ports of this machine, listening when the constructor returns.
class BuiltService : public BuiltProgram {
 public:
  explicit BuiltService(const QStringList& options = {});

  quint16 port() const { return port_; }  // of its route server
  // Where a row of ports is likely to be free: below those that the system hands out.
  static quint16 somePort();

 private:
  quint16 port_ = 0;
};
