#pragma once

#include "api/services/login/login_code_operation.h"
#include "platform/views/controllers/view_controller.h"

class RoundButton;

// Asks whether the user wants to be signed in at the computer whose code was scanned. However it ends, the
// way leads back to the first screen: the scanner below has done its work.
class CodeLoginConfirmViewController : public ViewController {
 public:
  // The operation's code has been accepted.
  static std::shared_ptr<CodeLoginConfirmViewController> withOperation(
      std::shared_ptr<LoginCodeOperation> operation);
  ~CodeLoginConfirmViewController() override;

  void viewDidLoad() override;

 private:
  explicit CodeLoginConfirmViewController(std::shared_ptr<LoginCodeOperation> operation);
  void confirm();
  void end();

  const std::shared_ptr<LoginCodeOperation> operation_;
  pLoginCodeDelegate answers_;
  std::shared_ptr<RoundButton> confirm_;
};
