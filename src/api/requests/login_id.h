#pragma once

#include <QtGlobal>

// By this number a server tells a login packet that comes again from a new login: the time in whole seconds,
// but never the same twice. Any thread.
quint32 newLoginId();
