#include "protocol/session/engine/command_table.h"

#include "protocol/codec/context_names.h"
#include "protocol/codec/data_handle_factory.h"

namespace {

int behindRecordsOf(const QString& context) {
  int end = 0;
  for (const auto& [cmd, receiver] : DataHandleFactory::entries()) {
    if (receiver == context) end = std::max(end, cmd + 1);
  }
  return end;
}

}  // namespace

const CommandTable& CommandTable::imServer() {
  static const CommandTable table{
      .login = 3,
      .loginResult = 4,
      .logout = 5,
      .logoutRequest = 5,
      .acknowledgement = 0,
      .acknowledgementWithId = 208,
      .heartbeat = 7,
      .forcedLogin = 110,
      .highest = behindRecordsOf(kWServerContext),
      .logoutsThatStay = {1, 2},
      // New groups and groupings, wishes to join or to be friends, and their answers.
      .doneTwice = {98, 133, 178, 188, 190, 233, 235}};
  return table;
}

const CommandTable& CommandTable::appServer() {
  static const CommandTable table{.login = 30002,
                                  .loginResult = 30003,
                                  .logout = 30004,
                                  .logoutRequest = 30004,
                                  .acknowledgement = 30001,
                                  .heartbeat = 30006,
                                  .highest = behindRecordsOf(kAppServerContext),
                                  .reconnectsAfterLogout = true,
                                  .doesEverythingTwice = true};
  return table;
}

const CommandTable& CommandTable::mailServer() {
  static const CommandTable table{.login = 10,
                                  .loginResult = 11,
                                  .logout = 22,
                                  .logoutRequest = 21,
                                  .acknowledgement = 0,
                                  .heartbeat = 12,
                                  .highest = behindRecordsOf(kMServerContext),
                                  .serverAsksForLogin = true,
                                  .reconnectsAfterLogout = true,
                                  .doesEverythingTwice = true};
  return table;
}
