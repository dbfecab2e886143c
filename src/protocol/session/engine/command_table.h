#pragma once

#include <QtGlobal>
#include <set>

// The commands by which a session's engine lives. Each kind of server has its own numbers; -1 stands for one
// that a server does not know.
struct CommandTable {
  int login = -1;
  int loginResult = -1;
  int logout = -1;         // ends the session when the server sends it
  int logoutRequest = -1;  // the client's own wish to leave
  int acknowledgement = -1;
  int acknowledgementWithId = -1;
  int heartbeat = -1;
  int forcedLogin = -1;
  int highest = -1;  // behind all that have a record: received commands from here on are dropped

  // The server may ask for a new login after it has forgotten the session.
  bool serverAsksForLogin = false;
  // A logout by the server is followed by a new login, unless its code says that the session stays.
  bool reconnectsAfterLogout = false;
  std::set<quint32> logoutsThatStay;

  // What the server would do twice. Once such a request has left, it is never sent in another session.
  bool doesEverythingTwice = false;
  std::set<quint16> doneTwice;

  // Received by the engine alone.
  bool isOfSession(int cmd) const {
    return cmd == loginResult || cmd == logout || cmd == acknowledgementWithId;
  }
  // Whether a session that the server has forgotten hears of it.
  bool tellsStrangers() const { return forcedLogin >= 0 || serverAsksForLogin; }
  bool wouldDoTwice(quint16 cmd) const { return doesEverythingTwice || doneTwice.contains(cmd); }

  static const CommandTable& imServer();
  static const CommandTable& appServer();
  static const CommandTable& mailServer();
};
