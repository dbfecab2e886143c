#include "utilities/data_util.h"

#include "platform/base/clock.h"
#include "platform/base/keychain.h"
#include "platform/base/reachability.h"
#include "platform/base/user_defaults.h"
#include "utilities/images.h"
#include "utilities/pinyin.h"

#include <QHash>
#include <QRegularExpression>

qint64 DataUtil::getSecondsFromCurrentDate() { return qint64(Clock::shared().since1970()); }

QString DataUtil::getCurrentNet() {
  switch (Reachability::kind()) {
    case NetworkKind::kWifi:
      return "wifi";
    case NetworkKind::kMobile:
      return "wan";
    case NetworkKind::kNone:
      break;
  }
  return {};
}

QString DataUtil::getPinyinLetter(const QString& text) { return pinyin::lettersOf(text); }
QString DataUtil::getFirstPinyinLetter(const QString& name) { return pinyin::firstLetterOf(name); }

bool DataUtil::validateEmailUsernamePattern(const QString& text) {
  static const QRegularExpression address(
      R"(^[&~#$*%\x{4e00}-\x{9fa5}_0-9a-z\-\.\/\\]+@([\x{4e00}-\x{9fa5}\-a-z0-9]+\.){1,5}[\x{4e00}-\x{9fa5}a-z]+\z)",
      QRegularExpression::CaseInsensitiveOption);
  return text.size() <= 256 && address.match(text).hasMatch();
}

QString DataUtil::mobileNumber(const QString& text) {
  static const QRegularExpression grouping(R"([\s\p{Pd}])");
  static const QRegularExpression number(R"(\A(?:\+86)?([0-9]{11})\z)");
  return number.match(QString(text).remove(grouping)).captured(1);
}

ContactConf DataUtil::createContactConf(qint64 value, int position) {
  switch (position) {
    case 0:
    case 1:
    case 2:
    case 5:
    case 12:
      return {value, position};
    case 3:
    case 4:
      return {value * 60, position};
    default:
      return {};
  }
}

QString DataUtil::getOpenGesturesPassword() {
  return UserDefaults::standard().text(kOpenGesturesPasswordKey);
}

QString DataUtil::getGesturesPassword(const QString& name) {
  return name.isNull() ? QString() : Keychain::shared().text(kKeychainService, kGesturesPasswordKey);
}

void DataUtil::clearGesturesFromKeyChain() {
  Keychain::shared().remove(kKeychainService, kGesturesPasswordKey);
}

Image DataUtil::getUIImageWithExtenstion(const QString& extension, int type) {
  static const QHash<QString, QString> documents{{"DOC", "03"}, {"DOCX", "03"}, {"XLS", "06"}, {"XLSX", "07"},
                                                 {"PPT", "08"}, {"PPTX", "08"}, {"PPS", "09"}, {"TXT", "02"},
                                                 {"PDF", "01"}, {"WPS", "10"},  {"ET", "11"},  {"DPS", "12"}};
  static const QHash<QString, QString> others{{"ZIP", "04"}, {"RAR", "05"}};
  const auto icon = [](const QString& number) {
    return images::pngImageNamed("blue122/File_icon_" + number);
  };
  switch (type) {
    case kDocument:
      return icon(documents.value(extension, "00"));
    case kPicture:
      return icon("13");
    case kVideo:
      return icon("14");
    case kMusic:
      return icon("15");
    case kOther:
      return icon(others.value(extension, "00"));
    default:
      return {};
  }
}
