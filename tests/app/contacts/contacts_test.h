#pragma once

#include "api/router.h"
#include "app/app_test.h"
#include "contacts/lists/contacts_controller.h"
#include "contacts/lists/contacts_guide.h"
#include "directory/person.h"
#include "platform/objects/object_context.h"
#include "platform/views/controllers/navigation_controller.h"
#include "store/account/account_store.h"
#include "ui_kit/people/person_cell.h"
#include "ui_kit/people/search/person_search.h"

#include <gmock/gmock.h>

// The program at the contacts tab, with a note of what it has sent. The company is put back afterwards.
class ContactsTest : public AppTest {
 protected:
  ContactsTest() {
    network.fate = [this](bool isFromClient, const QByteArray& datagram) {
      const auto header = Messagex::fastParseWithData(datagram);
      if (isFromClient && header) sent[header->mCmd].append(datagram);
      return LoopbackNetwork::Copies{0};
    };
  }
  ~ContactsTest() override {
    service.organisation = company_;
    service.im.friends().friendResult.reset();
  }

  void openTab(const QString& user) {
    signIn(user);
    phone.advance(3);
    phone.tap({160, 545});
    phone.advance(1);
    sent.clear();
  }
  // Only friends, and the people of these departments, are contacts.
  void restrictTo(const QList<quint32>& departments) {
    service.organisation.mode = 2;
    service.organisation.granted = departments;
  }
  void tap(const QString& text) {
    phone.tapText(text);
    phone.advance(0.6);
  }
  void back() {
    main()->navigationController()->popViewControllerAnimated(false);
    phone.advance(0.6);
  }
  void refreshDirectory() {
    main()->refresh();
    phone.advance(3);
  }
  void openCard(const QString& account) {
    router::openPersonCard(person(account));
    phone.advance(1);
  }

  Person* person(const QString& account) const {
    return accountStore().main().first<Person>({"account = %@", account + '@' + Organisation::kDomain});
  }
  Organisation::Person atServer(const QString& account) const {
    return *service.organisation.personWithId(idOf(account));
  }
  static ContactsController& tab() {
    return dynamic_cast<ContactsController&>(*main()->viewControllers()[1]);
  }
  static std::shared_ptr<ViewController> top() { return main()->navigationController()->topViewController(); }
  static QString topName() { return top()->className(); }
  static TableView& topTable() { return *dynamic_cast<TableViewController&>(*top()).tableView(); }
  // The names that the search finds for a text; it is ended again.
  QStringList hits(PersonSearch& search, const QString& text) {
    search.searchBar()->becomeFirstResponder();
    phone.type(text);
    phone.settle();
    QStringList names;
    for (int row = 0; row < search.results().count(); ++row) {
      names << search.results().itemAtIndexPath({0, row})->valueForKey("name").text();
    }
    phone.key(Qt::Key_Escape);
    return names;
  }

  QMap<int, QList<QByteArray>> sent;  // by command

 private:
  const Organisation company_ = service.organisation;
};
