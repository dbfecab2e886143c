#pragma once

#include "chat/media/doodle/pen_and_eraser_edit_view.h"
#include "chat/media/doodle/pen_color_edit_view.h"
#include "chat/media/doodle/tuya_background_edit_view.h"
#include "platform/base/notification_center.h"
#include "platform/views/controllers/view_controller.h"

class Button;
class TuyaViewController;
class TUYAView;

struct pTuyaViewControllerDelegate {
  // Just before the screen leaves. The picture is transparent where nothing lies.
  std::function<void(TuyaViewController&, const QImage& image)> sendImage;
};

// The doodle board. One serves all chats, and keeps its drawing between visits until that is sent, the board
// is left empty, or the user signs out.
//
//   const auto board = TuyaViewController::sharedController();
//   board->delegate = delegateOf(this, &Screen::doodles_);
//   router::push(board);
class TuyaViewController : public ViewController {
 public:
  static std::shared_ptr<TuyaViewController> sharedController();
  static void clear();  // the next one is a fresh one
  // What became of the drawing that was handed over. One that could not be sent is there again at the next
  // visit, unless there is a newer one.
  static void didSend(bool isSent);

  std::weak_ptr<pTuyaViewControllerDelegate> delegate;

  // An empty drawing on this picture.
  void setupWithImage(const QImage& image);

  enum Tool { kClear, kUndo, kPickColor, kSetBgImage, kEditPen, kEraser, kTools };
  const std::shared_ptr<Button>& button(Tool tool) const { return buttons_[tool]; }
  const std::shared_ptr<TUYAView>& drawView() const { return drawView_; }
  const std::shared_ptr<PenAndEraserEditView>& editView() const { return editView_; }

  void loadView() override;
  void viewDidLoad() override;
  void viewWillAppear(bool animated) override;
  void viewWillDisappear(bool animated) override;
  void viewDidDisappear(bool animated) override;
  void touchesEnded(Touch& touch) override;
  void touchesCancelled(Touch&) override { updateNavBar(); }  // the stroke stays
  bool keyPressed(const QKeyEvent& event) override;

 private:
  void initToolbar();
  void initPopups();
  void skinChange();
  void handle(Tool tool);
  void updateNavBar();

  void clearAndSelectControlState(Tool tool);
  void selectPenOrEraser();
  void dismissPopups();
  void enableDrawView();
  void resumeDrawing();
  void clearEventHandle();
  void undoEventHandle();
  // False when the tap has closed the tool's own popup; else the canvas rests and the popup is to be shown.
  bool opensPopup(Tool tool, bool isShown);
  void editEventHandle(bool isEraser);

  QRectF normalFrame();
  void showPicture(const Image& image);
  void pickAnImage(bool isFromCamera);
  double scaleToSend() const;
  void combineImageAndSend();

  std::shared_ptr<ImageView> imageView_;
  std::shared_ptr<TUYAView> drawView_;
  std::array<std::shared_ptr<Button>, kTools> buttons_;
  std::shared_ptr<PenAndEraserEditView> editView_;
  std::shared_ptr<PenColorEditView> colorEditView_;
  std::shared_ptr<TuyaBackgroundEditView> backgroundEditView_;
  PenAndEraserEditViewDelegate widths_;
  pPenColorEditViewDelegate colors_;
  pTuyaBackgroundEditViewDelegate backgrounds_;
  Observation skin_;
  double penValue_ = 5;
  double eraserValue_ = 10;
  int colorIndex_ = 0;
};
