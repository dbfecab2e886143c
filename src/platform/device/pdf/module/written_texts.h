#pragma once

#include <QByteArray>

// Browsers and others only note down what somebody has written on a page or into its form when their own font
// lacks the letters, as with Chinese: whoever shows it is to draw it. The library draws nothing then, and of
// what poppler has drawn it puts each letter on the one before.
namespace written_texts {

// What has to follow the file for these texts to be seen. The fields of its form are notes by then.
QByteArray looks(const QByteArray& pdf);

}  // namespace written_texts
