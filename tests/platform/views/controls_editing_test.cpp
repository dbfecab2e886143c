#include "platform/base/notification_center.h"
#include "platform/views/bars/search_bar.h"
#include "platform/views/controls/wheel_picker.h"
#include "platform/views/editing/clipboard.h"
#include "platform/views/editing/edit_menu.h"
#include "platform/views/editing/keyboard.h"
#include "platform/views/editing/text_view.h"
#include "platform/views/text/label.h"
#include "platform/views/touches/touch.h"
#include "platform/views/tree/window_stack.h"
#include "support/screen_driver.h"

#include <gtest/gtest.h>

#include <QInputMethodEvent>

namespace {

void commit(View& editor, const QString& text) {
  QInputMethodEvent event;
  event.setCommitString(text);
  editor.textInput()->inputMethodEvent(event);
}

void compose(View& editor, const QString& text) {
  QInputMethodEvent event(text, {{QInputMethodEvent::Cursor, int(text.size()), 1, {}}});
  editor.textInput()->inputMethodEvent(event);
}

std::shared_ptr<TextView> textView(ScreenDriver& phone, const QString& text) {
  const auto view = std::make_shared<TextView>(QRectF(20, 100, 200, 60));
  view->setFont(Font::system(16));
  view->setText(text);
  phone.show(view);
  return view;
}

}  // namespace

TEST(TextField, ScrollsWithTheCaretWhenTheTextIsLongerThanItself) {
  ScreenDriver phone;
  const auto field = std::make_shared<TextField>(QRectF(20, 100, 200, 30));
  field->setBackgroundColor(Qt::white);
  phone.show(field);
  field->becomeFirstResponder();
  phone.type("客户端研发总监 and head of the mobile platform group");
  const QImage before = phone.picture();
  phone.type("s");
  EXPECT_NE(phone.picture(), before) << "what is typed can be seen";
  phone.tap({200, 115});
  phone.type("#");
  EXPECT_GT(field->text().indexOf('#'), 40);
}

TEST(TextField, IsEditedFromTheFirstTapToReturn) {
  QString events;  // to the field's end
  ScreenDriver phone;
  const auto field = std::make_shared<TextField>(QRectF(20, 100, 200, 30));
  field->setClearButton(TextField::Show::kAlways);
  phone.show(field);
  const std::pair<ControlEvent, QString> names[] = {{ControlEvent::kEditingDidBegin, "begin "},
                                                    {ControlEvent::kEditingChanged, "change "},
                                                    {ControlEvent::kEditingDidEndOnExit, "return "},
                                                    {ControlEvent::kEditingDidEnd, "end "}};
  for (const auto& [event, name] : names) {
    field->addAction(event, [&events, name = name](Control&) { events += name; });
  }
  auto delegate = std::make_shared<TextFieldDelegate>();
  delegate->shouldReturn = [](TextField& field) { return field.resignFirstResponder(); };
  field->delegate = delegate;

  phone.type("ignored");
  EXPECT_EQ(field->text(), "");
  phone.tap({60, 115});
  EXPECT_TRUE(field->isEditing());
  EXPECT_TRUE(keyboard::isShown());
  phone.type("a👍🏽");
  commit(*field, "你好");
  EXPECT_EQ(field->text(), "a👍🏽你好");
  phone.key(Qt::Key_Return, Qt::NoModifier, "\r");
  EXPECT_FALSE(field->isEditing());
  EXPECT_FALSE(keyboard::isShown());
  EXPECT_EQ(events, "begin change change change change end return ");
  phone.tap({212, 115});
  EXPECT_EQ(field->text(), "") << "the clear button";
  EXPECT_TRUE(events.endsWith("change "));
  phone.tap({60, 115});
  phone.type("می\u200cخواهم");
  EXPECT_EQ(field->text(), "می\u200cخواهم") << "with the sign that parts its letters";
}

