#pragma once

#include <functional>
#include <QStringList>
#include <source_location>

// What is declared for the whole program and has to be filled by some room at launch: routes and account
// events. The launch logs what nobody has filled, and a test of the built program reads that log.
namespace registrations {

// Before main(), by objects that last as long as the program.
void declare(const std::source_location& place, std::function<bool()> isFilled);
// Where those are declared that are still empty: "router.h:61".
QStringList missing();

}  // namespace registrations
