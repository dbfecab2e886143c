#include "chat/background/chat_bg_set_controller.h"

#include "chat/media/browser/picture_choice.h"
#include "chat/screen/chat_view_controller.h"
#include "platform/base/localized.h"
#include "platform/base/thread_manager.h"
#include "platform/views/controllers/navigation_controller.h"
#include "platform/views/text/font.h"
#include "platform/views/text/label.h"
#include "platform/views/touches/gesture_recognizer.h"
#include "platform/views/touches/tap_gesture_recognizer.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/image_view.h"
#include "platform/views/tree/phone.h"
#include "platform/views/tree/view.h"
#include "store/account/account_store.h"
#include "ui_kit/alerts/alert_view_util.h"
#include "ui_kit/alerts/choice_sheet.h"
#include "ui_kit/navigation/way_back.h"
#include "ui_kit/status/hp_progress_hud.h"
#include "utilities/geometry.h"
#include "utilities/images.h"
#include "utilities/theme.h"

namespace {

constexpr int kColumns = 4, kRows = 3;
constexpr double kPreviewSide = 71;

// The program's backgrounds, one in each cell.
class Buttons : public ImageView {
 public:
  using ImageView::ImageView;

  std::vector<QRectF> pressPlaces() const override {
    const double scale = width() / image().size().width();
    std::vector<QRectF> cells;
    for (int i = 0; i < kColumns * kRows; ++i) {
      const QPointF corner(0.5 + 76.5 * (i % kColumns), 0.5 + 79.5 * (i / kColumns));
      cells.emplace_back(corner * scale, QSizeF(kPreviewSide, kPreviewSide) * scale);
    }
    return cells;
  }
};

}  // namespace

ChatBgSetController::ChatBgSetController(BaseChat* baseChat, CustomGroup* customGroup)
    : baseChat_(baseChat), customGroup_(customGroup) {
  setTitle(localized(baseChat ? "聊天背景" : "聊天背景设置"));
}

RowSections ChatBgSetController::sections() {
  RowSections all{{.rows = {{.title = localized("从相册选择"), .action = [this] { pick(false); }},
                            {.title = localized("拍一张"), .action = [this] { pick(true); }}}}};
  if (!baseChat_) {
    all.push_back({.rows = {{.title = localized("将选择的背景图应用到所有会话背景"),
                             .action = [this] { setBackgroundForAll(); },
                             .hasArrow = false}}});
  }
  return all;
}

void ChatBgSetController::viewDidLoad() {
  RowsViewController::viewDidLoad();
  const double width = tableView()->width();
  const auto label = std::make_shared<Label>();
  label->setFont(Font::system(15));
  label->setTextColor(white(0.5));
  label->setText(localized("选择背景图"));
  label->setFrame({10, 15, width - 20, label->font().lineHeight()});

  buttonsImageView_ = std::make_shared<Buttons>(images::pngImageNamed("chatBg.bundle/Chat_bg_btn"));
  const QSizeF size = buttonsImageView_->bounds().size() * ((width - 18) / buttonsImageView_->width());
  buttonsImageView_->setFrame({{9, frame::maxY(*label) + 15}, size});
  buttonsImageView_->setUserInteractionEnabled(true);
  const auto tap = std::make_shared<TapGestureRecognizer>();
  tap->addAction([screen = weak(this)](GestureRecognizer& tapped) {
    if (const auto alive = screen.lock()) alive->tapHandle(tapped.location(alive->buttonsImageView_.get()));
  });
  buttonsImageView_->addGestureRecognizer(tap);
  addPreviews();
  selectView_ = std::make_shared<ImageView>(themeImage("status_online"));
  buttonsImageView_->addSubview(selectView_);
  showMark();

  const auto footer = std::make_shared<View>(QRectF(0, 0, width, frame::maxY(*buttonsImageView_) + 15));
  footer->addSubview(label);
  footer->addSubview(buttonsImageView_);
  tableView()->setTableFooterView(footer);
}

