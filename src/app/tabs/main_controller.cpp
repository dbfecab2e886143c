#include "app/tabs/main_controller.h"

#include "api/account_events.h"
#include "api/router.h"
#include "api/services/login/login_service.h"
#include "api/shell_screen.h"
#include "api/singleton_object.h"
#include "app/app_delegate.h"
#include "app/tabs/unread_badge.h"
#include "app/tabs/user_session.h"
#include "platform/base/localized.h"
#include "platform/base/site_settings.h"
#include "platform/base/thread_manager.h"
#include "platform/views/bars/bar_button_item.h"
#include "platform/views/bars/navigation_item.h"
#include "platform/views/bars/tab_bar.h"
#include "platform/views/bars/tab_bar_item.h"
#include "platform/views/controllers/navigation_controller.h"
#include "platform/views/tree/color.h"
#include "protocol/session/check_connect_operation.h"
#include "store/conversations/base_chat.h"
#include "store/conversations/group_chat.h"
#include "ui_kit/status/hp_progress_hud.h"
#include "utilities/emoticon_manager.h"
#include "utilities/theme.h"

namespace {

constexpr SiteSetting kFeedTab{"feedTab"};

// The More tab is the last.
enum Tab { kConversations = 0, kContacts = 1, kFeed = 2 };
constexpr const char* kTabPictures[] = {"bottombar-btn-1", "bottombar-btn-2", "bottombar-btn-3",
                                        "bottombar-btn-4"};

ShellScreen* asScreen(const std::shared_ptr<ViewController>& controller) {
  return dynamic_cast<ShellScreen*>(controller.get());
}

// From the bottom up: those of its stack, then those of the stacks that are presented over it.
NavigationController::Controllers stackedScreens(const ViewController& main) {
  NavigationController::Controllers screens;
  for (const NavigationController* stack = main.navigationController(); stack;
       stack = dynamic_cast<NavigationController*>(stack->presentedViewController().get())) {
    std::ranges::copy(stack->viewControllers(), std::back_inserter(screens));
  }
  return screens;
}

}  // namespace

std::shared_ptr<MainController> MainController::withLogo(const std::weak_ptr<LogoController>& logoVC) {
  auto made = std::make_shared<MainController>();
  MainController* self = made.get();
  self->tabDelegate_.shouldSelectViewController = [self](ViewController& pressed) {
    if (&pressed == self->selectedViewController().get()) {
      if (auto* screen = dynamic_cast<ShellScreen*>(&pressed)) screen->tabPressedAgain();
    }
    return true;
  };
  self->delegate = delegateOf(self, &MainController::tabDelegate_);
  self->session_ = UserSession::make(*self, logoVC);
  return made;
}

MainController::~MainController() = default;

void MainController::viewDidLoad() {
  TabBarController::viewDidLoad();
  Controllers tabs{router::conversations.make(), router::contacts.make(), router::more.make()};
  if (kFeedTab.isOn()) tabs.insert(tabs.begin() + kFeed, router::openFeed.make());
  setViewControllers(tabs);
  showTabImages();
  skin_ = observe(kChangeBackgroundSuiteNotification, [this](const Notification&) { showTabImages(); });

  unread_ = UnreadBadge::make(*tabBar(), viewControllers().size());

  const auto account = Accountx::currentAccount();
  account_events::didGetServers.run(account);
  session_->answerOtherSessions();
  account_events::didShowMainScreen.run(account);
}

void MainController::viewWillAppear(bool animated) {
  TabBarController::viewWillAppear(animated);
  navigationItem()->setBackItem(std::make_shared<BarButtonItem>("", nullptr));
  ThreadManager::executeInBackgroundWithBlock(
      [] { EmoticonManager::shareManager().clearNotEmoticonsCache(); });
  if (session_->isBackToLogo()) return;
  CheckConnectOperation::setIsCanAutoConnect(true);
  CheckConnectOperation::checkAllContextButApp();
}

void MainController::viewDidAppear(bool animated) {
  TabBarController::viewDidAppear(animated);
  if (const auto block = std::exchange(block_, nullptr)) return block();
  unread_->recount();
  AppDelegate::shareDelegate().openHandedUrl();
}

