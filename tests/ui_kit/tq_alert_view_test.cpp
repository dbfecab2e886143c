#include "platform/base/localized.h"
#include "platform/views/controls/button.h"
#include "platform/views/lists/table_view.h"
#include "platform/views/scrolling/scroll_view.h"
#include "platform/views/text/label.h"
#include "support/screen_driver.h"
#include "ui_kit/alerts/alert_view_util.h"
#include "ui_kit/alerts/overlay_window.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;

// Writes down what alerts tell.
struct Listener : std::enable_shared_from_this<Listener> {
  TQAlertViewDelegate alert;
  QStringList heard;

  static std::shared_ptr<Listener> make() {
    auto made = std::make_shared<Listener>();
    const auto note = [self = made.get()](const QString& what) {
      return [self, what](TQAlertView& alert, int index) {
        self->heard << QString("%1 %2 %3").arg(alert.title(), what).arg(index);
      };
    };
    made->alert.clickedButton = note("clicked");
    made->alert.willDismiss = note("will");
    made->alert.didDismiss = note("did");
    return made;
  }
  TQAlertView::Delegate delegate() { return delegateOf(this, &Listener::alert); }
};

class TQAlertViewTest : public testing::Test {
 protected:
  ~TQAlertViewTest() override {
    TQAlertView::dismissAllAlertview();
    phone.advance(1);
  }
  std::shared_ptr<TQAlertView> shown(std::shared_ptr<TQAlertView> alert) {
    alert->show();
    phone.advance(0.3);
    return alert;
  }
  ScreenDriver phone;
  std::shared_ptr<Listener> listener = Listener::make();
};

void expectFrame(const View& view, const QRectF& frame) {
  const QRectF is = view.frame();
  EXPECT_NEAR(is.x(), frame.x(), 0.01);
  EXPECT_NEAR(is.y(), frame.y(), 0.01);
  EXPECT_NEAR(is.width(), frame.width(), 0.01);
  EXPECT_NEAR(is.height(), frame.height(), 0.01);
}

TEST_F(TQAlertViewTest, StandsToTheHalfPoint) {
  const auto two = shown(TQAlertView::withTitle("提示", "一行", {}, "取消", {"确定"}));
  expectFrame(*two->containerView(), {14.2, 202, 291.3, 164});
  expectFrame(*two->allButtons()[0], {0, 120, 145.65, 44});
  expectFrame(*two->allButtons()[1], {145.65, 120, 145.65, 44});
  EXPECT_NEAR(two->messageScrollView()->frame().width(), 271.3, 0.01);

  const auto three = shown(TQAlertView::withTitle({}, "一行", {}, "取消", {"甲", "乙"}));
  EXPECT_NEAR(three->containerView()->height(), 80 + 146, 0.01) << "no title, no band";
  expectFrame(*three->allButtons()[0], {0, 80 + 102, 291.3, 44});
  expectFrame(*three->allButtons()[1], {0, 80 + 48, 291.3, 44});
  expectFrame(*three->allButtons()[2], {0, 80, 291.3, 44});

  const auto none = shown(TQAlertView::withTitle("提示", "一行", {}, {}));
  EXPECT_NEAR(none->containerView()->height(), 164, 0.01) << "keeps the room for buttons";

  const QString text = QString("很长的一段话。").repeated(200);
  const auto endless = shown(TQAlertView::withTitle("提示", text, {}, "确定"));
  expectFrame(*endless->containerView(), {14.2, 60, 291.3, 448});
  EXPECT_GT(endless->messageScrollView()->contentSize().height(), endless->messageScrollView()->height());

  const auto table = shown(TQAlertView::withTable("分组", 10, {}, {}, {}));
  EXPECT_NEAR(table->tableView()->height(), 159, 0.01);
  EXPECT_NEAR(table->allButtons()[0]->frame().top(), 120 + 122.5, 0.01);
}

