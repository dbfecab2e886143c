#include "app/app_delegate.h"
#include "directory/domain.h"
#include "directory/person.h"
#include "platform/base/reachability.h"
#include "platform/views/tree/screen.h"
#include "store/account/system_setting.h"
#include "utilities/utility.h"

#include "platform/objects/save_context.h"
#include "programs/client_home.h"

#include <algorithm>
#include <cstdio>
#include <QApplication>
#include <QElapsedTimer>
#include <QTimer>

// The client as it signs in for the first time to a large company. The arguments are its home folder, the
// port of the route server, the password, the id and the login name of the user and the number of people.
// Once the user can see all of them it prints how long that took from the start, the longest time for which
// the main thread didn't come to draw, and the longest that a tap took which stores something.

namespace {

void prepare(const QStringList& arguments) {
  const ClientHome home{.folder = arguments[1],
                        .name = arguments[5],
                        .personId = arguments[4].toLongLong(),
                        .messagePort = quint16(arguments[2].toUShort() + 1)};
  home.make([&] {
    accountStore().save([&](SaveContext& save) {
      auto* user = save.create<Person>();
      user->setPersonId(home.personId);
      user->setAccount(home.name);
    });
  });
  Reachability::fix(NetworkKind::kWifi);
  UserDefaults::standard().set(Accountx::kServerHost, QStringLiteral("127.0.0.1"));
  UserDefaults::standard().set(Accountx::kServerPort, arguments[2]);
  home.remember(Utility::md5(arguments[3]));
}

// Draws as somebody's scrolling would have it, and taps now and then.
class Hand : public QObject {
 public:
  explicit Hand(int people) : people_(people) {
    timer_.setTimerType(Qt::PreciseTimer);
    connect(&timer_, &QTimer::timeout, this, &Hand::move);
    timer_.start(5);
    sinceStart_.start();
  }

 private:
  void move() {
    if (sinceMove_.isValid()) longestStall_ = std::max(longestStall_, sinceMove_.nsecsElapsed() / 1e9);
    if (++moves_ % 10 == 0) {
      QElapsedTimer tap;
      tap.start();
      accountStore().save([this](SaveContext& save) {
        if (auto* setting = save.first<SystemSetting>()) setting->setMessageListTime(moves_);
      });
      longestTap_ = std::max(longestTap_, tap.nsecsElapsed() / 1e9);
      ObjectContext& main = accountStore().main();
      qint64 placed = 0;  // a few belong to a partner company
      if (main.count<Person>() >= people_) {
        for (const auto* company : main.find<Domain>()) placed += company->numOfAllPerson();
      }
      if (placed >= people_) {
        std::printf("%.4f %.4f %.4f\n", sinceStart_.nsecsElapsed() / 1e9, longestStall_, longestTap_);
        std::fflush(stdout);
        _exit(0);
      }
    }
    sinceMove_.start();
  }

  const int people_;
  QTimer timer_;
  QElapsedTimer sinceStart_, sinceMove_;
  int moves_ = 0;
  double longestStall_ = 0, longestTap_ = 0;
};

}  // namespace

int main(int argc, char** argv) {
  QApplication application(argc, argv);
  const QStringList arguments = QApplication::arguments();
  prepare(arguments);
  Screen screen;
  AppDelegate::shareDelegate().didFinishLaunching(false);
  screen.show();
  Hand hand(arguments[6].toInt());
  return QApplication::exec();
}
