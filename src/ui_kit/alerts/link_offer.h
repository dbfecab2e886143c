#pragma once

#include <functional>
#include <QString>

struct LabelLink;

// What a tapped phone number, mail address or web address offers, wherever it stands.
namespace link_offer {

// `text` is the one in which the link stands: an address is copied as it is written there.
// `visit` opens a web address in another way than the usual one.
void show(const LabelLink& link, const QString& text, const std::function<void(const QString&)>& visit = {});

// The address under which the desktop calls ("tel") or writes to ("sms") a number.
QString addressOfNumber(const char* scheme, const QString& number);

}  // namespace link_offer
