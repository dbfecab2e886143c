#pragma once

#include "platform/device/web/web_module.h"

#include <memory>
#include <QPointer>
#include <QWebEnginePage>

class QWebEngineDownloadRequest;

// The engine's page with its decisions taken: no window, dialog or program is opened for it, and it reports
// its loads and its height.
class EnginePage : public QWebEnginePage {
 public:
  EnginePage(QWebEngineProfile* profile, WebPage::Receiver receiver, QObject* parent);

  // The user has asked for something here: what comes of it may be a file, or a word of the page. One that
  // says more would leave him nothing but its alerts.
  void userAsked() {
    asked_ = this;
    mayAlert_ = true;
  }
  // For the page where the user has asked last, and one for each time. The engine's own word on whose file it
  // is ends the program when that page has gone.
  static void take(QWebEngineDownloadRequest& file);

 protected:
  bool acceptNavigationRequest(const QUrl& url, NavigationType type, bool isMainFrame) override;
  void javaScriptConsoleMessage(JavaScriptConsoleMessageLevel, const QString& message, int,
                                const QString&) override;
  void javaScriptAlert(const QUrl&, const QString& text) override {
    if (std::exchange(mayAlert_, false)) receiver_.alerted(text);
  }
  // The engine wants the answers at once, and nobody here waits for the user.
  bool javaScriptConfirm(const QUrl&, const QString&) override { return false; }
  bool javaScriptPrompt(const QUrl&, const QString&, const QString&, QString*) override { return false; }
  QStringList chooseFiles(FileSelectionMode, const QStringList&, const QStringList&) override { return {}; }

 private:
  void fetch(QWebEngineDownloadRequest& file);
  void follow(const QWebEngineLoadingInfo& load);
  void endMeasuring();

  static inline QPointer<EnginePage> asked_;
  const WebPage::Receiver receiver_;
  bool mayAlert_ = true;
  QUrl allowed_;                     // has been asked for as a new window
  bool mayStillCome_ = false;        // the page of a load that has ended without an error
  std::shared_ptr<char> measuring_;  // while the end of a load waits for the height of its page
};
