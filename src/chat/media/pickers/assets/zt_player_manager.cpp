#include "chat/media/pickers/assets/zt_player_manager.h"

ZT_PlayerManager& ZT_PlayerManager::shareInstance() {
  static auto* const manager = new ZT_PlayerManager;
  return *manager;
}

void ZT_PlayerManager::playWithItem(const QString& path, View& onView,
                                    std::weak_ptr<FilmPlayerDelegate> delegate) {
  resetPlayer();
  player_.delegate = std::move(delegate);
  player_.view()->setFrame(onView.bounds());
  onView.insertSubview(player_.view(), 0);
  player_.open(path);
  player_.play();
}

void ZT_PlayerManager::play() {
  ++wishes_;
  if (player_.view()->superview()) player_.play();
}

void ZT_PlayerManager::pause() {
  ++wishes_;
  player_.pause();
}

void ZT_PlayerManager::resetPlayer() {
  ++wishes_;
  player_.delegate.reset();
  player_.close();
  player_.view()->removeFromSuperview();
}

void ZT_PlayerManager::seekSmoothlyToTime(double seconds) {
  pause();
  player_.seek(seconds, [this, wish = wishes_](bool) {
    if (wish == wishes_) player_.play();
  });
}
