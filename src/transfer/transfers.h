#pragma once

class Accountx;

// The transfers as a whole, and their part in the life of a login.
namespace transfers {

// Once, at launch.
void prepare();
// Whether something that the user has sent is still going up. Whoever leaves takes it for delivered.
bool areUploading();
// Waits for that, five seconds at most. What follows an upload, such as the message of a file, is queued on
// the main thread by then. Any thread but theirs.
void finishUploads();
// Points the avatar client at the account's server, and has people's pictures fetched from it. Main thread.
void configAvatar(const Accountx& account);
// Ends all transfers of files and pictures; each has its last state when this returns. Any thread but theirs.
void cancelAllAndWait();

}  // namespace transfers
