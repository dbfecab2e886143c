#include "app/app_test.h"
#include "platform/device/desktop.h"

#include <QRandomGenerator>

namespace {

// Somebody who touches everything, faster than screens can follow, while others write and the network comes
// and goes. Whatever it leads to, the program stays up. RESTLESS_SEED and RESTLESS_STEPS look further.
class RestlessUser : public AppTest {
 protected:
  // No link may open the browser of whoever runs this.
  RestlessUser() {
    desktop::setUrlOpener([](const QString&) { return true; });
  }
  ~RestlessUser() override { desktop::setUrlOpener({}); }

  int random(int most) { return int(chance.bounded(most)); }
  QPointF anywhere() { return {double(random(320)), double(random(568))}; }

  void act() {
    switch (random(12)) {
      case 0:
        return phone.drag(anywhere(), anywhere(), random(5) * 0.1 + 0.02);
      case 1:
        return phone.drag({double(random(30)), double(random(568))}, anywhere(), 0.1);
      case 2:
        return phone.wheel(anywhere(), {0, double(random(800) - 400)});
      case 3:
        return phone.longPress(anywhere());
      case 4:
        return phone.doubleTap(anywhere());
      case 5:
        return phone.type(QStringList{"a", "@", "你好", "😀", " "}[random(5)]);
      case 6: {
        constexpr int kKeys[] = {Qt::Key_Escape, Qt::Key_Return, Qt::Key_Backspace,
                                 Qt::Key_Tab,    Qt::Key_Up,     Qt::Key_Down};
        phone.key(kKeys[random(int(std::size(kKeys)))]);
        return;
      }
      case 7: {
        const QStringList texts = phone.texts();
        View* const shown = texts.isEmpty() ? nullptr : phone.viewShowing(texts[random(int(texts.size()))]);
        if (shown) phone.tapView(*shown);
        return;
      }
      case 8: {
        BaseChatSendVo text;
        text.type = 1;
        text.recverIds = {idOf("linyue")};
        text.context = QString::number(random(1000));
        return service.im.chat().sendText(idOf("chenmo"), text);
      }
      default:
        phone.tap(anywhere());
    }
  }

  QRandomGenerator chance{quint32(qEnvironmentVariableIntValue("RESTLESS_SEED"))};
};

TEST_F(RestlessUser, NeverBringsTheProgramDown) {
  const int steps =
      qEnvironmentVariableIsSet("RESTLESS_STEPS") ? qEnvironmentVariableIntValue("RESTLESS_STEPS") : 600;
  for (int step = 0; step < steps; ++step) {
    if (!main() && form() && random(20) == 0) signIn("linyue");
    if (random(100) == 0) {
      const bool isCut = random(2);
      network.fate = [isCut](bool, const QByteArray&) {
        return isCut ? LoopbackNetwork::Copies{} : LoopbackNetwork::Copies{0};
      };
    }
    act();
    phone.advance(random(4) * 0.08);
    if (step % 100 == 0) phone.keepPicture(QString("restless-%1").arg(step));
  }
}

}  // namespace
