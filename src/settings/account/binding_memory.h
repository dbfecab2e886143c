#pragma once

#include <QString>

// What this device remembers of the bindings of the account that is signed in. Main thread.
namespace binding_memory {

// The address to which a verification mail has gone; null when there is none, and to forget it.
QString awaitedEmail();
void setAwaitedEmail(const QString& address);

// Codes by SMS are counted by the day.
bool mayRequestCode();
void countCodeRequest();

// The seconds until another verification mail may be asked for. They run on while no page counts them, until
// the program ends.
int resendSeconds();
void setResendSeconds(int seconds);

bool wasReminded();
void setReminded();

}  // namespace binding_memory
