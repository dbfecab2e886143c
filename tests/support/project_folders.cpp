#include "support/project_folders.h"

QString project_folders::source() { return QStringLiteral(YARROWEN_SOURCE_DIR); }
QString project_folders::build() { return QStringLiteral(YARROWEN_BUILD_DIR); }
