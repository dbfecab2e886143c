#pragma once

#include <functional>
#include <QImage>

class ViewController;

// Lets the user bring one picture, as a background for instance. One of the library is shown large and has to
// be confirmed; one of the camera counts at once, and is kept in the library as well. Main thread.
namespace picture_choice {

// `chosen` gets it within 960 x 960, while the picker goes; nothing after a cancel. An alert tells when there
// is no camera to be had.
void present(ViewController& over, bool isFromCamera, std::function<void(const QImage&)> chosen);

}  // namespace picture_choice
