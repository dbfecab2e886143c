#include "chat/input/input_bar.h"
#include "chat/screen/chat_view_controller.h"
#include "store/account_store.h"
#include "store/base_chat.h"

void ChatViewController::loadInputBar() {
  const double height = InputBar::restingHeight();
  inputBar_ = std::make_shared<InputBar>(QRectF(0, view()->height() - height, view()->width(), height));
  textAnswers_.shouldChangeText = [this](TextView& view, TextRange range, const QString& replacement) {
    return shouldChangeText(view, range, replacement);
  };
  inputBar_->inputTextView()->setDelegate(delegateOf(this, &ChatViewController::textAnswers_));
  view()->addSubview(inputBar_);
}

// Return sends; with Shift it breaks the line.
bool ChatViewController::shouldChangeText(TextView& view, TextRange range, const QString& replacement) {
  if (replacement == "\n" && view.isReturnPressed()) {
    if (!view.text().isEmpty()) send();
    return false;
  }
  // A mention goes as a whole.
  if (!inputBar_->updateAtInfosWithText(replacement, range)) return true;
  view.setText(QString(view.text()).replace(range.location, range.length, replacement));
  view.setSelection({range.location + int(replacement.size()), 0});
  return false;
}

void ChatViewController::chatViewPressed() { view()->endEditing(); }

// Drafts.

void ChatViewController::showDraft() {
  const QString draft = singleOrGroupChat_->valueForKey("inputContent").text();
  if (!draft.isEmpty()) inputBar_->inputTextView()->textView()->setText(draft);
}

void ChatViewController::saveUnsendTextOrClear() {
  const QString text = inputBar_->inputTextView()->textView()->text();
  if (text == singleOrGroupChat_->valueForKey("inputContent").text()) return;
  accountStore().save([&](SaveContext& save) {
    if (auto* chat = save.take(singleOrGroupChat_)) {
      chat->setValueForKey("inputContent", text.isEmpty() ? StoredValue() : StoredValue(text));
    }
  });
}
