#pragma once

#include "contacts/card/qx_button.h"

class Person;

// The head of a card: picture, name and sex, the account line, and when wanted the buttons "message" and
// "call". The screen gives the buttons their actions.
class ContactinfoHeadview : public View {
 public:
  ContactinfoHeadview();

  void setPerson(const Person& person);
  void setImage(const Image& image);
  void setName(const QString& name);
  void setSex(const QString& sex);  // the text for "male" or "female"; any other shows nothing
  // A link where the organisation has mail, unless it is the user's own.
  void setEmail(const QString& email, bool isOwn);
  void setShowCallBtn(bool shows);  // changes the height

  const std::shared_ptr<Button> chatBtn = std::make_shared<Button>();
  const std::shared_ptr<Button> callBtn = std::make_shared<Button>();
  const std::shared_ptr<QXButton> emailButton = std::make_shared<QXButton>();

  void layoutSubviews() override;

 private:
  std::shared_ptr<ImageView> avatar_, sexImageView_;
  std::shared_ptr<Label> chNameLabel_;
};
