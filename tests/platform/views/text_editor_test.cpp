#include "platform/views/editing/text_editor.h"

#include "platform/views/text/emoji.h"

#include <gtest/gtest.h>

#include <QInputMethodEvent>

namespace {

using Unit = TextEditor::Unit;

void compose(TextEditor& editor, const QString& preedit) {
  editor.handle(QInputMethodEvent(preedit, {{QInputMethodEvent::Cursor, int(preedit.size()), 1, {}}}));
}

void commit(TextEditor& editor, const QString& text) {
  QInputMethodEvent event;
  event.setCommitString(text);
  editor.handle(event);
}

// A mention ("@Ann ") that goes as a whole, the way a chat guards it.
struct Mention {
  TextEditor& editor;
  TextRange range;
  int hits = 0;

  explicit Mention(TextEditor& edited) : editor(edited) {
    editor.setText("请 @Ann 看一下");
    range = {2, 5};
    editor.mayChange = [this](TextRange changed, const QString& with) {
      const bool isInside = changed.location > range.location && changed.location < range.end();
      if (!changed.intersects(range) && !(isInside && !with.isEmpty())) return true;
      ++hits;
      const TextRange all = changed.united(range);
      range = {};
      editor.setText(QString(editor.text()).replace(all.location, all.length, with));
      editor.setSelection({all.location + int(with.size()), 0});
      return false;
    };
  }
};

}  // namespace

TEST(TextEditor, EveryEditPassesTheGateOnce) {
  struct Case {
    const char* name;
    std::function<void(TextEditor&)> act;
    TextRange range;
    QString with;
  };
  const Case cases[] = {
      {"typing", [](TextEditor& e) { e.insert("x"); }, {3, 0}, "x"},
      {"backspace", [](TextEditor& e) { e.erase(Unit::kCharacter, false); }, {2, 1}, ""},
      {"delete", [](TextEditor& e) { e.erase(Unit::kCharacter, true); }, {3, 1}, ""},
      {"delete word", [](TextEditor& e) { e.erase(Unit::kWord, false); }, {0, 3}, ""},
      {"paste over a selection",
       [](TextEditor& e) {
         e.setSelection({1, 4}), e.insert("a\r\nb");
       },
       {1, 4},
       "a\nb"},
      {"commit", [](TextEditor& e) { commit(e, "你好"); }, {3, 0}, "你好"},
      {"commit over a selection",
       [](TextEditor& e) {
         e.setSelection({0, 3}), commit(e, "你");
       },
       {0, 3},
       "你"},
      {"reconversion",
       [](TextEditor& e) {
         QInputMethodEvent event;
         event.setCommitString("是", -2, 2);
         e.handle(event);
       },
       {1, 2},
       "是"},
  };
  for (const Case& each : cases) {
    for (const bool isAllowed : {true, false}) {
      SCOPED_TRACE(std::string(each.name) + (isAllowed ? ", allowed" : ", refused"));
      TextEditor editor;
      editor.setText("one two");
      editor.setSelection({3, 0});
      int asked = 0, changes = 0;
      TextRange selected;
      editor.textChanged = [&] { ++changes; };
      editor.mayChange = [&](TextRange range, const QString& with) {
        ++asked;
        EXPECT_EQ(range, each.range);
        EXPECT_EQ(with, each.with);
        EXPECT_EQ(editor.text(), "one two") << "asked before anything happens";
        selected = editor.selection();
        return isAllowed;
      };
      each.act(editor);
      EXPECT_EQ(asked, 1);
      EXPECT_EQ(changes, isAllowed ? 1 : 0);
      const QString changed = QString("one two").replace(each.range.location, each.range.length, each.with);
      EXPECT_EQ(editor.text(), isAllowed ? changed : "one two");
      EXPECT_EQ(editor.selection(),
                isAllowed ? TextRange(each.range.location + int(each.with.size()), 0) : selected);
    }
  }
}

TEST(TextEditor, ComposingLeavesTheTextAloneUntilTheCommit) {
  TextEditor editor;
  editor.setText("周一开会");
  editor.setSelection({2, 2});
  int asked = 0;
  editor.mayChange = [&](TextRange, const QString&) { return ++asked > 0; };
  const double width = editor.layout().size().width();

  compose(editor, "xiuxi");
  EXPECT_TRUE(editor.isComposing());
  EXPECT_EQ(editor.text(), "周一开会");
  EXPECT_EQ(asked, 0);
  EXPECT_NE(editor.layout().size().width(), width) << "the letters are seen, in place of the selection";
  EXPECT_NEAR(editor.caretRect().x(), editor.layout().size().width(), 0.1);

  compose(editor, "");
  EXPECT_FALSE(editor.isComposing());
  EXPECT_EQ(editor.selection(), (TextRange{2, 2})) << "given up: nothing is lost";

  compose(editor, "xiuxi");
  commit(editor, "休息");
  EXPECT_EQ(editor.text(), "周一休息");
  EXPECT_FALSE(editor.isComposing());
  EXPECT_EQ(asked, 1);

  editor.setText("周一\n开会");
  editor.setSelection({1, 0});
  compose(editor, "xiawu");
  editor.move(Unit::kLine, true, false);
  EXPECT_EQ(editor.caret(), 2) << "the end of its line, without the letters";
}