TEST(TextField, SelectsFromWhereADragBeganInAListAsWell) {
  ScreenDriver phone;
  const auto list = std::make_shared<ScrollView>(QRectF(0, 0, 320, 400));
  const auto field = std::make_shared<TextField>(QRectF(20, 100, 200, 30));
  field->setText("zhangwei");
  list->addSubview(field);
  phone.show(list);
  for (const double seconds : {0.2, 0.6}) {
    field->resignFirstResponder();
    phone.drag({21, 115}, {200, 115}, seconds);
    EXPECT_EQ(field->selection(), (TextRange{0, 8})) << "with the drag that brings the caret";
    phone.drag({21, 115}, {200, 115}, seconds);
    EXPECT_EQ(field->selection(), (TextRange{0, 8}));
  }
}

TEST(TextField, KeepsTheCaretInSightAndSecretsToItself) {
  ScreenDriver phone;
  const auto field = std::make_shared<TextField>(QRectF(20, 100, 100, 30));
  phone.show(field);
  field->becomeFirstResponder();
  for (int i = 0; i < 30; ++i) phone.type("w");
  const QVariant caret = field->textInput()->inputMethodQuery(Qt::ImCursorRectangle);
  EXPECT_TRUE(field->bounds().contains(caret.toRectF().center()));
  phone.key(Qt::Key_Home);
  EXPECT_LT(field->textInput()->inputMethodQuery(Qt::ImCursorRectangle).toRectF().x(), 5);

  field->setSecure(true);
  EXPECT_EQ(field->shownText(), "");
  field->selectAll();
  EXPECT_FALSE(field->canPerformAction(EditMenu::kCopy));
  EXPECT_EQ(field->textInput()->inputMethodQuery(Qt::ImSurroundingText).toString(), "");

  field->setText("Spring-2026");
  phone.doubleTap({30, 115});
  phone.type("x");
  EXPECT_EQ(field->text(), "x") << "a word of it that is replaced would leave the rest unseen";
  field->setText("Spring-2026");
  phone.key(Qt::Key_Backspace, Qt::ControlModifier);
  EXPECT_EQ(field->text(), "");
}

TEST(TextField, TellsByDotsThatItsTextGoesOn) {
  ScreenDriver phone;
  const auto field = std::make_shared<TextField>(QRectF(20, 100, 100, 30));
  field->setText(QString(60, 'l'));
  phone.show(field);
  const auto hasLettersUpToItsEnd = [&phone] {
    bool hasInk = false;
    for (double x = 110; x < 119; x += 0.5) hasInk |= phone.pixel({x, 111}).lightness() < 200;
    return hasInk;
  };
  EXPECT_FALSE(hasLettersUpToItsEnd());
  phone.tap({60, 115});
  phone.settle();
  EXPECT_TRUE(hasLettersUpToItsEnd()) << "all that has room, while it is edited";
}

TEST(TextView, TellsByDotsThatItsHintGoesOn) {
  ScreenDriver phone;
  const auto view = textView(phone, {});
  view->setFrame({20, 100, 200, 30});
  view->setPlaceholder("回复Alexandra Konstantinopoulou:");
  phone.settle();
  const QImage shown = phone.picture(2);
  const auto hasInk = [&shown](const QRectF& room) {
    for (double y = room.top(); y < room.bottom(); y += 0.5) {
      for (double x = room.left(); x < room.right(); x += 0.5)
        if (shown.pixelColor((QPointF(x, y) * 2).toPoint()).lightness() < 220) return true;
    }
    return false;
  };
  EXPECT_TRUE(hasInk({150, 101, 60, 24})) << "as much of the name as has room";
  EXPECT_FALSE(hasInk({20, 128, 200, 2})) << "and no second line is cut off";
}

