#pragma once

#include <functional>
#include <QImage>

class ViewController;

// Lets the user bring one picture, as a background for instance. One of the library is shown large and has to
// be confirmed; one of the camera counts at once, and is kept in the library as well. Main thread.
namespace picture_choice {

// Gets the picture within 960 x 960, and the path of the library's file, which is empty from the camera.
using Chosen = std::function<void(const QImage& picture, const QString& path)>;

// `chosen` is called while the picker goes, and not after a cancel. An alert tells when there is no camera to
// be had.
void present(ViewController& over, bool isFromCamera, Chosen chosen);

}  // namespace picture_choice