TEST(TextEditor, AMentionGoesAsAWholeHoweverItIsHit) {
  struct Case {
    const char* name;
    std::function<void(TextEditor&)> act;
    QString left;
  };
  const Case cases[] = {
      {"backspace on its blank",
       [](TextEditor& e) {
         e.setSelection({7, 0}), e.erase(Unit::kCharacter, false);
       },
       "请 看一下"},
      {"paste into it",
       [](TextEditor& e) {
         e.setSelection({4, 0}), e.insert("abc");
       },
       "请 abc看一下"},
      {"cut across it",
       [](TextEditor& e) {
         e.setSelection({5, 3}), e.erase(Unit::kCharacter, false);
       },
       "请 一下"},
      {"commit into it",
       [](TextEditor& e) {
         e.setSelection({4, 0}), compose(e, "ni"), commit(e, "你");
       },
       "请 你看一下"},
  };
  for (const Case& each : cases) {
    SCOPED_TRACE(each.name);
    TextEditor editor;
    Mention mention(editor);
    each.act(editor);
    EXPECT_EQ(mention.hits, 1);
    EXPECT_EQ(editor.text(), each.left);
    EXPECT_FALSE(editor.undo()) << "what was changed by the guard can't come back half";
  }

  // Undo takes the mention away that was typed around, and is noticed as well.
  TextEditor editor;
  editor.insert("@Ann ");
  editor.mayChange = [&](TextRange range, const QString& with) {
    EXPECT_EQ(range, (TextRange{0, 5}));
    EXPECT_EQ(with, "");
    return false;
  };
  EXPECT_FALSE(editor.undo());
  EXPECT_EQ(editor.text(), "@Ann ");
  EXPECT_TRUE(editor.canUndo());
}

TEST(TextEditor, UndoesWhatWasTypedInOneGoAndDoesItAgain) {
  TextEditor editor;
  for (const char* key : {"a", "b", "c"}) editor.insert(key);
  editor.insert("longer");
  editor.erase(Unit::kCharacter, false);
  editor.erase(Unit::kCharacter, false);
  EXPECT_EQ(editor.text(), "abclong");
  editor.undo();
  EXPECT_EQ(editor.text(), "abclonger");
  editor.undo();
  EXPECT_EQ(editor.text(), "abc");
  editor.redo();
  EXPECT_EQ(editor.text(), "abclonger");
  editor.undo();
  editor.undo();
  EXPECT_EQ(editor.text(), "");
  editor.insert("x");
  EXPECT_FALSE(editor.redo()) << "another way was taken";

  // The program's own edits ask nobody, and are steps like any other.
  editor.mayChange = [](TextRange, const QString&) { return false; };
  editor.replace({0, 1}, "yz");
  EXPECT_EQ(editor.text(), "yz");
  EXPECT_EQ(editor.caret(), 2);
  editor.mayChange = nullptr;
  editor.undo();
  EXPECT_EQ(editor.text(), "x");

  // A wrong word is taken back without all that was written before it.
  editor.setText("");
  for (const char* chosen : {"我们今天", "开会"}) commit(editor, chosen);
  for (const char* key : {"o", "k", " ", "b", "y", "e"}) editor.insert(key);
  for (const char* left : {"我们今天开会ok ", "我们今天开会", "我们今天", ""}) {
    editor.undo();
    EXPECT_EQ(editor.text(), left);
  }
}

TEST(TextEditor, MovesByWhatIsSeen) {
  TextEditor editor;
  editor.setFont(Font::system(10));
  editor.setWidth(41);
  editor.setText("一二👍🏽三四五六七八");
  editor.setSelection({2, 0});
  editor.move(Unit::kCharacter, true, false);
  EXPECT_EQ(editor.caret(), 6) << "over the whole emoji";
  editor.erase(Unit::kCharacter, false);
  EXPECT_EQ(editor.text(), "一二三四五六七八");
  editor.move(Unit::kLine, true, false);
  EXPECT_EQ(editor.caret(), 4);
  EXPECT_EQ(editor.caretRect().y(), 0) << "the end of a wrapped line, not the beginning of the next";
  editor.moveLine(1, false);
  EXPECT_EQ(editor.caret(), 8);
  editor.setSelection({5, 0});
  editor.moveLine(-1, true);
  EXPECT_EQ(editor.selection(), (TextRange{1, 4}));
  editor.setSelection({3, 99});
  EXPECT_EQ(editor.selection(), (TextRange{3, 5}));
}

