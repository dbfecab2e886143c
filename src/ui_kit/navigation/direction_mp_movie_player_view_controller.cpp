#include "ui_kit/navigation/direction_mp_movie_player_view_controller.h"

#include "api/shell.h"
#include "platform/views/bars/status_bar.h"
#include "ui_kit/navigation/sb_navigation_controller.h"

namespace {

void resetCanDragBack(bool can) {
  const auto stack = Shell::shared()->navigationController();
  if (auto* dragged = dynamic_cast<SBNavigationController*>(stack.get())) dragged->resetCanDragBack(can);
}

}  // namespace

void DirectionMPMoviePlayerViewController::viewDidAppear(bool animated) {
  MoviePlayerViewController::viewDidAppear(animated);
  resetCanDragBack(false);
  filled_ = weak(view()->window());
  if (const auto window = filled_.lock()) window->setFillsScreen(true);
  StatusBar::shared().setHidden(true);
}

void DirectionMPMoviePlayerViewController::viewWillDisappear(bool animated) {
  MoviePlayerViewController::viewWillDisappear(animated);
  if (const auto window = filled_.lock()) window->setFillsScreen(false);
  StatusBar::shared().setHidden(false);
}

void DirectionMPMoviePlayerViewController::viewDidDisappear(bool animated) {
  MoviePlayerViewController::viewDidDisappear(animated);
  resetCanDragBack(true);
}
