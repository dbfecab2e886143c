#include "app/tour/tour.h"

#include "directory/person.h"
#include "platform/device/web/web_view.h"
#include "platform/objects/object_context.h"
#include "platform/views/bars/bar_button_item.h"
#include "platform/views/bars/navigation_item.h"
#include "platform/views/controllers/navigation_controller.h"
#include "platform/views/scrolling/scroll_view.h"
#include "service/feed/feed_history.h"
#include "service/feed/scenery.h"
#include "service/messages/sample_messages.h"

#include <QDeadlineTimer>

namespace {

std::shared_ptr<Responder> keyTarget() {
  const auto window = WindowStack::shared().keyWindow();
  if (const auto root = window->rootViewController()) return root->keyTarget();
  return window;
}

bool hasPage(const View& view) {
  return dynamic_cast<const WebView*>(&view) ||
         std::ranges::any_of(view.subviews(), [](const auto& inner) { return hasPage(*inner); });
}

}  // namespace

Tour::Tour() {
  for (quint32 seed = 0; seed < 3; ++seed) {
    library.addData(QString("旅行/风景%1.jpg").arg(seed),
                    scenery::jpeg(scenery::Kind(seed), seed, {480, 360}));
  }
  service.givePortraits();
  service.tellHistory([this] { SampleMessages(service, library.path()).tellHistory(); });
  tellFeedHistory(service);
  begin();
  phone.advance(3);
  go({"联系人"});
  const int skin = qEnvironmentVariable("YARROWEN_SKIN", "3").toInt();
  walk({"更多", "系统设置", "皮肤", {45.0 + 77 * skin, 115}});
  back();
  back();
  if (qEnvironmentVariableIsSet("YARROWEN_OFFLINE")) {
    network.fate = [](bool, const QByteArray&) { return LoopbackNetwork::Copies{}; };
    phone.advance(200);
  }
}

void Tour::walk(const std::vector<Step>& steps) {
  phone.tap({25, 555});
  turnWheel(2000);
  for (const Step& step : steps) take(step);
}

void Tour::leave() {
  for (int presses = 0; presses < 8 && !isAtTabs(); ++presses) back();
  if (isAtTabs()) return back();  // a bar may still be open
  ADD_FAILURE() << "Esc does not leave " << front().toStdString();
  if (main()->presentedViewController()) main()->dismissViewControllerAnimated(false);
  main()->navigationController()->popToRootViewControllerAnimated(false);
  phone.advance(1);
}

bool Tour::comesAbout(const std::function<bool()>& condition) {
  for (int turn = 0; turn < 20 && !condition(); ++turn) phone.advance(0.1);
  return condition() || (!HasFailure() && comesTrue(condition));
}

void Tour::take(const Step& step) {
  if (step.action) {
    step.action();
  } else if (step.text.isEmpty()) {
    press(step.point);
  } else if (const View* view = reach(step.text)) {
    press(ScreenDriver::middleOf(*view));
  }
  phone.advance(0.8);
}

void Tour::press(const QPointF& point) { phone.tap(point); }

void Tour::hold(const QPointF& point) { phone.rightClick(point); }

void Tour::turnWheel(double way) {
  phone.wheel({160, 300}, {0, way});
  phone.advance(1.5);  // a list that still springs back takes no tap
}

View* Tour::reach(const QString& text) {
  View* found = nullptr;
  const auto look = [&] {
    found = phone.viewShowing(shownAs(text));
    auto* list = found ? found->enclosing<ScrollView>() : nullptr;
    return found && (!list || list->bounds().contains(found->convert(found->bounds().center(), list)));
  };
  // Where it is, further down, further up; or a worker has yet to bring it.
  for (int turn = 0; turn < 24 && !look(); ++turn) turnWheel(turn < 8 ? -200 : 200);
  EXPECT_TRUE(comesAbout(look)) << text.toStdString() << " is not among "
                                << phone.texts().join(" | ").toStdString();
  return found;
}

Step Tour::typing(const QString& text) {
  return [=, this] { phone.type(text); };
}

Step Tour::pressing(int key) {
  return [=, this] { phone.key(key); };
}

Step Tour::holding(const QString& text) {
  return [=, this] {
    if (const View* view = reach(text)) hold(ScreenDriver::middleOf(*view));
  };
}

Step Tour::rightItem() { return {298, 42}; }

QString Tour::front() { return keyTarget()->className(); }

bool Tour::isAtTabs() { return keyTarget() == main()->selectedViewController(); }

Person* Tour::person(const QString& name) { return accountStore().main().first<Person>({"name = %@", name}); }

void Tour::keepPicture(const QString& name) {
  if (!qEnvironmentVariableIsSet("YARROWEN_PICTURES")) return;
  const QDeadlineTimer end(hasPage(*WindowStack::shared().keyWindow()) ? 3000 : 100);
  EXPECT_TRUE(comesTrue([&] { return phone.advance(0.01), end.hasExpired(); }));
  phone.keepPicture(name);
}
