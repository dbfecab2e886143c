#include "files/preview/ql_preview_controller.h"

#include "chat/media/browser/vb_photo_browser.h"
#include "files/preview/document_screen.h"
#include "platform/device/film/movie_player_view_controller.h"
#include "platform/views/bars/bar_button_item.h"
#include "platform/views/bars/navigation_item.h"
#include "utilities/images.h"

#include <QKeyEvent>

namespace {

std::shared_ptr<ViewController> screenFor(const qxrPreviewItem& item,
                                          const std::function<void()>& openElsewhere) {
  switch (item.kind()) {
    case qxrPreviewItem::Kind::kPicture:
      return VBPhotoBrowser::withPhotos({VBPhoto::photoWithFilePath(item.path())});
    case qxrPreviewItem::Kind::kSoundOrFilm: {
      const auto player = std::make_shared<MoviePlayerViewController>(item.path());
      player->closesItself = false;
      return player;
    }
    default:
      return std::make_shared<DocumentScreen>(item, openElsewhere);
  }
}

}  // namespace

std::shared_ptr<QLPreviewController> QLPreviewController::withItem(
    const qxrPreviewItem& item, const std::function<void()>& openElsewhere) {
  const auto preview = std::make_shared<QLPreviewController>();
  const auto screen = screenFor(item, openElsewhere);
  screen->setTitle(item.previewItemTitle());
  screen->navigationItem()->setLeftItem(BarButtonItem::done(
      [self = preview.get()](BarButtonItem&) { self->dismissViewControllerAnimated(true); }));
  screen->navigationItem()->setRightItem(std::make_shared<BarButtonItem>(
      images::pngImageNamed("blue122/Sweep_icon"), images::pngImageNamed("blue122/Sweep_icon_a"),
      [openElsewhere, shown = screen.get()](BarButtonItem&) {
        // Both programs would be heard at once.
        if (auto* const player = dynamic_cast<MoviePlayerViewController*>(shown)) player->pause();
        openElsewhere();
      }));
  preview->setViewControllers({screen}, false);
  return preview;
}

bool QLPreviewController::keyPressed(const QKeyEvent& event) {
  if (event.key() != Qt::Key_Escape) return NavigationController::keyPressed(event);
  dismissViewControllerAnimated(true);
  return true;
}
