#pragma once

#include "api/router.h"
#include "app/app_test.h"
#include "platform/device/desktop.h"
#include "platform/views/controllers/navigation_controller.h"
#include "utilities/files.h"

#include <gmock/gmock.h>
#include <QFileInfo>

// The program with a desktop that notes what it is handed.
class FilesTest : public AppTest {
 protected:
  FilesTest() {
    desktop::setUrlOpener([this](const QString& url) {
      opened.append(url);
      return hasPrograms;
    });
  }
  ~FilesTest() override { desktop::setUrlOpener({}); }

  // Signs in and follows these rows of the More tab.
  void begin(const QString& user, const QStringList& rows = {}) {
    signIn(user);
    phone.advance(2);
    if (!rows.isEmpty()) go(QStringList{"更多"} + rows);
  }
  void go(const QStringList& texts) {
    for (const QString& text : texts) {
      phone.tapText(phone.texts().contains(' ' + text) ? ' ' + text : text);
      phone.advance(1);
    }
  }
  void back() {
    phone.key(Qt::Key_Escape);
    phone.advance(1);
  }
  static std::shared_ptr<ViewController> top() { return main()->navigationController()->topViewController(); }

  static QString pathOf(const QString& name) {
    return Accountx::currentAccount()->accountPath() + '/' + name;
  }
  static QString put(const QString& name, const QByteArray& data = "x") {
    files::createFolder(QFileInfo(pathOf(name)).path());
    files::writeAtomically(pathOf(name), data);
    return pathOf(name);
  }

  QStringList opened;
  bool hasPrograms = true;
};

#define EXPECT_SHOWS(text) EXPECT_TRUE(phone.shows(text)) << phone.texts().join(" | ").toStdString()
