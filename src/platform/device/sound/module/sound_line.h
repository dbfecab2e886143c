#pragma once

#include <memory>

// Owns a QAudioSink or a QAudioSource. Their destructors run the event loop: anything could happen in the
// middle of the caller, and a sink that was still playing would feed the stream that it has just closed.
struct SoundLineEnd {
  void operator()(auto* line) const {
    line->stop();
    line->deleteLater();
  }
};

template <class Line>
using SoundLine = std::unique_ptr<Line, SoundLineEnd>;
