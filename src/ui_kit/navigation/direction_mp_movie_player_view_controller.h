#pragma once

#include "platform/device/film/movie_player_view_controller.h"
#include "platform/views/tree/window.h"

// The player for the films of chats and folders. It fills a wide window, too. While it is shown, a drag
// doesn't lead back.
class DirectionMPMoviePlayerViewController : public MoviePlayerViewController {
 public:
  using MoviePlayerViewController::MoviePlayerViewController;

  void viewDidAppear(bool animated) override;
  void viewWillDisappear(bool animated) override;
  void viewDidDisappear(bool animated) override;

 private:
  std::weak_ptr<Window> filled_;
};
