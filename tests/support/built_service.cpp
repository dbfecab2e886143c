#include "support/built_service.h"

#include <gtest/gtest.h>

#include <QRandomGenerator>

BuiltService::BuiltService(const QStringList& options) {
  for (int attempt = 0; attempt < 10; ++attempt) {
    port_ = somePort();
    start("service/yarrowen-service", QStringList{"--port", QString::number(port_)} + options);
    if (nextLine()) return;
  }
  ADD_FAILURE() << "The service doesn't start";
}

quint16 BuiltService::somePort() { return quint16(QRandomGenerator::system()->bounded(24'000, 32'000)); }
