#pragma once

// Follows the server's notices that the directory has changed. When departments are merged, hundreds of cards
// change at once, and each has its notice. Those that come while the directory is being told are followed
// together afterwards, so no message waits behind hundreds of directories.
namespace directory_news {

// Once, at launch.
void prepare();

// A notice has come. Any thread.
void follow();
// The directory that was asked for has come. Main thread.
void didCome();

}  // namespace directory_news
