#include "files/codes/result/result_of_scanning_controller.h"

#include "api/router.h"
#include "files/codes/result/new_contact_controller.h"
#include "platform/base/localized.h"
#include "platform/device/desktop.h"
#include "platform/views/bars/bar_button_item.h"
#include "platform/views/bars/navigation_item.h"
#include "platform/views/editing/clipboard.h"
#include "platform/views/editing/text_view.h"
#include "ui_kit/alerts/alert_view_util.h"
#include "ui_kit/alerts/choice_sheet.h"
#include "ui_kit/alerts/link_offer.h"
#include "ui_kit/cells/v_card_table_view_cell.h"
#include "ui_kit/lists/ios7_style_table_view.h"
#include "ui_kit/rows/page.h"
#include "utilities/images.h"
#include "utilities/links.h"

#include <QUrl>

namespace {

const QColor kGrey(76, 76, 76), kHighlight(72, 144, 244);
const Font kFont = Font::system(15);
constexpr double kMargin = 10, kButtonHeight = 35;

class TextTextView : public TextView {
 public:
  using TextView::TextView;
  bool canBecomeFirstResponder() const override { return false; }
};

double room() { return page::width() - 2 * kMargin; }

// As high as its text, and no lower than the least height.
std::shared_ptr<LinkLabel> addLabel(View& parent, double top, const QString& text, TextRange highlighted = {},
                                    double leastHeight = 0) {
  const auto label = std::make_shared<LinkLabel>();
  label->setFont(kFont);
  label->setTextColor(kGrey);
  label->setNumberOfLines(0);
  label->setLineBreak(LineBreak::kCharacterWrap);
  label->setVerticalAlignment(LinkLabel::VerticalAlignment::kTop);
  label->setText(text, [&](AttributedText& styled) {
    styled.style(highlighted, [](TextAttributes& look) { look.color = kHighlight; });
  });
  const double height = std::ceil(label->sizeThatFits({room(), TextLayout::kUnlimited}).height());
  label->setFrame({kMargin, top, room(), std::max(height, leastHeight)});
  parent.addSubview(label);
  return label;
}

double addActionButton(View& parent, double top, const QString& title, const std::function<void()>& action) {
  page::addButton(parent, {kMargin, top, room(), kButtonHeight}, localized(title), page::kGreen, action, 0);
  return top + kButtonHeight;
}

QString escaped(const QString& part, const QByteArray& kept = {}) {
  return QString::fromLatin1(QUrl::toPercentEncoding(part, kept));
}

void sendSMSTo(const QString& number, const QString& body) {
  desktop::openUrl("sms:" + escaped(number, "+") + "?body=" + escaped(body), [](bool isServed) {
    if (!isServed) AlertViewUtil::showAlertNoTitle(localized("设备不支持发送短信"));
  });
}

void copy(const QString& text) {
  clipboard::setText(text);
  AlertViewUtil::showAlertNoTitle(localized("已复制至粘贴板！"));
}

void addToAddressBook(const ContactDraft& person) {
  router::push(std::make_shared<NewContactController>(person));
}

}  // namespace

ResultOfScanningController::ResultOfScanningController(const QString& result)
    : result_(ScanResult::of(result)) {
  setTitle(localized("二维码结果"));
}

void ResultOfScanningController::viewDidLoad() {
  view()->setFrame({0, 0, page::width(), page::height()});
  view()->setBackgroundColor(page::kBackground);
  navigationItem()->setRightItem(std::make_shared<BarButtonItem>(
      images::pngImageNamed("blue122/Sweep_icon"), images::pngImageNamed("blue122/Sweep_icon_a"),
      [this](BarButtonItem&) { functionItemHandle(); }));
  switch (result_.kind) {
    case ScanResult::Kind::kTelephone:
      return showTel();
    case ScanResult::Kind::kWebAddress:
      return showHttp();
    case ScanResult::Kind::kSms:
      return showMessage("发送短信", [this] { sendSMSTo(result_.smsNumber(), result_.smsBody()); });
    case ScanResult::Kind::kMail:
      return showMessage("发送邮件", [this] { sendEmailPressed(); });
    case ScanResult::Kind::kWifi:
      return showWifi();
    case ScanResult::Kind::kCard:
      return showVCard();
    case ScanResult::Kind::kText:
      return showText();
  }
}

std::shared_ptr<ScrollView> ResultOfScanningController::addScrollView() {
  const auto scroll = std::make_shared<ScrollView>(view()->bounds());
  view()->addSubview(scroll);
  return scroll;
}

void ResultOfScanningController::showTel() {
  const auto button = std::make_shared<Button>();
  button->setTitle(result_.text);
  button->setTitleColor(kHighlight);
  button->sizeToFit();
  button->setFrame({kMargin, kMargin, std::min(button->width(), room()), button->height()});
  button->addAction(ControlEvent::kTouchUpInside, [this](Control&) { telPressed(); });
  view()->addSubview(button);
}

void ResultOfScanningController::telPressed() {
  const QString number = result_.text;
  choice_sheet::show(
      {}, {{"拨打电话", [number] { link_offer::call(number); }},
           {"保存至手机通讯录", [number] { addToAddressBook({.phones = {number}, .phoneLabel = "MAIN"}); }}});
}

