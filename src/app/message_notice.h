#pragma once

class BaseChat;

// The notice of the desktop that takes the place of a phone's push: it names who has written, or the group,
// and, where the user allows it, the text. A click brings the program back with the conversation open. Main
// thread.
namespace message_notice {

void show(const BaseChat& chat);

}  // namespace message_notice
