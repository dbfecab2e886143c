#pragma once

#include "platform/device/web/web_module.h"

#include <memory>
#include <QWebEnginePage>

class QWebEngineDownloadRequest;

// The engine's page with its decisions taken: no window, dialog or program is opened for it, and it reports
// its loads and its height.
class EnginePage : public QWebEnginePage {
 public:
  EnginePage(QWebEngineProfile* profile, WebPage::Receiver receiver, QObject* parent);

  // The user has asked for something: what comes of it may be a file.
  void allowFile() { mayFetchFile_ = true; }
  // One for each time that the user has asked.
  void fetch(QWebEngineDownloadRequest& file);

 protected:
  bool acceptNavigationRequest(const QUrl& url, NavigationType type, bool isMainFrame) override;
  void javaScriptConsoleMessage(JavaScriptConsoleMessageLevel, const QString& message, int,
                                const QString&) override;
  void javaScriptAlert(const QUrl&, const QString& text) override { receiver_.alerted(text); }
  // The engine wants the answers at once, and nobody here waits for the user.
  bool javaScriptConfirm(const QUrl&, const QString&) override { return false; }
  bool javaScriptPrompt(const QUrl&, const QString&, const QString&, QString*) override { return false; }
  QStringList chooseFiles(FileSelectionMode, const QStringList&, const QStringList&) override { return {}; }

 private:
  void follow(const QWebEngineLoadingInfo& load);
  void endMeasuring();

  const WebPage::Receiver receiver_;
  QUrl allowed_;  // has been asked for as a new window
  bool mayFetchFile_ = false;
  bool mayStillCome_ = false;        // the page of a load that has ended without an error
  std::shared_ptr<char> measuring_;  // while the end of a load waits for the height of its page
};