// Each cell shows its background itself; the first one stands for none.
void ChatBgSetController::addPreviews() {
  const auto cells = buttonsImageView_->pressPlaces();
  const QStringList paths = chat_backgrounds::officialPaths();
  for (int i = 1; i < paths.size(); ++i) {
    const auto preview = std::make_shared<ImageView>(cells.at(size_t(i)));
    preview->setImage(images::pngImageNamed(paths[i]));
    preview->setContentMode(ContentMode::kAspectFill);
    preview->setCornerRadius(4);
    preview->setClipsToBounds(true);
    preview->setBorder(1, rgb(216, 221, 226));
    buttonsImageView_->addSubview(preview);
  }
}

void ChatBgSetController::showMark() {
  const int index = chat_backgrounds::officialIndexFor(baseChat_);
  const auto place = [](int cell) {
    return std::floor((cell * 77 + 45.5) * Phone::shared().size.width() / 320);
  };
  selectView_->setHidden(index < 0);
  frame::setOrigin(*selectView_, {place(index % kColumns), place(index / kColumns)});
}

void ChatBgSetController::tapHandle(const QPointF& point) {
  const int column = int(std::floor(point.x() * kColumns / buttonsImageView_->width()));
  const int row = int(std::floor(point.y() * kRows / buttonsImageView_->height()));
  if (column < 0 || column >= kColumns || row < 0 || row >= kRows) return;
  offer([path = chat_backgrounds::officialPaths().at(column + kColumns * row)](const Use& use) {
    use(chat_backgrounds::Choice{true, path});
  });
}

void ChatBgSetController::pick(bool isFromCamera) {
  picture_choice::present(*this, isFromCamera, [screen = weak(this)](const QImage& picture, const QString&) {
    const auto alive = screen.lock();
    if (!alive) return;
    alive->offer([picture](const Use& use) {
      const auto choice = std::make_shared<std::optional<chat_backgrounds::Choice>>();
      ThreadManager::executeInBackgroundWithBlock(
          forThisAccount([picture, choice] { *choice = chat_backgrounds::write(picture); }),
          forThisAccount([choice, use] { use(*choice); }));
    });
  });
}

void ChatBgSetController::offer(const Pending& pending) {
  if (!baseChat_) return apply(pending, kAllUndefine);
  const auto applyTo = [screen = weak(this), pending](Scope scope) {
    if (const auto alive = screen.lock()) alive->apply(pending, scope);
  };
  choice_sheet::show({}, {{"设置为当前背景", std::bind_front(applyTo, kCurrent)},
                          {"应用到所有背景", std::bind_front(applyTo, kAll)}});
}

void ChatBgSetController::apply(const Pending& pending, Scope scope) {
  // What has been chosen counts, though the user may have left meanwhile.
  pending([this, scope, alive = ref(this),
           stack = weak(navigationController())](const std::optional<chat_backgrounds::Choice>& choice) {
    finish(choice && (scope == kCurrent ? chat_backgrounds::setForCurrent(*choice, baseChat_, customGroup_)
                      : scope == kAll   ? chat_backgrounds::setForAll(choice)
                                        : chat_backgrounds::setForAllUndefine(*choice)),
           scope, stack.lock());
  });
}

void ChatBgSetController::setBackgroundForAll() {
  const auto alert =
      AlertViewUtil::showAlertWithMessage(localized("你确定将选择的背景图应用到所有会话背景吗？"), {},
                                          localized("cancel"), AlertViewUtil::Delegate());
  alert->buttonActionHandler = [screen = weak(this)](int index) {
    if (const auto alive = screen.lock(); alive && index == 1)
      alive->finish(chat_backgrounds::setForAll({}), kAll, ref(alive->navigationController()));
  };
}

void ChatBgSetController::finish(bool isStored, Scope scope,
                                 const std::shared_ptr<NavigationController>& stack) {
  if (!isStored) return HPProgressHUD::showErrorWithStatus(localized("操作失败！"), 2);
  showMark();
  if (!stack) return;
  std::shared_ptr<ChatViewController> nearest;
  for (const auto& screen : stack->viewControllers()) {
    if (auto chat = std::dynamic_pointer_cast<ChatViewController>(screen)) {
      chat->updateBackgroundImage();
      nearest = std::move(chat);
    }
  }
  if (!navigationController()) return;
  if (scope == kAllUndefine) {
    view()->setUserInteractionEnabled(false);
    way_back::popLater(*this, 0.5);
  } else if (nearest) {
    way_back::popTo(*nearest);
  }
}
