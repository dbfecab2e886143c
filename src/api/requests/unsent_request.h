#pragma once

#include <functional>
#include <QString>

// Posted on the main thread when a request to the message server that has a transaction id was refused by the
// session or given up. The object is that id.
inline const QString kRequestNotSent = "kRequestNotSent";

// The failure block, if any, and then that notice.
std::function<void()> tellingOfUnsent(quint32 transid, std::function<void()> fail);
