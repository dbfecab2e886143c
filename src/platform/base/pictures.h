#pragma once

#include <QImage>
#include <QSizeF>
#include <QString>
#include <QStringList>

// The program's own pictures, by the names that screens use. Any thread may ask; what has been drawn is kept.
//
// "blue122/x", "green122/x", "pink122/x" and "purple122/x" are one picture in the colour of that skin; a name
// without a folder is the blue one. ".png", "@2x" and "@3x" behind a name change nothing. How pictures are
// made stands in resources/README.md.
namespace pictures {

// The picture with `scale` pixels a point (its device pixel ratio); none when there is none of that name. Ask
// for a higher scale to show it larger than it is.
QImage named(const QString& name, double scale = 2);

// How many points it is large, without drawing it; empty when there is none of that name.
QSizeF sizeOf(const QString& name);

// The file of an animated picture ("blue122/dialogue_voice_L@2x.gif"), for QMovie and QFile; empty when there
// is none.
QString animationPath(const QString& name);

// Every picture that can be named, without skin folders.
QStringList allNames();

}  // namespace pictures
