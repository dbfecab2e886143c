#include "transfer/web_cache/view_file_loader.h"

#include "platform/views/tree/image_view.h"

#include <map>

namespace {

using Loads = std::map<std::weak_ptr<ImageView>, LMWebFileManager::Request, std::owner_less<>>;

Loads& loads() {
  static auto* loads = new Loads;
  return *loads;
}

}  // namespace

void view_file_loader::setFileWithURL(const std::shared_ptr<ImageView>& view, const QUrl& url,
                                      const Image& placeholderImage, Load load) {
  cancelCurrentImageLoad(view);
  view->setImage(placeholderImage);
  if (url.isEmpty()) return;
  auto& manager =
      load.manager ? *load.manager
                   : LMWebFileManager::sharedManager(std::move(load.changeObj), std::move(load.changeData));
  manager.delegate = load.fileManagerDelegate;
  const auto request = manager.download(url, load.options, std::move(load.progress),
                                        [weak = std::weak_ptr(view), completed = std::move(load.completed)](
                                            const LMWebFileManager::Result& result) {
                                          if (const auto alive = weak.lock(); alive && completed)
                                            completed(result);
                                        });
  std::erase_if(loads(), [](const auto& entry) { return entry.first.expired(); });
  // A completion that has run at once may have begun a later load.
  loads().try_emplace(view, request);
}

void view_file_loader::cancelCurrentImageLoad(const std::shared_ptr<ImageView>& view) {
  if (const auto load = loads().extract(view)) load.mapped()->cancel();
}