TEST(TextView, LetsItsDelegateDecideOnEveryEdit) {
  ScreenDriver phone;
  const auto view = textView(phone, "@Ann hello");
  QStringList asked;
  auto delegate = std::make_shared<TextViewDelegate>();
  delegate->shouldChangeText = [&](TextView& view, TextRange range, const QString& text) {
    asked << QString("%1+%2 %3").arg(range.location).arg(range.length).arg(text);
    if (range.intersects({0, 5})) {  // the mention goes as a whole
      view.setText(view.text().mid(5));
      view.setSelection({0, 0});
      return false;
    }
    return !(text == "\n" && view.isReturnPressed());  // Return sends
  };
  view->textDelegate = delegate;
  view->becomeFirstResponder();

  phone.key(Qt::Key_Return, Qt::NoModifier, "\r");
  EXPECT_EQ(view->text(), "@Ann hello");
  phone.key(Qt::Key_Return, Qt::ShiftModifier, "\r");
  EXPECT_EQ(view->text(), "@Ann hello\n");
  phone.key(Qt::Key_Z, Qt::ControlModifier);
  EXPECT_EQ(view->text(), "@Ann hello");
  view->setSelection({5, 5});
  phone.key(Qt::Key_X, Qt::ControlModifier);
  EXPECT_EQ(clipboard::text(), "hello");
  phone.key(Qt::Key_V, Qt::ControlModifier);
  phone.key(Qt::Key_V, Qt::ControlModifier | Qt::ShiftModifier);
  EXPECT_EQ(view->text(), "@Ann hellohello");
  compose(*view, "ni");
  EXPECT_EQ(view->text(), "@Ann hellohello");
  commit(*view, "你");
  EXPECT_EQ(asked,
            (QStringList{"10+0 \n", "10+0 \n", "10+1 ", "5+5 ", "5+0 hello", "10+0 hello", "15+0 你"}));
  view->setSelection({3, 0});
  phone.key(Qt::Key_Backspace);
  EXPECT_EQ(view->text(), "hellohello你");
  EXPECT_EQ(view->selection(), TextRange());
}

TEST(TextView, ScrollsWithTheCaretAndMeasuresInWholeLines) {
  ScreenDriver phone;
  const auto view = textView(phone, "");
  EXPECT_DOUBLE_EQ(view->usedSize("一").height(), 16 * 1.2);
  EXPECT_DOUBLE_EQ(view->usedSize("一\n二\n三").height(), 3 * 16 * 1.2);
  EXPECT_EQ(view->usedSize(QString("字").repeated(12)).height(), 2 * 16 * 1.2)
      << "11 characters fit between the paddings";
  view->becomeFirstResponder();
  for (int i = 0; i < 6; ++i) phone.key(Qt::Key_Return, Qt::NoModifier, "\r");
  EXPECT_TRUE(view->bounds().contains(view->caretRect()));
  EXPECT_GT(view->contentOffset().y(), 40);
  phone.key(Qt::Key_Home, Qt::ControlModifier);
  EXPECT_TRUE(view->bounds().contains(view->caretRect()));
}

TEST(TextView, TellsWhenItsLinesBecomeMoreOrFewer) {
  ScreenDriver phone;
  const auto view = textView(phone, "一");
  auto delegate = std::make_shared<TextViewDelegate>();
  QList<int> lines;
  delegate->didChangeHeight = [&](TextView& view) {
    lines << int(std::lround(view.usedSize().height() / view.font().lineHeight()));
  };
  view->textDelegate = delegate;
  view->becomeFirstResponder();
  phone.type("二");
  phone.key(Qt::Key_Return);
  view->setText("一\n二\n三");
  compose(*view, QString("字").repeated(20));
  commit(*view, "你");
  view->setFrame({20, 100, 30, 60});
  EXPECT_EQ(lines, (QList<int>{2, 3, 4, 3, 4}));
}

