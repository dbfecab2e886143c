#pragma once

#include "app/notices/notices_test.h"
#include "support/no_long_turn.h"
#include "support/test_camera.h"
#include "support/test_photo_library.h"
#include "support/test_sound.h"

class Person;

// One thing that a user does on the way to a screen.
struct Step {
  Step(const char* text) : text(text) {}     // taps what shows it, scrolled into view
  Step(double x, double y) : point(x, y) {}  // taps a picture
  template <std::invocable Action>
  Step(Action action) : action(std::move(action)) {}

  QString text;
  QPointF point;
  std::function<void()> action;
};

// 林悦 with all that the demo holds for her, on her way through the program. She has signed in in blue and
// has then chosen the skin that YARROWEN_SKIN names (0 to 3, else purple). With YARROWEN_OFFLINE set, the
// service has stopped since: that is for the pictures, as some ways then end early.
class Tour : public SettingsTest {
 protected:
  Tour();

  // From the conversations.
  void walk(const std::vector<Step>& steps);
  // Back there by Esc alone.
  void leave();
  // Lets workers work and the clock run. Once the test has failed, it waits no more.
  [[nodiscard]] bool comesAbout(const std::function<bool()>& condition);
  Step typing(const QString& text);
  Step pressing(int key);
  Step holding(const QString& text);
  Step rightItem();
  virtual void press(const QPointF& point);
  virtual void hold(const QPointF& point);

  // The class of what gets the keys: a screen, or the window of an alert, a sheet or a menu.
  static QString front();
  static bool isAtTabs();
  static Person* person(const QString& name);
  // Waits for its pages and pictures, if pictures are kept at all.
  void keepPicture(const QString& name);

  TestCamera camera;
  TestPhotoLibrary library;
  TestSound sound;
  NoLongTurn noLongTurn;

 private:
  void take(const Step& step);
  void turnWheel(double way);
  View* reach(const QString& text);
};
