#pragma once

#include "platform/base/manual_clock.h"
#include "protocol/codec/context_names.h"
#include "protocol/codec/data_handle_factory.h"
#include "protocol/codec/messagex.h"
#include "support/wire.h"

#include <gtest/gtest.h>

// An answer of the message server, from its bytes to the service that handles it.
template <class Service>
void receive(quint16 cmd, const QByteArray& body) {
  const QByteArray header =
      wire::bytes(wire::S{quint16(Messagex::kSize + body.size())}, wire::S{cmd}, 0u, 0u);
  const auto record = DataHandleFactory::dataHandleWithPacket(header + body, kWServerContext);
  ASSERT_TRUE(record);
  const Service answering;
  ASSERT_TRUE(answering.handlerFor(cmd));
  (*answering.handlerFor(cmd))(record);
  ManualClock::settle();
}