void ResultOfScanningController::showHttp() {
  const auto scroll = addScrollView();
  const auto label = addLabel(*scroll, kMargin, result_.text, {}, page::height() - 2 * kMargin);
  label->setLinkStyle({.color = kHighlight});
  // Codes on machines often name them in Chinese, which no sentence after the address does here.
  const QUrl whole(result_.text);
  if (whole.isValid() && std::ranges::none_of(result_.text, [](QChar letter) { return letter.isSpace(); })) {
    label->addLink({{0, int(result_.text.size())}, QString::fromLatin1(whole.toEncoded())});
  } else {
    for (const TextLink& link : text::calculateLink(result_.text)) {
      if (link.kind == TextLink::Kind::kLink) label->addLink({{link.location, link.length}, link.target});
    }
  }
  links_.didSelectLink = [](LinkLabel&, const LabelLink& link) { desktop::openUrl(link.target); };
  label->delegate = delegateOf(this, &ResultOfScanningController::links_);
  scroll->setContentSize({page::width(), frame::maxY(*label) + kMargin});
}

void ResultOfScanningController::showMessage(const QString& buttonTitle, const std::function<void()>& send) {
  const auto scroll = addScrollView();
  const auto label =
      addLabel(*scroll, kMargin, result_.text, result_.addressee, page::height() - 2 * kMargin);
  const double bottom = addActionButton(*scroll, frame::maxY(*label) + kMargin, buttonTitle, send);
  scroll->setContentSize({page::width(), bottom + kMargin});
}

void ResultOfScanningController::sendEmailPressed() const {
  auto mail = result_.mail();
  if (!mail) {
    AlertViewUtil::showAlertNoTitle(localized("非标准格式,无法发送"));
    return;
  }
  for (QString& recipient : mail->recipients) recipient = escaped(recipient, "@");
  const QString url = "mailto:" + mail->recipients.join(',') + "?subject=" + escaped(mail->subject) +
                      "&body=" + escaped(mail->body);
  desktop::openUrl(url, [](bool isServed) {
    if (isServed) return;
    const auto alert = TQAlertView::withTitle({}, localized("您的设备还未设置电子邮件，请设置后再用。"), {},
                                              localized("confirm"), {localized("前往设置")});
    alert->buttonActionHandler = [](int index) {
      if (index == 1) desktop::openUrl("mailto:");
    };
    alert->show();
  });
}

void ResultOfScanningController::showWifi() {
  const auto scroll = addScrollView();
  double y = frame::maxY(*addLabel(*scroll, kMargin, localized("Wifi网络")));
  const auto addLine = [&](const QString& label, const QString& value) {
    const QString name = localized(label) + "：";
    y = frame::maxY(*addLabel(*scroll, y, name + value, {int(name.size()), int(value.size())}));
  };
  addLine("SSID/无线网络", result_.wifiField("S:"));
  if (const QString password = result_.wifiField("P:"); !password.isEmpty()) addLine("密码", password);
  if (const QString type = result_.wifiField("T:"); !type.isEmpty()) addLine("加密类型", type);
  scroll->setContentSize({page::width(), y + kMargin});
}

void ResultOfScanningController::showVCard() {
  vCardDataSource_ = result_.cardLines();
  rows_.numberOfRows = [this](TableView&, int) { return int(vCardDataSource_.size()); };
  rows_.cellForRow = [this](TableView& table, IndexPath path) { return cardCell(table, path.row); };
  rowEvents_.heightForRow = [this](TableView&, IndexPath path) {
    const QSizeF value = TextLayout::measure(CardLine::of(vCardDataSource_[path.row]).shownValue(), kFont,
                                             {VCardTableViewCell::kValueWidth, TextLayout::kUnlimited},
                                             LineBreak::kCharacterWrap);
    return std::max(44.0, std::ceil(value.height()) + 20);
  };
  const auto table = std::make_shared<IOS7StyleTableView>(view()->bounds(), TableStyle::kGrouped);
  table->setBackgroundColor(Qt::white);
  table->setAllowsSelection(false);
  table->setDataSource(delegateOf(this, &ResultOfScanningController::rows_));
  table->setDelegate(delegateOf(this, &ResultOfScanningController::rowEvents_));
  const auto footer = std::make_shared<View>();
  const double bottom = addActionButton(
      *footer, 11, "保存联系人", [this] { addToAddressBook(ContactDraft::ofLines(vCardDataSource_)); });
  footer->setFrame({0, 0, page::width(), bottom + 35});
  table->setTableFooterView(footer);
  view()->addSubview(table);
}

std::shared_ptr<TableViewCell> ResultOfScanningController::cardCell(TableView& table, int row) const {
  auto cell = table.dequeue<VCardTableViewCell>("cell");
  if (!cell) cell = std::make_shared<VCardTableViewCell>("cell");
  const CardLine line = CardLine::of(vCardDataSource_[row]);
  cell->textLabel()->setText(localized(line.label));
  cell->detailTextLabel()->setLineBreak(LineBreak::kCharacterWrap);
  cell->detailTextLabel()->setText(line.shownValue());
  cell->isSectionTop = row == 0;
  cell->isSectionBottom = row + 1 == vCardDataSource_.size();
  return cell;
}

void ResultOfScanningController::showText() {
  const auto text = std::make_shared<TextTextView>(view()->bounds());
  text->setEditable(false);
  text->setTextInsets({kMargin - TextView::kLinePadding, kMargin, kMargin - TextView::kLinePadding, kMargin});
  text->setFont(kFont);
  text->setTextColor(kGrey);
  text->setText(result_.text);
  text->setContentOffset({});
  view()->addSubview(text);
}

void ResultOfScanningController::functionItemHandle() const {
  const QString text = result_.text;
  choice_sheet::show({}, {{"分享给联系人", [text] { router::forwardText(text); }},
                          {"通过短信分享", [text] { sendSMSTo({}, text); }},
                          {"copy", [text] { copy(text); }}});
}
