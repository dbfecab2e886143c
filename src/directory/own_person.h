#pragma once

#include <QtGlobal>

class SaveContext;

// The signed-in user's own person, as sessions and logins change it. Everybody sees the change at once, and
// the store has it a moment later. Main thread.
namespace own_person {

// As Person::state().
void setPresence(qint16 state);
void setMayWrite(bool mayWrite);

// For a save that goes by the presence: the last change may still be on its way to the store.
void storePresence(SaveContext& save);

// What every change of the presence does beside storing it. Any thread.
void notePresence(qint16 state, qint64 personId);

}  // namespace own_person
