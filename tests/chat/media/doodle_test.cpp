// The doodle board, drawn on by hand.
#include "chat/media/doodle/tuya_view.h"
#include "chat/media/doodle/tuya_view_controller.h"
#include "platform/views/bars/bar_button_item.h"
#include "platform/views/bars/navigation_item.h"
#include "platform/views/controls/button.h"
#include "platform/views/controls/slider.h"
#include "platform/views/touches/touch_dispatcher.h"
#include "platform/views/tree/window_stack.h"
#include "support/screen_driver.h"
#include "support/test_camera.h"
#include "support/test_photo_library.h"
#include "ui_kit/navigation/sb_navigation_controller.h"
#include "utilities/prepared_picture.h"

#include <gtest/gtest.h>

namespace {

using Board = TuyaViewController;

class Doodle : public testing::Test {
 protected:
  Doodle() {
    phone.show(stack);
    open();
  }
  ~Doodle() override { Board::clear(); }

  void open() {
    board = Board::sharedController();
    board->delegate = delegate;
    stack->pushViewController(board, false);
    phone.settle();
  }
  void leave() {
    stack->popViewControllerAnimated(true);
    phone.advance(1);
  }
  void use(Board::Tool tool) { phone.tapView(*board->button(tool)); }
  void chooseBackground(int index) {
    use(Board::kSetBgImage);
    phone.tap({185.5 - 68 + 26 + 43 * (index % 3), 528 - 110 + 26 + 43 * double(index >= 3)});
    phone.advance(1);
  }
  void line(double y) { phone.drag({40, y}, {280, y}); }
  bool canSend() const { return board->navigationItem()->rightItems().front()->isEnabled(); }
  size_t strokes() const { return board->drawView()->pathArray().size(); }