TEST(TextEditor, DeletesOneCharacterAtATimeWhateverStandsBeforeIt) {
  for (const QStringList& characters : {QStringList{"👍", "🇨🇳"},
                                        {"🙏", "🇨🇳", "🇯🇵", "🇨🇳"},
                                        {"旗", "🇨🇳", "👍🏽", "🇯🇵", "a"},
                                        {"👨‍👩‍👧", "1️⃣", "🇨🇳", "❤️"},
                                        {"ย", "👍", "👩🏽‍💻", "❤️‍🔥", "1️⃣"},
                                        {"བ", "🙏🏽", "🇨🇳", "🇯🇵", "🏴󠁧󠁢󠁥󠁮󠁧󠁿"}}) {
    TextEditor editor;
    editor.setText(characters.join(QString()));
    EXPECT_EQ(emoji::ranges(editor.text()).size(), std::ranges::count_if(characters, [](const QString& each) {
                return !each.front().isLetter();
              }));
    for (auto left = characters; !left.isEmpty();) {
      left.removeLast();
      editor.erase(Unit::kCharacter, false);
      EXPECT_EQ(editor.text(), left.join(QString())) << characters.join(' ').toStdString();
    }
  }
}

TEST(TextEditor, TakesWhateverIsPasted) {
  TextEditor editor;
  editor.insert(QString("a%1b\x1b%2c\td").arg(QChar(0)).arg(QChar(QChar::LineSeparator)));
  EXPECT_EQ(editor.text(), "ab\nc\td");
  editor.setText("");
  editor.insert("a line\vbroken by an office program\fand the next page");
  EXPECT_EQ(editor.text(), "a line\nbroken by an office program\nand the next page");
  editor.setText("");
  editor.setMultiline(false);
  editor.insert("one\r\ntwo\r\n");  // a password with a blank behind it would be another
  EXPECT_EQ(editor.text(), "one two");
  editor.setText("");
  editor.insert(u"\u202d138 0013\u200b 8000\u202c می\u200cخواهم 👨\u200d👩"_qs);
  EXPECT_EQ(editor.text(), u"138 0013 8000 می\u200cخواهم 👨\u200d👩"_qs) << "what nobody sees finds nobody";

  editor.setText("");
  editor.paste("x" + QString("😀").repeated(1'000'000));
  EXPECT_LE(editor.text().size(), 100'000) << "a whole log, copied by mistake";
  EXPECT_TRUE(editor.text().endsWith("😀"));

  editor.setText("");
  editor.setSecure(true);
  editor.paste(u"\t\u200b\u3000my word\u00a0 \r\n"_qs);
  EXPECT_EQ(editor.text(), "my word") << "a password from a mail, with what stood beside it";
  editor.insert(" ");
  EXPECT_EQ(editor.text(), "my word ") << "typed";
}

TEST(TextEditor, WhatALimitTakesComesBackWithTheChangeThatWentBeyondIt) {
  TextEditor editor;
  editor.textChanged = [&editor] { editor.shorten(8); };
  editor.insert("ends 😀");
  const auto at = [&editor](int caret, const QString& text) {
    editor.setSelection({caret, 0});
    editor.insert(text);
  };
  const std::function<void()> changes[] = {
      [&] { at(2, "pasted"); },                     // takes the end along
      [&] { at(8, "x"), at(8, "y"), at(8, "z"); },  // has no room, and is no step
      [&] { at(1, "t"); },                          // typed before what the paste has left
      [&] { at(8, "more"); },                       // nor is this
      [&] {
        editor.replace({0, 8}, "123456 😀😀");
      },
  };
  QStringList texts{editor.text()};
  for (const auto& change : changes) {
    change();
    editor.shorten(8);
    if (editor.text() != texts.last()) texts << editor.text();
  }
  EXPECT_EQ(texts, (QStringList{"ends 😀", "enpasted", "etnpaste", "123456 "}));
  for (auto text = texts.crbegin() + 1; text != texts.crend(); ++text) {
    EXPECT_TRUE(editor.undo());
    EXPECT_EQ(editor.text(), *text);
  }
  for (auto text = texts.cbegin() + 1; text != texts.cend(); ++text) {
    EXPECT_TRUE(editor.redo());
    EXPECT_EQ(editor.text(), *text);
  }
}
