#pragma once

#include "chat/input/emoticons/total_emoticon_view.h"

class MoreInputView;

// The two panels that can stand below a chat's input bar, one at a time. They wait just below the lower edge
// of the screen's view; the screen animates their coming and going together with the bar. Main thread.
class InputPanels : public std::enable_shared_from_this<InputPanels> {
 public:
  enum Panel { kNone, kEmoticons, kMore };

  explicit InputPanels(View& host) : host_(host) {}

  EmotionListViewDelegate emoticons;
  DefineEmotionListViewDelegate customEmoticons;
  std::function<void()> photoPressed, takePhotoPressed, filePressed, tuyaPressed;

  Panel shown() const { return shown_; }
  // Brings it in place of the other one, and gives its upper edge.
  double show(Panel panel);
  void hide();

 private:
  View& takeEmoticonView();
  View& moreInputView();

  View& host_;
  Panel shown_ = kNone;
  std::shared_ptr<TotalEmoticonView> totalEmoticonView_;
  std::shared_ptr<MoreInputView> moreInputView_;
};
