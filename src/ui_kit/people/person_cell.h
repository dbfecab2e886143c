#pragma once

#include "ui_kit/lists/fetched_results_table_data_source.h"

class Button;
class Person;
class YWSelectedManager;

// The row of a person in every list: picture, name, remark; the role in a public group; in a picker the mark.
// A tap on the picture opens the person's card.
class PersonCell : public TableViewCell {
 public:
  using ConfigureBlock = decltype(FetchedResultsTableDataSource::configureCellBlock);
  static inline const QString kIdentifier = "personCell";

  // For a list that is only browsed: the whole row is one thing to tap.
  static ConfigureBlock configCell(bool haveIndexTitle);
  // For a picker, marked as the manager says.
  static ConfigureBlock configSelectedCell(bool haveIndexTitle,
                                           const std::shared_ptr<YWSelectedManager>& manager);

  explicit PersonCell(CellStyle style = CellStyle::kSubtitle, const QString& reuseIdentifier = kIdentifier,
                      bool haveIndexTitle = false);

  bool haveIndexTitle;  // texts and mark keep clear of the table's index
  int cellType = 0;     // for the list's own use

  Person* person() const { return person_; }
  void setPerson(Person* person);  // null changes nothing
  // In a public group: 1 its creator, 2 an administrator.
  qint64 level() const { return level_; }
  void setLevel(qint64 level);

  bool isSetSelect() const { return mark_ != nullptr; }  // the mark is shown
  void setIsSetSelect(bool shows);
  bool isSelectAble() const { return isSelectAble_; }
  void setIsSelectAble(bool isSelectAble);
  bool isSelect() const { return isSelect_; }
  void setIsSelect(bool isSelect);

  void layoutSubviews() override;

 private:
  void showMark(bool isTicked);
  void markPressed();

  Person* person_ = nullptr;
  std::shared_ptr<ImageView> roleIcon_;
  std::shared_ptr<Button> mark_;
  qint64 level_ = 0;
  bool isSelectAble_ = false;
  bool isSelect_ = false;
};
