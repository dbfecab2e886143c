#pragma once

#include <QString>

// The folder for the temporary files of all services in this program. It goes when the program ends; that of
// one that was killed goes when the program yarrowen-service starts the next time.
namespace passing_folder {

QString path();
// Removes the folders that no program holds any more.
void removeAbandoned();

}  // namespace passing_folder
