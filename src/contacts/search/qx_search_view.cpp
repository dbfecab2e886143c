#include "contacts/search/qx_search_view.h"

#include "platform/views/tree/color.h"
#include "platform/views/tree/phone.h"
#include "utilities/theme.h"

QXSearchView::QXSearchView() : View({0, 0, Phone::shared().applicationFrame().width(), 48}) {
  setBackgroundColor(rgb(201, 201, 206));
  box->setFrame({10, 7, width() - 20, height() - 14});
  box->setBackgroundColor(Qt::white);
  box->setCornerRadius(5);
  addSubview(box);

  const Image glass = themeImage("search_btn");
  searchButton->setImage(glass);
  searchButton->setFrame(
      {QPointF(width() - 25 - glass.size().width(), (box->height() - glass.size().height()) / 2),
       glass.size()});
  searchButton->setEnabled(false);
  box->addSubview(searchButton);

  textField->setFrame({0, 0, box->width() - searchButton->width() - 10, box->height()});
  textField->setTextInsets({10, 0, 0, 0});
  textField->setFont(Font::system(16));
  textField->setClearButton(TextField::Show::kAlways);
  textField->setHints(Qt::ImhNoAutoUppercase);
  box->addSubview(textField);
}
