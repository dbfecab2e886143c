#pragma once

#include <QString>

// Where the project lies, for tests that read its files or start its programs.
namespace project_folders {

QString source();
QString build();

}  // namespace project_folders
