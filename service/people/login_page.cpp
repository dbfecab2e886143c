#include "service/people/login_page.h"

#include "api/records/login_code.h"
#include "utilities/digests.h"

namespace {

enum Status : quint32 { kAccepted = 0, kExpired = 1, kFailed = 2 };

template <class Record>
QByteArray answerWith(Status status) {
  Record answer;
  answer.setCmd(Record::kCmd);
  answer.status = status;
  return answer.toData();
}

}  // namespace

QString LoginPage::text(quint16 port) const {
  const QStringList fields{code, "2130706433", QString::number(port)};  // 127.0.0.1
  return "YarrowenWLogin_" + fields.join('_') + '_' + digests::md5(fields.join(QString()) + kSalt).toLower();
}

bool LoginPage::receive(const QByteArray& datagram, const Answer& answer) const {
  const auto header = Messagex::fastParseWithData(datagram);
  if (!header) return false;
  if (LoginCode shown; header->mCmd == LoginCode::kCmd && shown.parseWithData(datagram)) {
    answer(answerWith<LoginCodeAnswer>(shown.code == code ? kAccepted : kExpired)
               .leftJustified(LoginCodeAnswer::kLength, '\0'));
    return true;
  }
  if (LoginCodeConfirm agreed; header->mCmd == LoginCodeConfirm::kCmd && agreed.parseWithData(datagram)) {
    const Status status = agreed.code != code                       ? kExpired
                          : signIn(agreed.personId, agreed.account) ? kAccepted
                                                                    : kFailed;
    answer(answerWith<LoginCodeConfirmAnswer>(status));
    return true;
  }
  return false;
}
