#pragma once

#include "platform/base/notification_center.h"
#include "platform/views/controllers/table_view_controller.h"
#include "platform/views/lists/table_view.h"
#include "platform/views/tree/view.h"
#include "store/conversations/base_chat.h"
#include "store/history/chat_query_manager.h"
#include "store/receiving/announced_messages.h"
#include "ui_kit/swipe/rj_table_view_cell.h"

#include <QHash>
#include <QSet>

class KTWBarButtonItem;
class ListSearch;

// The stored conversations or notices of one kind: to be searched, opened and deleted. Nothing of it reaches
// the server. A worker searches, so typing never waits; what is chosen is kept by record, never by row.
class ChatManageController : public TableViewController {
 public:
  explicit ChatManageController(qint64 type);  // a ChatQueryManager::Kind

  ListSearch& search() const { return *search_; }
  const QList<BaseChat*>& shownChats() const;

  void viewDidLoad() override;
  void viewWillAppear(bool animated) override;
  void viewDidAppear(bool animated) override;
  void viewWillDisappear(bool animated) override;

 protected:
  std::shared_ptr<TableView> makeTableView(TableStyle style) override;

 private:
  void answerTable();
  void reload();
  void didScroll();
  void searchDidChange();
  void runSearch();
  QList<Predicate> missedBySearch() const;
  void didSelectRow(int row, bool isSelected);
  void open(BaseChat& chat);
  void setEditing(bool isEditing);
  void showEditButton();
  void deleteComfirm();
  void deleteChats(const QList<BaseChat*>& chats);
  void forget(const QList<BaseChat*>& chats);

  const qint64 type_;
  ChatQueryManager queryManager_;
  bool isEditing_ = false;  // interrupted by a search
  QSet<BaseChat*> selected_;
  // What has come since a row was filled outlives its deletion.
  QHash<const BaseChat*, qint64> shownRecvSids_;
  std::shared_ptr<ListSearch> search_;
  // What was said during an absence is searched, too.
  std::unique_ptr<AnnouncedMessages> missed_;
  bool isSearchRunning_ = false;
  bool isSearchOutdated_ = false;  // the one that runs
  std::shared_ptr<KTWBarButtonItem> editBarButtonItem_;
  std::shared_ptr<View> noRecordImageView_, noHits_, noHitsYet_;
  RJTableViewCellDelegate swipes_;
  Observation historyCleared_, midnight_;
};
