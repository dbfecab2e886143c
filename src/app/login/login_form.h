#pragma once

#include "platform/views/editing/text_field.h"
#include "platform/views/lists/table_view.h"

#include <optional>

class Button;
class ImageView;
class Label;
class RoundButton;
class RoundTextField;

// What the login screen shows: the program's sign in the colour of the skin, name and password, and the names
// that were used before. It knows nothing of accounts. Main thread.
class LoginForm : public View {
 public:
  static std::shared_ptr<LoginForm> withFrame(const QRectF& frame);
  ~LoginForm() override;

  std::function<void()> login;
  std::function<void()> moreOption;
  std::function<void(const QString&)> choose;  // one of the names
  std::function<void(const QString&)> deleteName;

  QString name() const;
  // What has been typed; none while the dots stand for a password that is known already.
  std::optional<QString> typedPassword() const;
  // Puts the caret where something is missing, if there is a keyboard that covers nothing.
  void moveCaret();
  // The same, unless the user has placed it already.
  void offerCaret();
  void setName(const QString& name);
  // Empty, or dots in the place of a known one. They go as a whole at the first edit.
  void setPassword(bool isKnown);

  void setNames(const QStringList& names);
  void closeNames();
  void setTheme();
  void setNotice(const QString& notice);  // below the version

  void layoutSubviews() override;
  void draw(QPainter& painter) override;
  void touchesEnded(Touch& touch) override;

 private:
  explicit LoginForm(const QRectF& frame);
  void makeNames();
  std::shared_ptr<RoundTextField> makeField(const QString& picture, const QString& placeholder);
  void edited();
  void fitName();
  void toggleNames();
  void submit();

  static constexpr int kKnownLength = 8;

  std::shared_ptr<ImageView> sign_;
  std::shared_ptr<Label> title_, version_, notice_;
  std::shared_ptr<View> fields_;
  std::shared_ptr<RoundTextField> name_, password_;
  std::shared_ptr<RoundButton> login_;
  std::shared_ptr<Button> arrow_, more_;
  std::shared_ptr<View> namesBox_;
  std::shared_ptr<TableView> namesTable_;
  QStringList names_;
  bool isPasswordKnown_ = false;
  TextFieldDelegate passwordEdits_;
  TableDataSource rows_;
  TableDelegate events_;
};
