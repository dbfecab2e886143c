#pragma once

#include <functional>
#include <QString>

struct LabelLink;

// What a tapped phone number, mail address or web address offers, wherever it stands.
namespace link_offer {

// `text` is the one in which the link stands: an address is copied as it is written there.
// `visit` opens a web address in another way than the usual one.
void show(const LabelLink& link, const QString& text, const std::function<void(const QString&)>& visit = {});

// Both go to the desktop; where it has no program for that, the user is told.
void call(const QString& number);
void writeShortMessage(const QString& number);

}  // namespace link_offer
