#pragma once

#include "platform/device/film/film_player.h"

// The one player of the asset picker; it goes to whichever page plays. Main thread.
class ZT_PlayerManager {
 public:
  static ZT_PlayerManager& shareInstance();

  // From the start, filling that view. The delegate hears of it until the next play or reset.
  void playWithItem(const QString& path, View& onView, std::weak_ptr<FilmPlayerDelegate> delegate);
  bool isPlayingOn(const View& view) const { return player_.view()->superview() == &view; }
  void play();  // goes on, when there is something to play
  void pause();
  void resetPlayer();
  // Stands still until the picture is there, and plays on from it, however the seek has ended. Of several
  // seeks in a row the last one counts.
  void seekSmoothlyToTime(double seconds);
  const FilmPlayer& player() const { return player_; }

 private:
  FilmPlayer player_;
  int wishes_ = 0;  // counts seeks, pauses and resets: only the last one decides
};
