#pragma once

#include "platform/views/editing/text_field.h"

class SearchBar;
class SearchController;

struct SearchBarDelegate {
  std::function<bool(SearchBar&)> shouldBeginEditing;  // else yes
  std::function<void(SearchBar&)> didBeginEditing;
  std::function<bool(SearchBar&)> shouldEndEditing;  // else yes
  std::function<void(SearchBar&)> didEndEditing;
  std::function<bool(SearchBar&, TextRange, const QString&)> shouldChangeText;  // else yes
  std::function<void(SearchBar&, const QString&)> textDidChange;                // by the user
  std::function<void(SearchBar&)> searchPressed;                                // Return
  std::function<void(SearchBar&)> cancelPressed;
};

// A bar with a search field and, when wanted, a cancel button.
class SearchBar : public View {
 public:
  static constexpr double kHeight = 44;

  SearchBar();
  explicit SearchBar(const QRectF& frame);

  std::weak_ptr<SearchBarDelegate> delegate;

  const QString& text() const { return field_->text(); }
  void setText(const QString& text);  // the delegate is not told
  // The text; while there is none yet, the letters that the input method is composing.
  QString searchedText() const;
  void setPlaceholder(const QString& placeholder) { field_->setPlaceholder(placeholder); }
  // The caret in the field would change the whole screen.
  bool beginsSearch() const;
  void setShowsCancelButton(bool shows, bool animated = false);

  const std::shared_ptr<TextField>& textField() const { return field_; }
  const std::shared_ptr<Button>& cancelButton() const { return cancel_; }

  bool canBecomeFirstResponder() const override { return true; }
  bool becomeFirstResponder() override { return field_->becomeFirstResponder(); }
  bool resignFirstResponder() override { return field_->resignFirstResponder(); }
  QSizeF sizeThatFits(const QSizeF& size) const override { return {size.width(), kHeight}; }
  void layoutSubviews() override;

 private:
  friend class SearchController;
  void tellController();
  bool isWrittenAnew() const;  // the input method is composing in place of all the text

  std::weak_ptr<SearchController> searchController_;
  std::shared_ptr<TextField> field_;
  std::shared_ptr<Button> cancel_;
  std::shared_ptr<TextFieldDelegate> answers_ = std::make_shared<TextFieldDelegate>();
  bool showsCancel_ = false;
};