TEST_F(TQAlertViewTest, TheShortcutsHaveTheirShapes) {
  EXPECT_FALSE(AlertViewUtil::showAlertWithMessage(" \n"));
  const QString confirm = localized("confirm"), cancel = localized("cancel");
  const std::pair<std::function<AlertViewUtil::Alert()>, QStringList> shapes[] = {
      {[] { return AlertViewUtil::showAlertWithMessage("一行"); }, {confirm}},
      {[] { return AlertViewUtil::showAlertWithMessage("一行", "提示", "不", {}); }, {"不", confirm}},
      {[] { return AlertViewUtil::showAlertWithMessage("一行", "提示", "好", "不", {}); }, {"好", "不"}},
      {[] { return AlertViewUtil::showAlertWithTitle("提示", 2, {}, {}, {}); }, {cancel, confirm}},
      {[] { return AlertViewUtil::showProcessAlertWithTitle("提示", "一行"); }, {}},
  };
  for (const auto& [show, titles] : shapes) {
    const auto alert = show();
    phone.advance(0.3);
    EXPECT_EQ(TQAlertView::currentAletView(), alert);
    QStringList found;
    for (int i = 0; i < alert->numberOfButtons(); ++i) found << alert->buttonTitleAtIndex(i);
    EXPECT_EQ(found, titles);
  }

  const auto warning = AlertViewUtil::showInfoAlertWithMessage("一行", "提示", 1, "好", {});
  phone.advance(0.3);
  EXPECT_EQ(warning->messageLabel()->textColor(), QColor(Qt::red));
  EXPECT_FALSE(warning->infoImageView()->image().isNull());
  expectFrame(*warning->messageLabel(), {85, 0, 150.3, 80});
}

TEST_F(TQAlertViewTest, AButtonOfItsOwnSizeLeavesTheRestToTheOther) {
  const auto alert = TQAlertView::withTitle({}, {}, {}, "取消", {"确定"});
  alert->setTitle("提示");
  alert->setMessage("一行");
  alert->setButtonImage(Image::solid(Qt::red), Control::kNormal, {100, 60}, 1);
  shown(alert);
  EXPECT_TRUE(phone.shows("提示") && phone.shows("一行"));
  expectFrame(*alert->allButtons()[0], {0, 120, 191.3, 60});
  expectFrame(*alert->allButtons()[1], {191.3, 120, 100, 60});

  TQAlertView::popUpAnimation(alert->containerView());
  phone.advance(0.25);
  EXPECT_FALSE(alert->containerView()->transform().isIdentity());
  phone.advance(0.3);
  EXPECT_TRUE(alert->containerView()->transform().isIdentity());
}

TEST_F(TQAlertViewTest, NumbersItsButtons) {
  const auto titles = [](const QString& cancel, const QStringList& others) {
    QStringList titles;
    const auto alert = TQAlertView::withTitle({}, "?", {}, cancel, others);
    for (const auto& button : alert->allButtons()) titles << button->currentTitle();
    return titles;
  };
  EXPECT_THAT(titles("C", {"A", "B"}), ElementsAre("C", "A", "B"));
  EXPECT_THAT(titles({}, {"A", "B"}), ElementsAre("B", "A"));
  EXPECT_THAT(titles({}, {"A", "B", "C"}), ElementsAre("B", "C", "A"));
}

TEST_F(TQAlertViewTest, TheNextAlertDismissesTheLastOne) {
  const auto make = [this](const QString& title) {
    return TQAlertView::withTitle(title, "?", listener->delegate(), "no", {"yes"});
  };
  EXPECT_TRUE(shown(make("one"))->isVisible());
  const auto second = make("two");
  second->show();
  EXPECT_THAT(listener->heard, ElementsAre("one will 0"));
  TQAlertView::dismissAllAlertview();
  phone.advance(0.3);
  EXPECT_TRUE(second->isVisible()) << "it comes on the next turn";
  EXPECT_TRUE(second->alertWindow()->isKey());
  EXPECT_THAT(listener->heard, ElementsAre("one will 0", "one did 0"));

  // Two in one turn: only the later one stays.
  make("three")->show();
  make("four")->show();
  phone.advance(0.3);
  EXPECT_EQ(TQAlertView::allAlertView().size(), 1U);
  EXPECT_FALSE(phone.shows("three"));
  TQAlertView::allAlertView()[0]->show();
  phone.advance(0.3);
  EXPECT_TRUE(phone.shows("four")) << "it is there already";
  listener->heard.clear();
  phone.tapText("yes");
  phone.advance(0.3);
  EXPECT_THAT(listener->heard, ElementsAre("four clicked 1", "four will 1", "four did 1"));
  EXPECT_TRUE(phone.window->isKey());
}

