#pragma once

#include "platform/device/film/movie_player_view_controller.h"

// The player for the films of chats and folders. While it is shown, a drag doesn't lead back.
class DirectionMPMoviePlayerViewController : public MoviePlayerViewController {
 public:
  using MoviePlayerViewController::MoviePlayerViewController;

  void viewDidAppear(bool animated) override;
  void viewDidDisappear(bool animated) override;
};
