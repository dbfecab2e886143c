#pragma once

#include "files/folder/file_list_screen.h"
#include "files/folder/local_files.h"
#include "platform/device/photos/image_picker_controller.h"
#include "ui_kit/swipe/rj_table_view_cell.h"

// The user's documents, videos, music or other files, newest first. A tap opens one, or sends it to the chat.
class FilesTableViewController : public FileListScreen {
 public:
  explicit FilesTableViewController(int type);  // a DataUtil::FileType, but not pictures

  const std::shared_ptr<TableView>& tableView() const { return tableView_; }

 protected:
  std::shared_ptr<View> makeList(const QRectF& frame) override;
  QString folder() const override { return folder_; }
  void listAnew() override;
  int count() const override { return int(allFiles_.size()); }
  int chosenCount() const override { return int(tableView_->indexPathsForSelectedRows().size()); }
  void chooseAll(bool isChosen) override;
  void editingDidChange() override { tableView_->setEditing(isEditing(), true); }
  std::function<bool()> deletionOfChosen() const override;
  void add() override;

 private:
  static Look lookOf(int type);
  QString pathAt(int row) const { return folder_ + '/' + allFiles_[size_t(row)].name; }
  std::shared_ptr<TableViewCell> cellAt(int row);
  void fill(TableViewCell& cell, int row) const;
  void didSelectRow(IndexPath path);
  void deleteRow(RJTableViewCell& cell);
  void import(const PickedMedia& media);

  const int type_;
  const QString folder_;
  local_files::Entries allFiles_;
  std::shared_ptr<TableView> tableView_;
  TableDataSource rows_;
  TableDelegate rowEvents_;
  RJTableViewCellDelegate swipes_;
  ImagePickerDelegate pickerEvents_;
  Lifetime lifetime_;
};