  ScreenDriver phone;
  TestPhotoLibrary library;
  std::shared_ptr<SBNavigationController> stack =
      SBNavigationController::withRoot(std::make_shared<ViewController>());
  std::shared_ptr<Board> board;
  QList<QImage> sent;
  std::shared_ptr<pTuyaViewControllerDelegate> delegate = std::make_shared<pTuyaViewControllerDelegate>(
      pTuyaViewControllerDelegate{[this](Board&, const QImage& image) { sent.append(image); }});
};

TEST_F(Doodle, TheEraserTakesOnlyStrokesAndUndoBringsThemBackExactly) {
  line(200);
  board->setupWithImage(TestPhotoLibrary::plain({900, 1200}, Qt::green));
  EXPECT_EQ(strokes(), 0) << "they belonged to another picture";
  line(300);
  phone.tap({100, 200});
  EXPECT_EQ(phone.pixel({100, 200}), QColor(Qt::red)) << "a tap leaves a dot";
  const QImage before = board->drawView()->image().copy();

  use(Board::kEraser);
  phone.keepPicture("doodle-eraser");
  use(Board::kEraser);
  phone.press({160, 250});
  for (const double y : {280, 310, 340}) phone.move({160, y});
  EXPECT_EQ(phone.pixel({160, 300}), QColor(Qt::green)) << "under the finger already";
  phone.release();
  EXPECT_EQ(phone.pixel({160, 300}), QColor(Qt::green));
  EXPECT_EQ(phone.pixel({140, 300}), QColor(Qt::red));

  phone.key(Qt::Key_Z, Qt::ControlModifier);
  EXPECT_EQ(board->drawView()->image(), before);
  use(Board::kClear);
  EXPECT_EQ(phone.pixel({140, 300}), QColor(Qt::white));
  line(300);
  EXPECT_EQ(strokes(), 0) << "there is nothing to rub out";
}

TEST_F(Doodle, PopupsSetColourAndWidthAndATapBesideThemDrawsNothing) {
  use(Board::kPickColor);
  phone.keepPicture("doodle-colours");
  phone.tap({60, 150});
  EXPECT_EQ(strokes(), 0);
  EXPECT_FALSE(canSend());
  EXPECT_TRUE(board->button(Board::kEditPen)->isSelected());

  use(Board::kEraser);
  use(Board::kPickColor);
  EXPECT_FALSE(board->editView()->isShow());
  phone.drag({90, 400}, {175, 445});  // from the first swatch to the sixth
  use(Board::kEditPen);
  EXPECT_EQ(board->editView()->frame(), QRectF(238.5 - 86, 464 - 51, 140, 46));
  const Slider& slider = *board->editView()->slider();
  phone.drag(
      slider.convert(slider.thumbRect(slider.bounds(), slider.trackRect(slider.bounds()), 4 / 19.0).center(),
                     nullptr),
      {319, 200});
  EXPECT_FALSE(board->editView()->isShow());
  line(300);
  EXPECT_TRUE(canSend());
  EXPECT_EQ(phone.pixel({160, 309}), QColor(40, 94, 206));
  EXPECT_EQ(phone.pixel({160, 311}), QColor(Qt::white));
  use(Board::kEraser);
  EXPECT_DOUBLE_EQ(slider.value(), 9 / 19.0) << "it has a width of its own";
}

TEST_F(Doodle, ABlankBoardGoesOutOnWhiteAndASheetMakesThePictureLarger) {
  line(300);
  phone.tapText("发送");
  phone.advance(1);
  ASSERT_EQ(sent.size(), 1);
  EXPECT_EQ(sent[0].size(), QSize(580, 868));
  const QImage received = QImage::fromData(PreparedPicture::of(sent[0]).data);
  EXPECT_EQ(received.pixelColor(10, 10), QColor(Qt::white));
  EXPECT_LT(received.pixelColor(290, (300 - 79) * 2).green(), 30);
  EXPECT_EQ(stack->viewControllers().size(), 1);
  EXPECT_TRUE(stack->canDragBack());

  open();
  EXPECT_EQ(strokes(), 0);
  chooseBackground(3);
  line(300);
  use(Board::kSetBgImage);
  phone.keepPicture("doodle-backgrounds");
  phone.tapText("发送");
  ASSERT_EQ(sent.size(), 2);
  EXPECT_EQ(sent[1].size(), QSize(640, 928));
  EXPECT_EQ(sent[1].pixelColor(320, (300 - 64) * 2), QColor(Qt::red));
  EXPECT_EQ(sent[1].pixelColor(5, 5).alpha(), 255);
}

TEST_F(Doodle, ADrawingWaitsForTheNextVisitAndAnEmptyBoardIsForgotten) {
  use(Board::kPickColor);
  phone.tap({175, 445});
  line(300);
  leave();
  open();
  EXPECT_EQ(phone.pixel({160, 300}), QColor(40, 94, 206));
  use(Board::kUndo);
  leave();
  const std::weak_ptr old = board;
  open();
  EXPECT_TRUE(old.expired());
  line(300);
  EXPECT_EQ(phone.pixel({160, 300}), QColor(Qt::red));
}

TEST_F(Doodle, APictureOfTheLibraryHasToBeConfirmedAndOneOfTheCameraIsKept) {
  library.add("湖.png", TestPhotoLibrary::plain({1500, 1000}, Qt::blue));
  chooseBackground(0);
  phone.tapText("湖");
  phone.advance(1);
  phone.keepPicture("doodle-confirm");
  phone.tapText("确定");
  phone.advance(1);
  EXPECT_EQ(phone.pixel({160, 296}), QColor(Qt::blue));
  EXPECT_EQ(Board::sharedController(), board) << "though it was covered while empty";
  EXPECT_FALSE(stack->canDragBack());

  const TestCamera camera;
  chooseBackground(1);
  camera.show(TestPhotoLibrary::plain({1200, 1600}, Qt::green));
  phone.settle();
  phone.tapText("拍照");
  phone.advance(1);
  phone.tapText("使用照片");
  phone.advance(1);
  EXPECT_EQ(phone.pixel({160, 296}), QColor(Qt::green));
  EXPECT_EQ(library.pictures().front().pixelSize(), QSize(1200, 1600));
}

TEST_F(Doodle, AStrokeThatIsInterruptedStaysAndCanBeSent) {
  phone.press({40, 300});
  for (const double x : {120, 200, 280}) phone.move({x, 300});
  WindowStack::shared().dispatcher().viewLeft(*board->drawView());
  phone.release();
  EXPECT_TRUE(canSend());
  EXPECT_EQ(board->drawView()->image().pixelColor(200, (300 - 79) * 2), QColor(Qt::red));
}

TEST_F(Doodle, ThePopupsShowWhatTheyOffer) {
  const auto dot = [&](double off) {
    return phone.pixel(board->editView()->convert(QPointF(122.5 + off, 17.5), nullptr));
  };
  const QColor ground(103, 103, 103);
  use(Board::kPickColor);
  EXPECT_EQ(phone.pixel({163, 433}), QColor(40, 94, 206));
  phone.tap({163, 433});
  use(Board::kEditPen);
  EXPECT_EQ(dot(0), QColor(40, 94, 206));
  EXPECT_EQ(dot(4), ground);
  phone.tap(board->editView()->convert(QPointF(122, 17), nullptr));
  EXPECT_TRUE(board->editView()->isShow()) << "a tap on the balloon itself";
  use(Board::kEraser);
  EXPECT_EQ(dot(4), QColor(Qt::white));
  EXPECT_EQ(dot(7), ground);
}

}  // namespace
