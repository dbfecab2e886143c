#pragma once

#include "api/registrations.h"
#include "api/scanner.h"

#include <functional>
#include <memory>
#include <QList>
#include <QStringList>

class BaseChat;
struct ContactPicker;
class CustomGroup;
struct DepartmentPicker;
class LoginCodeOperation;
class Person;
class PublicGroupChat;
class ViewController;

// How screens open each other without knowing each other. The room that has a screen registers it at launch:
//
//   router::openChatWithPerson.with([](Person* person) { return ChatViewController::withPerson(person); });
//
// and any other opens it with router::openChatWithPerson(person). Main thread.
namespace router {

// Pushes the screen on the navigation stack that the user sees; without one it does nothing.
void push(const std::shared_ptr<ViewController>& screen, bool animated = true);

template <class... Arguments>
class Route {
 public:
  using Maker = std::function<std::shared_ptr<ViewController>(Arguments...)>;

  explicit Route(const std::source_location& place = std::source_location::current()) {
    registrations::declare(place, [this] { return maker_ || opener_; });
  }

  void with(Maker maker) {
    maker_ = std::move(maker);
    opener_ = nullptr;
  }
  // For a screen that is not simply pushed: it is presented, or comes only after some work. Nobody can make()
  // such a one.
  void openedBy(std::function<void(Arguments...)> opener) { opener_ = std::move(opener); }
  // Makes the screen for a caller that shows it in its own way.
  std::shared_ptr<ViewController> make(Arguments... arguments) const {
    return maker_ ? maker_(arguments...) : nullptr;
  }
  void operator()(Arguments... arguments) const {
    opener_ ? opener_(arguments...) : push(make(arguments...));
  }

 private:
  Maker maker_;
  std::function<void(Arguments...)> opener_;
};

// The tabs.
inline Route<> conversations;
inline Route<> contacts;
inline Route<> more;

// A conversation, or a message of it to be shown. One where the user can't write any more opens as history.
inline Route<BaseChat*> openChat;
inline Route<BaseChat*> openHistory;
inline Route<BaseChat*> openMembers;  // of a conversation
inline Route<qint16> openCategory;    // all items of a RecentChatType
inline Route<BaseChat*> openItem;     // a single one: a broadcast, a notice, a mail, the team's articles
// The history as the information screen opens it, with the chat screen that lies below.
inline Route<BaseChat*, std::shared_ptr<ViewController>> openChatLog;
// Of a conversation and the contact group that it was opened from, if any; without both, of all chats.
inline Route<BaseChat*, CustomGroup*> openChatBackground;
inline Route<> publicGroupChatInfo;         // for ChatInfoManageControllerFactory
inline Route<> openMyComputer;              // the chat with the own computer
inline Route<> openDesktopClient;           // what the user's computer may do while it is signed in
inline Route<BaseChat*> openSystemMessage;  // a SysChat
inline Route<BaseChat*> forwardMessage;     // asks where to
inline Route<QString> forwardText;
inline Route<QString, double> forwardPicture;  // its file, and how far it is turned clockwise, in radians
inline Route<QString> previewFile;             // its full path
// The user's folders; the file that is chosen goes to this chat screen.
inline Route<std::shared_ptr<ViewController>> chooseFileForChat;
inline Route<> manageEmoticons;  // the user's own
inline Route<Person*> openChatWithPerson;
inline Route<const QList<Person*>&> openChatWithPersons;  // a new one
inline Route<Person*> openPersonCard;
// With the seven fields of a scanned card; without any for somebody who counts as a friend.
inline Route<Person*, const QStringList&> openScannedCard;
// The card that answers a friend request; the item is a ValidationChatDetail.
inline Route<Person*, BaseChat*> openValidationCard;
inline Route<Person*> openAddFriend;        // asks for the text of a friend request
inline Route<Person*> openMoreInformation;  // the further fields of a profile, from a card
inline Route<Person*> chooseBusinessCard;   // to be sent to this partner of a chat
// Choosing people and departments: ui_kit/people/contact_picker.h.
inline Route<const ContactPicker&> pickContacts;
inline Route<const DepartmentPicker&> pickDepartments;
inline Route<PublicGroupChat*> openPublicGroup;   // its profile, without the button to join it
inline Route<CustomGroup*> openCustomGroup;       // its members
inline Route<const QList<Person*>&> openPersons;  // a plain list of them
// Asks for a name and makes the contact group at the server; the block gets its id and takes the screen away.
inline Route<std::function<void(quint32)>> createCustomGroup;
inline Route<> openNewBroadcast;
inline Route<> openFeed;
inline Route<Person*> openPersonFeed;
inline Route<BaseChat*, QString> openFoundBroadcast;  // with the words that were searched for
inline Route<QString> openWebPage;                    // at this address
// Its address, its title, and whether the page may put its own in the place of that.
inline Route<QString, QString, bool> openTitledWebPage;
// It hands each text to the handler; see ui_kit/scanning/scanned_text.h.
inline Route<ScanHandler, ScanEntrance> openScanner;
inline Route<QString> openScanResult;  // a text that means nothing here
// A scanned code of a computer's login page was accepted.
inline Route<std::shared_ptr<LoginCodeOperation>> openCodeLoginConfirm;

// What the More tab leads to.
inline Route<> openMyInformation;
inline Route<> openMailBox;
inline Route<> openMessageManager;
inline Route<> openSystemSetting;
inline Route<> openMessageNotice;
inline Route<> openSafeAndSecret;
inline Route<> openMyFolder;
inline Route<> openFunctions;
inline Route<> openAbout;
inline Route<> openMyQRCodeCard;
inline Route<> openCleanUp;
inline Route<> openMutedChats;
// Invites the user to bind a number or an address, over that screen, if it is time to.
inline Route<ViewController&> remindOfBinding;

// Covers everything until the user has drawn the lock pattern.
inline Route<> lockScreen;

}  // namespace router
