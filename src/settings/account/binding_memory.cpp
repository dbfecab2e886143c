#include "settings/account/binding_memory.h"

#include "api/accountx.h"
#include "api/singleton_object.h"
#include "platform/base/clock.h"
#include "platform/base/user_defaults.h"
#include "utilities/dates.h"

#include <cmath>

namespace binding_memory {
namespace {

constexpr char kEmail[] = "ZiZhuZhuCeEmail";
constexpr char kReminded[] = "ZiZhuZhuCeBinding";
constexpr char kCodeCount[] = "kZiZhuZhuCeBindPhoneCountKey";
constexpr char kResend[] = "kZiZhuZhuCeRebindEmailKey";
constexpr int kCodesPerDay = 3;

QString keyOf(const char* name) { return QString(name) + '-' + Accountx::currentAccount()->account(); }

QVariant stored(const char* name) { return UserDefaults::standard().value(keyOf(name)); }

void store(const char* name, const QVariant& value) { UserDefaults::standard().set(keyOf(name), value); }

QString today() { return dates::stringWithFormat(Clock::shared().since1970(), "yyyy-MM-dd"); }

int codesOfToday() {
  const QVariantMap counter = stored(kCodeCount).toMap();
  return counter["date"] == today() ? counter["count"].toInt() : 0;
}

}  // namespace

QString awaitedEmail() { return stored(kEmail).toString(); }
void setAwaitedEmail(const QString& address) { store(kEmail, address.isNull() ? QVariant() : address); }

bool mayRequestCode() { return codesOfToday() < kCodesPerDay; }
void countCodeRequest() { store(kCodeCount, QVariantMap{{"date", today()}, {"count", codesOfToday() + 1}}); }

int resendSeconds() {
  const QStringList parts = SingletonObject::sendDateDic().value(keyOf(kResend)).toString().split("||");
  const auto then = dates::dateFromString(parts.first());
  if (!then) return 0;
  return std::max(0, parts.last().toInt() - int(std::abs(Clock::shared().since1970() - *then)));
}

void setResendSeconds(int seconds) {
  const QString now = dates::stringWithFormat(Clock::shared().since1970(), dates::kFullFormat);
  SingletonObject::sendDateDic().set(keyOf(kResend), now + "||" + QString::number(seconds));
}

bool wasReminded() { return stored(kReminded).toInt() >= 1; }
void setReminded() { store(kReminded, 1); }

}  // namespace binding_memory