TEST(TextView, SelectsUnderTheMouse) {
  ScreenDriver phone;
  const auto view = textView(phone, "one two three");
  const auto at = [&](int position) {
    return view->convert(view->caretRect(position).center(), nullptr) + QPointF(0.5, 0);
  };
  phone.tap(at(5));
  EXPECT_EQ(view->selection(), (TextRange{5, 0}));
  phone.advance(1);
  phone.drag(at(0), at(7));
  EXPECT_EQ(view->selection(), (TextRange{0, 7}));
  phone.advance(1);
  phone.doubleTap(at(9));
  EXPECT_EQ(view->selection(), (TextRange{8, 5}));

  phone.rightClick(at(9));
  ASSERT_TRUE(EditMenu::shared().isVisible());
  phone.advance(0.2);
  EXPECT_TRUE(phone.tapText("拷贝"));
  phone.advance(0.3);
  EXPECT_FALSE(EditMenu::shared().isVisible());
  EXPECT_EQ(clipboard::text(), "three");

  // On the last letter, nearer to the blank behind it.
  const QPointF lastLetter = at(3) - QPointF(2, 0);
  phone.rightClick(lastLetter);
  phone.advance(0.2);
  EXPECT_TRUE(phone.tapText("选择"));
  EXPECT_EQ(view->selection(), (TextRange{0, 3})) << "the word that was meant, wherever the caret stood";
  phone.key(Qt::Key_Escape);
  phone.tap(at(9));
  phone.advance(1);
  phone.doubleTap(lastLetter);
  EXPECT_EQ(view->selection(), (TextRange{0, 3}));

  view->setText("one\ntwo three\nfour");
  phone.advance(1);
  phone.doubleTap(at(6));
  phone.advance(0.1);
  phone.press(at(6));
  phone.release();
  EXPECT_EQ(view->selection(), (TextRange{4, 9})) << "what is typed next leaves the other lines alone";

  view->setText("one\n\n");
  for (const int emptyLine : {5, 4}) {
    phone.doubleTap(at(emptyLine));
    phone.type("x");
  }
  EXPECT_EQ(view->text(), "one\nx\nx") << "a line break isn't a word";
}

TEST(TextView, TakesTwoQuickClicksBesideEachOtherForWhatTheyAre) {
  ScreenDriver phone;
  const auto view = textView(phone, "请把报告发给周总");
  view->becomeFirstResponder();
  for (const int position : {3, 4}) {
    const QPointF point = view->convert(view->caretRect(position).center(), nullptr);
    for (const auto phase : {Touch::Phase::kBegan, Touch::Phase::kEnded})
      WindowStack::shared().touch(Touch::kMouse, phase, point, phone.clock.uptime());
    phone.advance(0.2);
  }
  EXPECT_EQ(view->selection(), (TextRange{4, 0})) << "the first one had missed its place";
}

TEST(TextView, WritesAtTheEndOfTheLineThatIsMeant) {
  ScreenDriver phone;
  const auto view = textView(phone, "");
  view->becomeFirstResponder();
  const std::function<void()> ways[] = {
      [&] {
        phone.tap(view->convert({190, view->caretRect(0).center().y()}, nullptr));
      },
      [&] {
        view->setSelection({});
        phone.key(Qt::Key_End);
      }};
  for (const auto& goBehindTheFirstLine : ways) {
    view->setText("请把本次的 release notes 发给大家");
    goBehindTheFirstLine();
    phone.type(",");
    EXPECT_EQ(view->text(), "请把本次的 release notes, 发给大家") << "behind the blank is the next line";
  }
}

TEST(TextView, ArrowsLeadWhereTheyPointInATextThatIsReadFromTheRight) {
  ScreenDriver phone;
  const auto view = textView(phone, "مرحبا بالعالم كيف حالك اليوم يا صديقي العزيز");
  view->becomeFirstResponder();
  view->setSelection({0, 0});
  phone.key(Qt::Key_Left);
  EXPECT_EQ(view->selection(), (TextRange{1, 0}));
  phone.key(Qt::Key_Left, Qt::ControlModifier);
  EXPECT_EQ(view->selection(), (TextRange{5, 0}));
  phone.key(Qt::Key_Right, Qt::ShiftModifier);
  EXPECT_EQ(view->selection(), (TextRange{4, 1}));
  phone.key(Qt::Key_Down);
  EXPECT_GT(view->selection().location, 20) << "in the second line";
}