void MainController::showTabImages() {
  for (size_t i = 0; i < viewControllers().size(); ++i) {
    const QString name = i + 1 == viewControllers().size() ? std::end(kTabPictures)[-1] : kTabPictures[i];
    viewControllers()[i]->tabBarItem()->setImages(themeImage("blue122/" + name), themeImage(name + 'a'));
  }
}

ShellScreen* MainController::tab(int index) const {
  return size_t(index) < viewControllers().size() ? asScreen(viewControllers()[size_t(index)]) : nullptr;
}

// Reloads.

void MainController::tellScreens(const std::function<void(ShellScreen&)>& tell) const {
  auto open = viewControllers();
  std::ranges::copy(stackedScreens(*this), std::back_inserter(open));
  for (const auto& controller : open) {
    if (ShellScreen* screen = asScreen(controller)) tell(*screen);
  }
}

BaseChat* MainController::openConversation() const {
  const auto shown = SingletonObject::getCurrentController();
  return asScreen(shown) ? asScreen(shown)->openConversation() : nullptr;
}

void MainController::closeGroupChat(qint64 chatId) {
  NavigationController* stack = navigationController();
  if (!stack) return;
  const auto showsIt = [chatId](const std::shared_ptr<ViewController>& controller) {
    const ShellScreen* screen = asScreen(controller);
    const auto* chat = screen ? dynamic_cast<GroupChat*>(screen->openConversation()) : nullptr;
    return chat && chat->chatId() == chatId;
  };
  const auto screens = stack->viewControllers();
  const auto first = std::ranges::find_if(screens, showsIt);
  if (first == screens.end()) return;
  const bool goesToRoot = showsIt(screens.back()) || first == screens.begin();
  stack->popToViewController(goesToRoot ? screens.front() : *(first - 1), true);
}

void MainController::reloadAllVc() {
  if (!isViewLoaded() || isBeingDismissed() || !Accountx::currentAccount()->person()) return;
  for (const int index : {kConversations, kContacts}) {
    if (ShellScreen* screen = tab(index)) screen->reloadRows();
  }
  unread_->recount();
  reloadSelectedVC();
}

void MainController::reloadSelectedVC() {
  for (const auto& controller : stackedScreens(*this)) {
    if (ShellScreen* screen = asScreen(controller)) screen->reloadAvatars();
  }
}

void MainController::reloadPerson(qint64 personId) {
  tellScreens([personId](ShellScreen& screen) { screen.reloadPerson(personId); });
}

// The session.

void MainController::toOnline() { session_->toOnline(); }
void MainController::refresh() { session_->refresh(); }
bool MainController::isRefreshing() const { return session_->isRefreshing(); }
void MainController::connectFail() { session_->connectFail(); }
void MainController::noNetHandle() { session_->noNetHandle(); }
void MainController::dayDidChange() { session_->dayDidChange(); }
void MainController::logout() { session_->logout(); }
void MainController::logoutAndBackToLogoWithoutNotice() { session_->logoutAndBackToLogoWithoutNotice(); }
void MainController::logoutForLoginNameChange() { session_->logoutForLoginNameChange(); }
void MainController::showNoYarrowenWAccess() { session_->showNoYarrowenWAccess(); }

// The way out.

bool MainController::isSignedIn() const { return AppDelegate::shareDelegate().tabController().get() == this; }

void MainController::dismissSelfAnimated(bool animated, const Completion& complition) {
  if (!isSignedIn()) return;  // it is on its way already
  const auto self = ref(this);
  skin_.end();
  HPProgressHUD::dismiss();  // whoever would have ended it goes with the screens
  session_->end();
  // What lay behind a lock stays unseen: the login screen is there when the lock goes.
  const bool moves = animated && !AppDelegate::shareDelegate().lock().isOverlayWindowShow();
  const auto leave = [moves, complition](MainController& main) {
    const NavigationController* stack = main.navigationController();
    ViewController* logo = stack ? stack->presentingViewController() : nullptr;
    if (logo) logo->dismissViewControllerAnimated(moves, complition);
    const QString name = Accountx::currentAccount()->name();
    LoginService::cleanupWhenBackToLoginView();
    AppDelegate::shareDelegate().lock().takeDown(name);
    if (!logo && complition) complition();
  };
  const NavigationController* stack = navigationController();
  if (stack && (stack->isBeingPresented() || stack->isMovingToParentViewController())) {
    block_ = [this, leave] { leave(*ref(this)); };
  } else {
    leave(*this);
  }
}
