#pragma once

#include "app/app_test.h"
#include "platform/base/site_settings.h"

class Switch;

// 林悦 in her settings. The service's people are as before when the test ends, and nothing is locked.
class SettingsTest : public AppTest {
 protected:
  SettingsTest();
  ~SettingsTest() override;

  // Signs in and opens the More tab.
  void begin();
  // Taps one text after the other, each when the screen has come to rest.
  void go(const QStringList& texts);
  void back();
  QString shownAs(const QString& words) const;  // the whole text
  // In the field that has the caret, in place of what it holds.
  void retype(const QString& text);
  // Of the main stack.
  static std::shared_ptr<ViewController> top();
  template <class Screen>
  static Screen* on() {
    return dynamic_cast<Screen*>(top().get());
  }
  Switch& switchOf(const QString& title);
  void turn(const QString& title);
  // Lets real sockets work, while the clock stands still.
  [[nodiscard]] bool comesTrue(const std::function<bool()>& condition);
  [[nodiscard]] bool comesToShow(const QString& text);

  void minimiseAndRestore();
  void setNetwork(bool isThere);
  // What the client has sent with that command since the test began, less repetitions.
  QList<QByteArray> sent(quint16 cmd) const;
  const Organisation::Person& atServer() const;

  const quint32 own = idOf("linyue");
  std::set<quint16> lost;  // commands that never arrive, in either direction

 private:
  const Organisation::Person before_ = atServer();
  const SiteSettingsOverride site_;
  QList<QByteArray> sent_;
};
