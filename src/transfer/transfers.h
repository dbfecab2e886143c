#pragma once

class Accountx;

// The transfers as a whole, and their part in the life of a login.
namespace transfers {

// Once, at launch.
void prepare();
// Points the avatar client at the account's server, and has people's pictures fetched from it. Main thread.
void configAvatar(const Accountx& account);
// Ends all transfers of files and pictures; each has its last state when this returns. Any thread but theirs.
void cancelAllAndWait();

}  // namespace transfers
