#include "app/settings/settings_test.h"

#include "platform/base/reachability.h"
#include "platform/views/controllers/navigation_controller.h"
#include "platform/views/controls/switch.h"
#include "platform/views/lists/table_view_cell.h"
#include "platform/views/tree/application_notices.h"
#include "service/site_values.h"
#include "settings/lock/pattern_lock.h"
#include "support/built_program.h"

#include <QtEndian>

namespace {

quint16 commandOf(const QByteArray& datagram) { return qFromBigEndian<quint16>(datagram.constData() + 2); }

}  // namespace

SettingsTest::SettingsTest() : site_(siteValuesOf(service)) {
  network.fate = [this](bool isFromClient, const QByteArray& datagram) {
    if (isFromClient && !sent_.contains(datagram)) sent_.append(datagram);
    return lost.contains(commandOf(datagram)) ? LoopbackNetwork::Copies{} : LoopbackNetwork::Copies{0};
  };
}

SettingsTest::~SettingsTest() {
  network.fate = nullptr;
  setNetwork(true);
  pattern_lock::setPattern("");
  service.im.settings().refuses = false;
  service.im.settings().signOutComputer(own);
  service.im.directory().change(before_);
  phone.advance(3);
}

void SettingsTest::begin() {
  signIn("linyue");
  phone.advance(1);
  if (phone.shows("跳过")) go({"跳过"});
  go({"更多"});
}

void SettingsTest::go(const QStringList& texts) {
  for (const QString& text : texts) {
    phone.tapText(shownAs(text));
    phone.advance(1);
  }
}

QString SettingsTest::shownAs(const QString& words) const {
  const QStringList texts = phone.texts();
  for (const QString& exact : {words, ' ' + words}) {
    if (texts.contains(exact)) return exact;
  }
  return texts.filter(words).value(0, words);
}

void SettingsTest::back() {
  phone.key(Qt::Key_Escape);
  phone.advance(1);
}

void SettingsTest::retype(const QString& text) {
  phone.key(Qt::Key_A, Qt::ControlModifier);
  phone.key(Qt::Key_Backspace);
  phone.type(text);
}

std::shared_ptr<ViewController> SettingsTest::top() {
  return main()->navigationController()->topViewController();
}

Switch& SettingsTest::switchOf(const QString& title) {
  return dynamic_cast<Switch&>(
      *phone.viewShowing(shownAs(title))->enclosing<TableViewCell>()->accessoryView());
}

void SettingsTest::turn(const QString& title) {
  phone.tapView(switchOf(title));
  phone.advance(0.5);
}

bool SettingsTest::comesTrue(const std::function<bool()>& condition) {
  return BuiltProgram::waitUntil([&] {
    phone.settle();
    return condition();
  });
}

bool SettingsTest::comesToShow(const QString& text) {
  return comesTrue([&] { return phone.shows(text); });
}

void SettingsTest::minimiseAndRestore() {
  postNotification(kApplicationWillResignActiveNotification);
  postNotification(kApplicationDidBecomeActiveNotification);
}

void SettingsTest::setNetwork(bool isThere) {
  Reachability::fix(isThere ? NetworkKind::kWifi : NetworkKind::kNone);
  phone.advance(0.5);
}

QList<QByteArray> SettingsTest::sent(quint16 cmd) const {
  QList<QByteArray> found = sent_;
  found.removeIf([cmd](const QByteArray& datagram) { return commandOf(datagram) != cmd; });
  return found;
}

const Organisation::Person& SettingsTest::atServer() const { return *service.organisation.personWithId(own); }
