#pragma once

#include "notices/team/bubbles/ad_cell_attributes.h"
#include "notices/team/bubbles/ad_shar_base_view.h"
#include "platform/views/text/link_label.h"
#include "transfer/web_cache/lm_web_file_manager.h"

class AudioPlayer;

// A bubble of the service team with a view for each run of its layout. The views are kept for the next one.
class AdSharpAngleView : public AdSharBaseView {
 public:
  explicit AdSharpAngleView(bool isMy, bool hasNoticeButton = false);

  // Texts and emoticons; the picture or voice note of the first run alone.
  void updateSharpAngleView(const AdCellAttributes& layout, bool isMy);
  void updateSharpAngleView2(const AdCellAttributes& layout, bool isMy);
  void clear();
  // Who speaks, in a line where the run stands.
  void setSenderName(const AdCellContentAttributes& run);

  // The voice note has come, or can't be had.
  std::function<void(bool allowPlay)> didFetchVoice;
  std::function<void()> didPressVoice;
  // Below the text, where the layout has left room for it; a bubble without such room throws it out.
  std::shared_ptr<View> noNoticeButton;

 private:
  void update(const AdCellAttributes& layout, bool isMy);
  void showText(const AdCellContentAttributes& run);
  void showPicture(const AdCellContentAttributes& run);
  void fetchVoice(const AdCellContentAttributes& run);
  void showVoice(const LMWebFileManager::Result& result);
  template <class Run>
  Run& nextOf(std::vector<std::shared_ptr<Run>>& pool);

  std::vector<std::shared_ptr<LinkLabel>> labels_;  // free while they are hidden
  std::vector<std::shared_ptr<ImageView>> emoticons_;
  const std::shared_ptr<ImageView> contentImageView_;
  const std::shared_ptr<Label> imageSizeLabel_, senderNameLabel_;
  const bool hasNoticeButton_;
  std::shared_ptr<AudioPlayer> avPlayer_;
  std::function<void()> tapped_;
  const std::shared_ptr<GestureRecognizer> tapGesture_;
  LinkLabelDelegate links_;
};
