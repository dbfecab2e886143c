#include "directory/person.h"
#include "platform/objects/save_context.h"
#include "store/account_test.h"
#include "store/display/display_content_info.h"
#include "support/fuzzer.h"
#include "support/print_qt.h"

namespace {
class AnyMentions : public AccountTest {};
}  // namespace

TEST_F(AnyMentions, StandOnTheNamesInTheTextThatIsShown) {
  save([](SaveContext& save) {
    auto* person = save.create<Person>();
    person->setPersonId(2);
    person->setName("陈默");
  });
  const QString token = "[/:ZAN]";
  Fuzzer fuzzer;
  qsizetype mentions = 0;
  for (int round = Fuzzer::rounds(1500); round > 0 && !HasFailure(); --round) {
    const QString text = fuzzer.text({token, token, " ", "会议"});
    QStringList items;
    // Links stand right only where the list is in the order of the text, as every sender writes it.
    const bool isInOrder = !fuzzer.oneIn(3);
    for (int count = 1 + fuzzer.below(3), place = 0; count > 0; --count) {
      place = (isInOrder ? place : 0) + fuzzer.below(text.size() / 2 + 2);
      const QString item = QString("%1,%2").arg(place).arg(fuzzer.oneOf({2, 2, 2, 0, 9}));
      items << (isInOrder || fuzzer.oneIn(2) ? item : fuzzer.text({",", "2", item}));
    }
    const QString list = items.join('|');
    SCOPED_TRACE((text + " with " + list).toStdString());
    DisplayContentInfo info;
    info.parseForBaseChat(text, list, main());
    if (text.isValidUtf16()) EXPECT_TRUE(info.displayContent.isValidUtf16());
    info.parse(text, list, main());
    ASSERT_EQ(info.atRanges.size(), info.urls.size());
    if (!isInOrder) continue;
    mentions += info.atRanges.size();
    for (const TextRange& range : info.atRanges) {
      ASSERT_GE(range.location, 0);
      EXPECT_EQ(info.emoticonDic->replaceStr.mid(range.location, range.length), "@陈默");
    }
  }
  EXPECT_GT(mentions, 300);
}
