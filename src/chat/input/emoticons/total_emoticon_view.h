#pragma once

#include "chat/input/emoticons/define_emotion_list_view.h"
#include "chat/input/emoticons/emotion_list_view.h"

class Button;

// The panel that takes the keyboard's place: the program's emoticons or the user's own, and below them a bar
// with their tabs and a key that sends. The screen that shows it places it, and answers for the grids. Main
// thread.
class TotalEmoticonView : public View {
 public:
  static constexpr double kHeight = 216;
  enum Tab { kSystem = 1, kCustom = 2 };

  // One for all screens, as long as a user is signed in; whoever shows it last has it.
  static std::shared_ptr<TotalEmoticonView> sharedView();
  static void clear();  // the grids as well
  TotalEmoticonView();

  const std::shared_ptr<EmotionListView>& systemView() const { return systemView_; }
  const std::shared_ptr<DefineEmotionListView>& customView() const { return customView_; }
  const std::shared_ptr<Button>& sendButton() const { return sendButton_; }
  // The tabs that the screen allows.
  int emoticonType = kSystem | kCustom;
  // Before it is shown: follows that, and takes the grid back from a screen that has shown it alone.
  void checkAndRelayout();

 private:
  void changeSkin();
  void emotionButtonPress(Tab tab);

  std::shared_ptr<EmotionListView> systemView_;
  std::shared_ptr<DefineEmotionListView> customView_;
  std::shared_ptr<View> separator_;
  std::shared_ptr<Button> systemEmotion_, defineEmotion_;
  std::shared_ptr<Button> sendButton_;
  Tab shownTab_ = kSystem;
  Observation skin_;
};
