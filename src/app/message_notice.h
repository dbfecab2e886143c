#pragma once

class BaseChat;
class QString;

// The notice of the desktop that takes the place of a phone's push: it names who has written, or the group,
// and, where the user allows it, the text. A click brings the program back with the conversation open. It
// goes once the message has been read. Main thread.
namespace message_notice {

void show(const BaseChat& chat);
// The user was signed out, and would go on waiting for messages behind other windows. Silent, at any hour,
// and it stays for whoever is not at the computer.
void showLogout(const QString& reason);

}  // namespace message_notice
