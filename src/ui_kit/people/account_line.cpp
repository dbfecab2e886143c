#include "ui_kit/people/account_line.h"

#include "api/accountx.h"
#include "directory/person.h"
#include "utilities/text.h"

namespace {

bool isSelfSignedUp() { return Accountx::currentAccount()->serverMode() == 2; }

}  // namespace

QString accountLineOf(const Person& person) {
  if (!isSelfSignedUp()) return person.account();
  for (const QString& line :
       {person.bindMail(), person.bindPhone(), person.bindNickName(), person.account()}) {
    if (!text::isNullString(line)) return line;
  }
  return "";
}

QString nameWithAccountOf(const Person& person) {
  const QString line = accountLineOf(person);
  return line.isEmpty() && isSelfSignedUp() ? person.name() : QString("%1 (%2)").arg(person.name(), line);
}
