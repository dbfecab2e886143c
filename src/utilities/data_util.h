#pragma once

#include "platform/views/tree/image.h"

#include <QString>

// One entry of the contact settings, as the server takes it.
struct ContactConf {
  qint64 value = 0;
  int position = 0;
  bool operator==(const ContactConf&) const = default;
};

// Helpers for the whole program: validation, settings, the pattern lock and file icons. Any thread.
class DataUtil {
 public:
  // Now, in whole seconds since 1970.
  static qint64 getSecondsFromCurrentDate();
  // "wifi", "wan" for a mobile network, null without any.
  static QString getCurrentNet();

  // See pinyin.h.
  static QString getPinyinLetter(const QString& text);
  static QString getFirstPinyinLetter(const QString& name);

  // Whether the text is a mail address as accounts have them, Chinese letters included.
  static bool validateEmailUsernamePattern(const QString& text);
  // The digits of a mobile number, which may come in groups: "+86 139 0000 1234". Empty for anything else.
  static QString mobileNumber(const QString& text);
  // Positions 3 and 4 count in minutes and are given in hours.
  static ContactConf createContactConf(qint64 value, int position);

  // "on", "off" or null; only "on" switches the pattern lock on.
  static QString getOpenGesturesPassword();
  // The lock pattern, two digits a dot. A null argument gives null; any other gives the same answer.
  static QString getGesturesPassword(const QString& name);
  static void clearGesturesFromKeyChain();

  enum FileType { kDocument = 0, kPicture = 1, kVideo = 2, kMusic = 3, kOther = 4 };
  // The icon of a file with this upper-case extension, the same under every skin; null for an unknown kind.
  static Image getUIImageWithExtenstion(const QString& extension, int type);
};

// Where the pattern lock keeps its state.
inline const QString kKeychainService = "com.qxr.yarrowennW";
inline const QString kOpenGesturesPasswordKey = "C3934F9150CE21B3D778627B343831FA";
inline const QString kGesturesPasswordKey = "25275B6C3B1901358EC69FDC2A6D9DB3";
