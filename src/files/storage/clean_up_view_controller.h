#pragma once

#include "files/storage/clean_up.h"
#include "ui_kit/rows/rows_view_controller.h"

#include <array>

// How much room the caches and the user's files take, and five ways to free it.
class CleanUpViewController : public RowsViewController {
 public:
  using Groups = std::array<FolderUnit, clean_up::kGroupCount>;

  // Sums the folders behind the progress display, and then pushes the screen.
  static void open();
  explicit CleanUpViewController(Groups groups);

 protected:
  RowSections sections() override;

 private:
  struct Task {
    QString title, failure;      // keys of texts
    std::function<bool()> work;  // on a worker
    bool changesStore = false;
  };

  Row rowOf(const Task& task, const QString& value = {});
  static void run(const Task& task, const std::weak_ptr<CleanUpViewController>& screen);

  Groups groups_;
};
