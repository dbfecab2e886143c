#pragma once

#include "api/scanner.h"
#include "api/services/login/login_code_operation.h"
#include "platform/base/site_settings.h"

class Person;

// What the desktop client adds to a login code before it takes the checksum.
inline constexpr SiteSetting kLoginCodeSalt{"loginCodeSalt"};

// What a scanned text means, and what follows from it: a computer's login code begins that login, a link or a
// card of a person opens the card. Main thread.
//
//   ScannedText::openScanner(ScannedText::kConversations);
class ScannedText : public std::enable_shared_from_this<ScannedText> {
 public:
  // Who has opened the scanner.
  enum Opener {
    kConversations,  // any other text is shown as it is; a login code with a wrong checksum is passed over
    kFunctions,      // the same, but such a code is refused with a notice
    kAddContact,     // nothing but persons is accepted
  };

  static void openScanner(Opener opener);
  static ScanHandler handler(Opener opener);

  explicit ScannedText(Opener opener);
  ~ScannedText();

 private:
  void didScan(const std::shared_ptr<Scanner>& scanner, const QString& text);
  void beginLogin(Scanner& scanner, const QStringList& fields);
  void loginCodeStatus(int status);

  const Opener opener_;
  std::weak_ptr<Scanner> scanner_;
  std::shared_ptr<LoginCodeOperation> operation_;
  pLoginCodeDelegate loginAnswers_;
};
