#include "contacts/groups/public_groups/validate_message_view_controller.h"

#include "contacts/groups/group_list_look.h"
#include "contacts/groups/public_groups/join_request.h"
#include "platform/base/delegate.h"
#include "platform/base/localized.h"
#include "platform/views/bars/navigation_item.h"
#include "platform/views/controls/button.h"
#include "platform/views/controls/key_buttons.h"
#include "platform/views/text/label.h"
#include "platform/views/tree/phone.h"
#include "ui_kit/navigation/bug_bar_button_item.h"
#include "ui_kit/navigation/way_back.h"
#include "utilities/geometry.h"
#include "utilities/text.h"

#include <cmath>

namespace {

constexpr int kLongestText = 64;

}  // namespace

ValidateMessageViewController::ValidateMessageViewController(quint32 groupId) : groupId_(groupId) {
  setTitle(localized("验证信息"));
}

void ValidateMessageViewController::viewDidLoad() {
  ViewController::viewDidLoad();
  view()->setBackgroundColor(white(245 / 255.0));
  navigationItem()->setRightItem(std::make_shared<BugBarButtonItem>(
      localized("发送"), [this](BarButtonItem&) { sendGroupJoinRequest(); }));
  key_buttons::confirmWith(navigationItem()->rightItems().front()->button());

  const double width = Phone::shared().applicationFrame().width();
  const auto box = std::make_shared<View>(QRectF(-1, 20, width + 2, 102));
  box->setBackgroundColor(Qt::white);
  box->setBorder(0.5, rgb(205, 208, 209));
  view()->addSubview(box);

  messageTextView_ = std::make_shared<UIPlaceHolderTextView>(QRectF(3, 1, width - 6, 100));
  messageTextView_->setFont(Font::system(16));
  messageTextView_->setPlaceHolder(localized("请输入验证信息"));
  textAnswers_.didChange = [this](TextView&) { textViewDidChange(); };
  messageTextView_->textDelegate = delegateOf(this, &ValidateMessageViewController::textAnswers_);
  box->addSubview(messageTextView_);

  textNumLabel_ = std::make_shared<Label>(
      QRectF(0, frame::maxY(*box) + 5, width - 15, std::ceil(Font::system(16).lineHeight())));
  group_list_look::style(*textNumLabel_, 16, white(0.5));
  textNumLabel_->setAlignment(TextAlignment::kRight);
  view()->addSubview(textNumLabel_);
  textViewDidChange();
}

void ValidateMessageViewController::viewWillAppear(bool animated) {
  ViewController::viewWillAppear(animated);
  messageTextView_->becomeFirstResponder();
}

void ValidateMessageViewController::textViewDidChange() {
  TextView& message = *messageTextView_;
  if (message.isComposing()) return;
  message.shorten(kLongestText);
  textNumLabel_->setText(QString("%1/%2").arg(message.text().size()).arg(kLongestText));
}

void ValidateMessageViewController::sendGroupJoinRequest() {
  const QString& written = messageTextView_->text();
  requestToJoin(groupId_, text::isNullString(written) ? QString() : written, request_,
                PendingRequest::Progress::kPleaseWait, [this](int state) {
                  if (state == 0 || state == 6) way_back::pop(*this);
                });
}
