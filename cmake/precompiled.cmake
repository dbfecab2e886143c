# Two precompiled headers serve all targets: one for the program, one for tests. They hold nothing of our own, so
# they are made once and no change of ours makes them stale.
set(YARROWEN_COMMON_HEADERS
    <algorithm> <array> <atomic> <cmath> <condition_variable> <deque> <functional> <map> <memory> <mutex> <optional>
    <set> <string> <thread> <unordered_map> <unordered_set> <variant> <vector>
    <QByteArray> <QColor> <QCoreApplication> <QDateTime> <QDir> <QFile> <QFileInfo> <QHash> <QImage> <QJsonArray>
    <QJsonObject> <QKeyEvent> <QList> <QPainter> <QPainterPath> <QRegularExpression> <QSet> <QString> <QStringList>
    <QUrl> <QVariant>)

# yarrowen_precompiled_header(NAME [HEADER...])
function(yarrowen_precompiled_header name)
  file(CONFIGURE OUTPUT ${name}.cpp CONTENT "")
  add_library(${name} OBJECT ${CMAKE_CURRENT_BINARY_DIR}/${name}.cpp)
  target_link_libraries(${name} PRIVATE Qt6::Gui)
  target_precompile_headers(${name} PRIVATE ${YARROWEN_COMMON_HEADERS} ${ARGN})
endfunction()

# yarrowen_precompile(TARGET [NAME]): the target uses the program's header, or the one named.
function(yarrowen_precompile target)
  list(APPEND ARGN common_headers)
  list(GET ARGN 0 header)
  target_precompile_headers(${target} REUSE_FROM ${header})
endfunction()

yarrowen_precompiled_header(common_headers)