TEST(TextView, SelectsOnWhileADragRestsBeyondItsEdge) {
  ScreenDriver phone;
  const auto view = textView(phone, QString("一\n").repeated(30));
  view->becomeFirstResponder();
  view->setSelection({});
  const QPointF inside = ScreenDriver::middleOf(*view), below = inside + QPointF(0, 40);
  phone.press(inside);
  phone.move(below);
  phone.advance(0.25);
  const int soon = view->selection().end();
  phone.advance(5);
  EXPECT_LT(soon, view->text().size());
  EXPECT_EQ(view->selection().end(), view->text().size());
  phone.move(inside);
  const TextRange chosen = view->selection();
  phone.advance(1);
  EXPECT_EQ(view->selection(), chosen);
  phone.move(below);
  phone.release();
  view->setSelection({});
  phone.advance(1);
  EXPECT_EQ(view->selection(), TextRange());

  // As tall as its text, in a page that follows the caret.
  const auto page = std::make_shared<ScrollView>(view->frame());
  const auto answers = std::make_shared<TextViewDelegate>();
  answers->didChangeSelection = [&](TextView& text) { page->scrollRectToVisible(text.caretRect(), false); };
  view->textDelegate = answers;
  view->setFrame({{}, view->contentSize()});
  page->setContentSize(view->contentSize());
  page->addSubview(view);
  phone.show(page);
  view->becomeFirstResponder();
  view->setSelection({});
  phone.press(inside);
  phone.move(below);
  phone.advance(10);
  EXPECT_EQ(view->selection().end(), view->text().size());
}

TEST(TextView, OpensLinksOfATextThatIsRead) {
  ScreenDriver phone;
  const auto view = textView(phone, "一二三");
  view->setEditable(false);
  view->setSelectable(false);
  view->setLinks({{{1, 1}, "page"}});
  auto delegate = std::make_shared<TextViewDelegate>();
  QStringList opened;
  delegate->didSelectLink = [&](TextView&, const LabelLink& link) { opened << link.target; };
  view->textDelegate = delegate;
  const double y = 100 + 8 + 8;
  phone.tap({20 + 5 + 8, y});
  phone.tap({20 + 5 + 24, y});
  EXPECT_EQ(opened, QStringList{"page"});
  EXPECT_FALSE(view->isFirstResponder());
}

TEST(EditMenu, OffersWhatSomebodyCanPerform) {
  struct Message : View {
    using View::View;
    QStringList performed;
    bool canBecomeFirstResponder() const override { return true; }
    bool canPerformAction(const QString& action) const override {
      return action == EditMenu::kCopy || action == "forward";
    }
    void performAction(const QString& action) override { performed << action; }
  };
  ScreenDriver phone;
  const auto message = std::make_shared<Message>(QRectF(250, 30, 60, 40));
  phone.show(message);
  int hidden = 0;
  const auto observation = observe(EditMenu::kWillHide, [&](const Notification&) { ++hidden; });
  EditMenu& menu = EditMenu::shared();
  menu.setItems({{"转发", "forward"}, {"删除", "delete"}});
  menu.setTarget(message->bounds(), *message);
  menu.show();
  EXPECT_FALSE(menu.isVisible()) << "nobody is first responder";

  message->becomeFirstResponder();
  menu.show();
  phone.advance(0.3);
  EXPECT_EQ(phone.texts(), (QStringList{"拷贝", "转发"}));
  EXPECT_GE(menu.frame().top(), 70) << "no room above: it points up from below";
  EXPECT_LE(menu.frame().right(), 320);
  phone.tapText("转发");
  EXPECT_EQ(message->performed, QStringList{"forward"});
  EXPECT_EQ(hidden, 1);
  menu.show();
  for (const int key : {Qt::Key_Down, Qt::Key_Right, Qt::Key_Right, Qt::Key_Down}) phone.key(key);
  EXPECT_TRUE(menu.isVisible()) << "an arrow too many is no command";
  phone.tap({20, 500});
  EXPECT_FALSE(menu.isVisible());
  EXPECT_EQ(hidden, 2);
  menu.setItems({});
  phone.advance(1);  // the menu outlives this test, and has to end its fading by this clock
}

