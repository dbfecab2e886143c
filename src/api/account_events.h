#pragma once

#include "api/accountx.h"
#include "api/registrations.h"

#include <functional>

// Moments in the life of a login at which services of all rooms have something to do. Each registers its part
// once, at launch; parts run in the order in which they were registered.
//
//   account_events::didLogout.add([](const Accountx::Ptr&) { AvatarReq::cancelAllAvatarOperation(); });
namespace account_events {

class Event {
 public:
  using Part = std::function<void(const Accountx::Ptr&)>;

  explicit Event(const std::source_location& place = std::source_location::current()) {
    registrations::declare(place, [this] { return !parts_.empty(); });
  }

  void add(Part part) { parts_.push_back(std::move(part)); }
  void run(const Accountx::Ptr& account) const {
    for (const auto& part : parts_) part(account);
  }

 private:
  std::vector<Part> parts_;
};

// The route server has told the account's servers: sessions with others than that of the messages are made
// ready, where the account has them. Main thread.
inline Event didGetServers;
// The account's store is open, its messages have not come yet. Main thread.
inline Event didOpenStore;
// The main screen stands: whatever else an account needs while it is signed in can begin. Main thread.
inline Event didShowMainScreen;
// A login was accepted, the first one or one after a loss: what was under way then has failed. Main thread.
inline Event didComeOnline;
// The app server has accepted a login: the feed asks for what is new. Main thread.
inline Event didLoginToAppServer;
// Announcements can be asked for: the directory, whose people they name, has been loaded, or is known when
// the app server accepts a login. Main thread.
inline Event canSyncAnnouncements;
// The network has gone. Main thread.
inline Event didLoseNetwork;
// The sessions are down. The account is the one that was signed in; its store may still be open. A worker.
inline Event didLogout;
// The login screen is back: nothing of the account may stay in memory. Main thread.
inline Event didReturnToLogin;
// The user has cleaned up the records: the store has been opened anew, and its old objects are gone. Main
// thread.
inline Event didCleanRecords;
// The program comes back to the front while somebody is signed in. Main thread.
inline Event didEnterForeground;
// The program ends; somebody may be signed in. Main thread.
inline Event willTerminate;

}  // namespace account_events
