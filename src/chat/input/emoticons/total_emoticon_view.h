#pragma once

#include "chat/input/emoticons/emotion_list_view.h"

class Button;

// The panel that takes the keyboard's place: the emoticons, and below them a bar with a key that sends. The
// screen that shows it places it, and answers for the grid. Main thread.
class TotalEmoticonView : public View {
 public:
  static constexpr double kHeight = 216;

  // One for all screens, as long as a user is signed in; whoever shows it last has it.
  static std::shared_ptr<TotalEmoticonView> sharedView();
  static void clear();  // the grid as well
  TotalEmoticonView();

  const std::shared_ptr<EmotionListView>& systemView() const { return systemView_; }
  const std::shared_ptr<Button>& sendButton() const { return sendButton_; }
  // Before it is shown: takes the grid back from a screen that has shown it alone.
  void checkAndRelayout();

 private:
  void changeSkin();

  std::shared_ptr<EmotionListView> systemView_;
  std::shared_ptr<View> separator_;
  std::shared_ptr<Button> systemEmotion_;
  std::shared_ptr<Button> sendButton_;
  Observation skin_;
};