TEST(SearchBar, TellsWhatIsSearched) {
  ScreenDriver phone;
  const auto bar = std::make_shared<SearchBar>(QRectF(0, 20, 320, 44));
  phone.show(bar);
  auto delegate = std::make_shared<SearchBarDelegate>();
  QStringList told;
  delegate->didBeginEditing = [](SearchBar& bar) { bar.setShowsCancelButton(true, true); };
  delegate->textDidChange = [&](SearchBar&, const QString& text) { told << text; };
  delegate->searchPressed = [&](SearchBar& bar) { told << "search " + bar.text(); };
  delegate->cancelPressed = [&](SearchBar& bar) {
    bar.setShowsCancelButton(false);
    bar.setText("");
    bar.resignFirstResponder();
  };
  bar->delegate = delegate;
  phone.tap({100, 42});
  phone.type("王");
  phone.key(Qt::Key_Return, Qt::NoModifier, "\r");
  EXPECT_EQ(told, (QStringList{"王", "search 王"}));
  phone.advance(0.5);
  phone.tapText("取消");
  EXPECT_FALSE(bar->textField()->isEditing());
  EXPECT_GT(bar->textField()->width(), 300);
}

TEST(WheelPicker, StopsAtARowHoweverItIsTurned) {
  ScreenDriver phone;
  auto delegate = std::make_shared<WheelPickerDelegate>();
  std::vector<int> chosen;
  delegate->numberOfRows = [](WheelPicker&, int) { return 24; };
  delegate->titleForRow = [](WheelPicker&, int, int row) { return QString::number(row); };
  delegate->didSelectRow = [&](WheelPicker&, int, int row) { chosen.push_back(row); };
  const auto picker = std::make_shared<WheelPicker>(QRectF(0, 100, 320, 216));
  picker->setDelegate(delegate);
  picker->selectRow(0, 10);
  phone.show(picker);
  EXPECT_EQ(picker->selectedRow(0), 10);
  EXPECT_TRUE(chosen.empty()) << "only the user's choice is reported";

  phone.drag({160, 220}, {160, 150}, 0.3);
  phone.advance(3);
  ASSERT_EQ(chosen.size(), 1U);
  EXPECT_GT(chosen[0], 11);
  EXPECT_EQ(picker->selectedRow(0), chosen[0]);
  phone.tap({160, 208 + 34});
  EXPECT_EQ(picker->selectedRow(0), chosen[0] + 1) << "a tap chooses a row, also for who confirms at once";
  phone.advance(1);
  EXPECT_EQ(picker->selectedRow(0), chosen[0] + 1);
  EXPECT_EQ(chosen.size(), 2U);
  phone.drag({160, 150}, {160, 310}, 0.1);
  phone.advance(5);
  EXPECT_EQ(picker->selectedRow(0), chosen.back());
  picker->selectRow(0, 10);
  phone.wheel({160, 208}, {0, -60});
  phone.advance(1);
  EXPECT_EQ(picker->selectedRow(0), 11) << "a notch of the mouse wheel turns one row";
  picker->selectRow(0, 99);
  EXPECT_EQ(picker->selectedRow(0), 23);
}
