#pragma once

#include "api/shell_screen.h"
#include "chat/input/emoticons/emotion_list_view.h"
#include "feed/comments/mention_field.h"
#include "platform/views/editing/text_view.h"
#include "ui_kit/alerts/tq_alert_view.h"
#include "ui_kit/navigation/sb_navigation_controller.h"

class BarButtonItem;
class CircleSendActionBar;
class CircleSendDisplayBar;
class DirectoryNode;
class DraftPictures;
class DraftPosition;

// A new post is written here: text with emoticons and mentions, pictures, the place, and who may see it.
// Nothing is kept for later.
class CircleSendViewController : public ViewController,
                                 public ShellScreen,
                                 public pSBNavigationControllerDelegate {
 public:
  static constexpr int kMostCharacters = 2000;

  // Says so when the user may not.
  static bool checkMayPublish();

  std::function<void()> didSend;

  void viewDidLoad() override;
  void viewWillAppear(bool animated) override;
  void viewDidAppear(bool animated) override;
  void viewWillDisappear(bool animated) override;
  bool keyPressed(const QKeyEvent& event) override;
  bool holdsWork() const override;
  QString sbNavBackTitleForController(SBNavigationController&, ViewController&) override;
  // Asks first when something has been written.
  bool sbNavShouldPopViewControllerAnimated(SBNavigationController&, bool) override;

 private:
  void setupText();
  void setupBars();

  bool mayGrow() const;
  void valiteTextNum();
  void touchAt();
  void touchRecvDepts();
  void chooseDepts();
  void setIsRecvAll(bool isAll);
  QString recvDeptIds() const;
  void send();
  void leave();

  void setPanelShown(bool isShown);
  void placeBars();
  void fitText();

  std::shared_ptr<BarButtonItem> sendItem_;
  std::shared_ptr<ScrollView> scrollView_;
  std::shared_ptr<TextView> textView_ = std::make_shared<TextView>();
  MentionField field_{*textView_};
  std::shared_ptr<CircleSendActionBar> circleSendActionBar_;
  std::shared_ptr<CircleSendDisplayBar> circleSendDisplayBar_;
  std::shared_ptr<EmotionListView> emotionListView_;  // while it is shown
  std::shared_ptr<DraftPictures> pictures_;
  std::shared_ptr<DraftPosition> position_;
  bool isRecvAll_ = true;
  QList<DirectoryNode*> recvDepts_;
  bool isLeaving_ = false;

  TextViewDelegate textAnswers_;
  ScrollDelegate scrolling_;
  EmotionListViewDelegate emoticonAnswers_;
  TQAlertViewDelegate leaving_;
  Observation termination_;
};
