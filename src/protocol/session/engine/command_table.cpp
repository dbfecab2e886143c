#include "protocol/session/engine/command_table.h"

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
      .highest = 271,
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
                                  .highest = 32021,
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
                                  .highest = 23,
                                  .serverAsksForLogin = true,
                                  .reconnectsAfterLogout = true,
                                  .doesEverythingTwice = true};
  return table;
}
