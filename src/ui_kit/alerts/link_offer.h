#pragma once

#include <QString>

struct LabelLink;

// What a tapped phone number, mail address or web address offers, wherever it stands.
namespace link_offer {

// `text` is the one in which the link stands: an address is copied as it is written there.
void show(const LabelLink& link, const QString& text);

}  // namespace link_offer
