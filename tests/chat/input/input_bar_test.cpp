// The bar in which messages are written: its mentions and how tall a text stands in its field.
#include "chat/input/input_bar.h"
#include "directory/person.h"
#include "platform/objects/save_context.h"
#include "store/account_test.h"

#include <QRandomGenerator>

namespace {

const QString kEveryone = "@全体成员 ";

class InputBarTest : public AccountTest {
 protected:
  QString text() const { return bar.inputTextView()->textView()->text(); }

  InputBar bar{QRectF(0, 0, 320, InputBar::restingHeight())};
};

TEST_F(InputBarTest, SendsASpaceForEachMentionAndWhoIsMeant) {
  save([&](SaveContext& save) {
    auto* person = save.create<Person>();
    person->setPersonId(42);
    person->setName("N");
    person->setAccount("n");
  });
  bar.replaceText({}, "ab");
  EXPECT_EQ(bar.realContent(), "ab");
  EXPECT_TRUE(bar.atInfos().isEmpty());

  bar.addAtPersons({main().first<Person>({"personId=42"}), nullptr});
  EXPECT_EQ(text(), "ab@N(n) " + kEveryone);
  EXPECT_EQ(bar.realContent(), "ab  ");
  EXPECT_EQ(bar.atInfos().join("|"), "2,42|3,0");

  bar.clearInputBar();
  EXPECT_EQ(text() + bar.realContent() + bar.atInfos().join("|"), "");
}

TEST_F(InputBarTest, MentionsGoAsAWholeAndFollowTheText) {
  struct Case {
    const char* what;
    TextRange range;
    QString text;
    bool isLeftToTheEditor;
    QString sent, infos;
  };
  // "ab" everyone (2, 6) "cd" everyone (10, 6)
  const Case cases[] = {
      {"backspace behind a mention", {7, 1}, "", false, "abcd ", "4,0"},
      {"typing inside one", {5, 0}, "x", false, "abxcd ", "5,0"},
      {"typing before one", {2, 0}, "xy", true, "abxy cd ", "4,0|7,0"},
      {"typing behind one", {8, 0}, "x", true, "ab xcd ", "2,0|6,0"},
      {"a selection over both", {7, 4}, "x", false, "abx", ""},
      {"deleting what stands before", {0, 2}, "", true, " cd ", "0,0|3,0"},
      {"nothing happens inside one", {5, 0}, "", true, "ab cd ", "2,0|5,0"},
  };
  for (const Case& edit : cases) {
    SCOPED_TRACE(edit.what);
    bar.clearInputBar();
    bar.replaceText({}, "ab");
    bar.addAtPersons({nullptr});
    bar.replaceText({8, 0}, "cd");
    bar.addAtPersons({nullptr});

    const QString before = text();
    ASSERT_EQ(bar.mayChangeText(edit.range, edit.text), edit.isLeftToTheEditor);
    if (edit.isLeftToTheEditor) {
      bar.inputTextView()->textView()->setText(
          QString(before).replace(edit.range.location, edit.range.length, edit.text));
    }
    EXPECT_EQ(bar.realContent(), edit.sent);
    EXPECT_EQ(bar.atInfos().join("|"), edit.infos);
  }
}

TEST_F(InputBarTest, AfterAnyEditsEachMentionIsWholeOrGone) {
  QRandomGenerator random(7);
  for (int step = 0; step < 2000; ++step) {
    if (random.bounded(4) == 0) bar.addAtPersons({nullptr});
    const int start = random.bounded(int(text().size()) + 1);
    const int length = random.bounded(std::min(4, int(text().size()) - start + 1));
    bar.replaceText({start, length}, QString(random.bounded(3), 'x'));
    ASSERT_EQ(bar.realContent(), text().replace(kEveryone, " ")) << step;
    ASSERT_EQ(bar.atInfos().size(), text().count(kEveryone));
  }
}

TEST_F(InputBarTest, TheFieldAppendsOnlyWhatIsAllowedAndMeasuresWithoutTouchingItsText) {
  auto answers = std::make_shared<TextViewDelegate>();
  InputTextView& field = *bar.inputTextView();
  field.setText("a");
  EXPECT_EQ(text(), "");
  answers->shouldChangeText = [](TextView&, TextRange, const QString& text) { return text != "no"; };
  field.setDelegate(answers);
  for (const char* part : {"a", "no", "b"}) field.setText(part);
  EXPECT_EQ(text(), "ab");

  const double line = field.textView()->font().lineHeight();
  for (int lines : {1, 2, 5, 40}) {
    EXPECT_EQ(int(field.contentHeightWithText(QString("字\n").repeated(lines - 1) + "字").height() / line),
              lines);
  }
  EXPECT_EQ(text(), "ab");
}

}  // namespace
