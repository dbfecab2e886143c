#pragma once

#include "platform/base/notification_center.h"
#include "platform/device/film/film_player.h"
#include "platform/views/controllers/view_controller.h"

class Button;
class Label;
class Slider;

// Posted when the user is done with a movie player or its film has ended.
inline const QString kMoviePlayerPlaybackDidFinishNotification = "MoviePlayerPlaybackDidFinishNotification";

// Plays a film or a sound file on the whole screen, with controls that a tap hides and shows. It begins when
// it has appeared; presented, it dismisses itself with "完成" and at the end. Space pauses, the arrows jump.
class MoviePlayerViewController : public ViewController {
 public:
  explicit MoviePlayerViewController(QString path) : path_(std::move(path)) {}

  // False for one that is part of another screen: it has no "完成" and stays at the end.
  bool closesItself = true;

  FilmPlayer& player() { return player_; }
  void play();
  void pause();

  void viewDidLoad() override;
  void viewDidAppear(bool animated) override;
  void viewWillDisappear(bool animated) override;
  bool keyPressed(const QKeyEvent& event) override;

 private:
  void addControls();
  void answerPlayer();
  void toggle() { player_.isPlaying() ? pause() : play(); }
  void seek(double seconds);
  void showTime(double seconds);
  void showControls(bool shows);
  void finish();

  const QString path_;
  FilmPlayer player_;
  FilmPlayerDelegate events_;
  std::shared_ptr<View> bar_;
  std::shared_ptr<Button> done_, toggle_;
  std::shared_ptr<Slider> slider_;
  std::shared_ptr<Label> elapsed_, remaining_, notice_;
  Timer hiding_;
  Observation absence_;
  bool hasBegun_ = false;
};