TEST_F(TQAlertViewTest, AQuestionThatLeadsToAnotherEndsWithItsOwnAnswer) {
  const auto first = shown(TQAlertView::withTitle("one", "?", listener->delegate(), "no", {"yes"}));
  first->buttonActionHandler = [](int) { AlertViewUtil::showAlertNoTitle("sure?"); };
  phone.tapText("yes");
  phone.advance(0.3);
  EXPECT_THAT(listener->heard, ElementsAre("one will 1", "one did 1")) << "the handler stands for the click";
  EXPECT_TRUE(phone.shows("sure?"));
  phone.key(Qt::Key_Return);
  phone.advance(0.3);
  EXPECT_FALSE(phone.shows("sure?"));
}

TEST_F(TQAlertViewTest, GivesTheCaretBack) {
  const auto field = std::make_shared<TextField>(QRectF(20, 40, 200, 30));
  phone.show(field);
  field->becomeFirstResponder();
  shown(TQAlertView::withTitle("saved", {}, listener->delegate(), {}, {"yes"}));
  phone.type("a");
  phone.key(Qt::Key_Return);
  phone.type("b");
  EXPECT_EQ(field->text(), "b");
  // Not to what has gone meanwhile.
  shown(TQAlertView::withTitle("left", {}, listener->delegate(), {}, {"yes"}));
  field->removeFromSuperview();
  phone.key(Qt::Key_Return);
  EXPECT_FALSE(field->isFirstResponder());
}

TEST_F(TQAlertViewTest, TakesATextAndKeys) {
  QString typed;
  const auto alert = TQAlertView::withInput("新建分组", {}, listener->delegate(), {});
  EXPECT_EQ(alert->inputTextField()->placeholder(), localized("请输入分组名称"));
  listener->alert.clickedButton = [&](TQAlertView& asked, int index) {
    typed = QString("%1 %2").arg(index).arg(asked.inputTextField()->text());
  };
  shown(alert);
  ASSERT_TRUE(alert->inputTextField()->isFirstResponder());
  phone.type("ab");
  phone.tapText(localized("confirm"));
  phone.advance(0.3);
  EXPECT_EQ(typed, "1 ab");
  EXPECT_THAT(listener->heard, ElementsAre("新建分组 will 1")) << "goes slowly, with the keyboard";
  phone.advance(0.3);
  EXPECT_THAT(listener->heard, ElementsAre("新建分组 will 1", "新建分组 did 1"));

  shown(TQAlertView::withTitle("key", "?", listener->delegate(), "no", {"yes"}));
  phone.key(Qt::Key_Escape);
  phone.settle();
  EXPECT_EQ(listener->heard.last(), "key will 0");
}

TEST_F(TQAlertViewTest, TheRowsOfItsTableCanBeChosen) {
  struct Groups {
    TableDataSource rows;
    TableDelegate taps;
  };
  const auto groups = std::make_shared<Groups>();
  int chosen = -1;
  groups->rows.numberOfRows = [](TableView&, int) { return 3; };
  groups->rows.cellForRow = [](TableView&, IndexPath) { return std::make_shared<TableViewCell>(); };
  groups->taps.heightForRow = [](TableView&, IndexPath) { return 35.0; };
  groups->taps.didSelectRow = [&](TableView&, IndexPath path) { chosen = path.row; };
  const auto alert =
      shown(TQAlertView::withTable("移动到", 3, {}, std::shared_ptr<TableDataSource>(groups, &groups->rows),
                                   std::shared_ptr<TableDelegate>(groups, &groups->taps)));
  phone.tapView(*alert->tableView()->cellForRow({0, 2}));
  phone.settle();
  EXPECT_EQ(chosen, 2);
}

}  // namespace
