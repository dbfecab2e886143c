#pragma once

#include "platform/base/timer.h"
#include "platform/device/desktop_awake.h"
#include "platform/device/film/film_file.h"
#include "platform/device/frame_view.h"
#include "platform/device/lifetime.h"

class FilmRun;

// All come on the main queue.
struct FilmPlayerDelegate {
  std::function<void()> didBecomeReady;             // the duration is known
  std::function<void(double part)> didLoad;         // of the file; one on the disk is there as a whole
  std::function<void()> bufferDidEmpty;             // a seek has thrown away what was decoded
  std::function<void()> isLikelyToKeepUp;           // it is decoding again
  std::function<void(double seconds)> didProgress;  // every progressInterval while it plays
  std::function<void()> didFinish;                  // the next play() begins at the start
  std::function<void()> didFail;                    // once for a file
};

// Plays a film into a view of the tree, or a sound file. Without a loudspeaker a film is silent and a sound
// file fails. Main thread.
class FilmPlayer {
 public:
  enum class Status { kUnknown = 0, kReadyToPlay = 1, kFailed = 2 };

  FilmPlayer();
  ~FilmPlayer();

  std::weak_ptr<FilmPlayerDelegate> delegate;
  double progressInterval = 1;
  const std::shared_ptr<FrameView>& view() const { return view_; }  // to be placed anywhere

  // In place of what it had; paused at the start.
  void open(const QString& path);
  void close();
  const FilmFacts& facts() const { return facts_; }
  double duration() const { return facts_.duration; }
  double currentTime() const;

  void play();  // as soon as it is ready
  void pause();
  bool isPlaying() const { return isPlaying_; }
  // Exactly there. The completion comes once, later: with false when the player wasn't ready, or another seek
  // or file came in between.
  void seek(double seconds, std::function<void(bool isFinished)> completion = {});

 private:
  void didRead(const std::optional<FilmFacts>& facts);
  bool beginRun();
  void endRun();
  void show(const QImage& frame);
  void fail();
  void endSeek(bool isFinished);

  const std::shared_ptr<FrameView> view_;
  QString path_;
  FilmFacts facts_;
  Status status_ = Status::kUnknown;
  bool isPlaying_ = false;
  std::unique_ptr<FilmRun> run_;  // none after the end
  Lifetime lifetime_;             // of the reading, then of the run
  std::function<void(bool)> seekCompletion_;
  Timer progress_, seekPatience_;
  std::optional<DesktopAwake> awake_;  // while it plays
};
