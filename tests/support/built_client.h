#pragma once

#include "support/built_program.h"

#include <QJsonArray>
#include <QPointF>
#include <QTemporaryDir>

// The program yarrowenw as it ships, without a display and with a home of its own. A test acts as a user
// does, and judges by the store, the log and what the servers hear.
//
//   BuiltService service;
//   BuiltClient client(service.port());
//   client.signIn("linyue");
//   EXPECT_TRUE(client.comesToStore("SELECT 1 FROM ZPERSON WHERE ZNAME = '陈默'"));
class BuiltClient : public BuiltProgram {
 public:
  static constexpr char kProgram[] = "src/yarrowenw";
  // Without the address of a session bus it finds no desktop. Its name decides who is asked for secrets.
  explicit BuiltClient(quint16 routePort, const QStringList& options = {}, const QString& program = kProgram,
                       const QString& bus = {}, const QString& desktop = "GNOME");
  ~BuiltClient();

  // At the login screen of a first start: the part of the account before the "@".
  void signIn(const QString& person);
  // Each returns when the program has taken it.
  void type(const QString& text) { order({"type", text}); }
  void key(int key) { order({"key", key}); }
  void tap(const QPointF& point) { order({"tap", point.x(), point.y()}); }
  void minimise() { order({"minimise"}); }
  void closeWindow() { order({"close"}); }
  // The words with which a desktop would open it again, behind the program's own name.
  QStringList commandAtNextLogin();
  // Leaves it no time to note anything, and starts it with the same home.
  void killAndStartAgain();
  void startAgain();                      // once it has ended
  void keepPicture(const QString& name);  // as ScreenDriver does

  QString home() const { return home_.path(); }
  QString log() const;
  // The first column of what a query finds in the account's store; nothing while there is none.
  QStringList stored(const QString& query) const;
  [[nodiscard]] bool comesToStore(const QString& query) const;

 private:
  void order(const QJsonArray& words);

  QTemporaryDir home_;
};
