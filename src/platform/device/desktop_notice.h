#pragma once

#include <functional>
#include <QString>

// Notices of the desktop, which the user sees while the program is out of sight. Main thread.
namespace desktop_notice {

struct Notice {
  QString key;  // a newer notice of the same key takes this one's place
  QString title;
  QString text;
  std::function<void()> opened;  // the user has clicked it
  bool stays = false;            // until the user or the program takes it away
};

// Without a desktop that shows notices nothing happens.
void show(const Notice& notice);
// Take back what the desktop still shows or lists.
void withdraw(const QString& key);
void withdrawAll();

// For tests: gets all notices from now on; none gives them back to the desktop.
void setPresenter(std::function<void(const Notice& notice)> presenter,
                  std::function<void(const QString& key)> withdraws = {});

}  // namespace desktop_notice
