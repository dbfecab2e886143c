#pragma once

#include "api/shell_screen.h"
#include "platform/views/controllers/view_controller.h"

class ConnectStateView;

// Stands in where nobody has registered a screen: says that there is nothing, and as a tab how things stand
// with the server.
class EmptyScreen final : public ViewController, public ShellScreen {
 public:
  explicit EmptyScreen(const QString& title = {});

  void loadView() override;
  void viewWillAppear(bool animated) override;
  void showConnectState(int state) override;

 private:
  std::shared_ptr<ConnectStateView> rotateView_;
};
