#pragma once

#include "platform/device/web/web_module.h"

#include <memory>
#include <QCache>
#include <QDateTime>
#include <QPointer>
#include <QWebEnginePage>

class QWebEngineDownloadRequest;
class QWebEngineUrlRequestJob;

// The engine's page with its decisions taken: no window, dialog or program is opened for it, and it reports
// its loads and its height.
class EnginePage : public QWebEnginePage {
 public:
  static constexpr char kDialogScheme[] = "yarrowen-dialog";

  EnginePage(QWebEngineProfile* profile, WebPage::Receiver receiver, QObject* parent);
  ~EnginePage() override;

  // For all pages that it will have.
  static void prepare(QWebEngineProfile& profile);
  // The user has asked for something here: what comes of it may be a file, or some words of the page. One
  // that never stops would leave him nothing but its alerts.
  void userAsked() {
    asked_ = this;
    mayChoose_ = mayReopen_ = true;
    chosen_.clear();
    dialogsLeft_ = kMostDialogs;
    isToRefused_ = isFrameBack_ = hasOldAnswer_ = false;
  }
  // A script of one of the pages waits for the answer to this.
  static void hear(QWebEngineUrlRequestJob& question);
  // Nobody will answer any more, and until then nothing else can be loaded.
  void endDialog();
  bool isRefusal() const { return isError_ || asksForLogin_; }
  bool asksForLogin() const { return asksForLogin_; }
  int place() const;
  QByteArray returnTo(int place);
  void returnAgain(const QByteArray& way);
  // Asked once for each page that the engine is about to load.
  static bool isFetchedAnew(const QUrl& url) { return std::exchange(fetchedAnew_, {}) == url; }
  // For the field that has wanted them.
  void give(const QStringList& files);
  // For the page where the user has asked last, and one for each time. The engine's own word on whose file it
  // is ends the program when that page has gone.
  static void take(QWebEngineDownloadRequest& file);

 protected:
  bool acceptNavigationRequest(const QUrl& url, NavigationType type, bool isMainFrame) override;
  void javaScriptConsoleMessage(JavaScriptConsoleMessageLevel, const QString& message, int,
                                const QString&) override;
  // Scripts have others in place of these, which the engine wants to be answered at once.
  void javaScriptAlert(const QUrl&, const QString&) override {}
  bool javaScriptConfirm(const QUrl&, const QString&) override { return false; }
  bool javaScriptPrompt(const QUrl&, const QString&, const QString&, QString*) override { return false; }
  QStringList chooseFiles(FileSelectionMode, const QStringList&, const QStringList&) override {
    return std::exchange(chosen_, {});
  }

 private:
  struct Dialog;
  static constexpr int kMostDialogs = 10;

  void fetch(QWebEngineDownloadRequest& file);
  void follow(const QWebEngineLoadingInfo& load);
  QByteArray way() const;  // the history, with what stands in its pages
  void reopen();
  void countForgotten();
  void closeWindow();
  bool goPast(const QUrl& url);
  void endMeasuring();

  static inline QPointer<EnginePage> asked_;
  static inline QUrl fetchedAnew_;
  static inline QHash<QString, EnginePage*> pages_;  // by what only their own scripts know
  // What stood in the editors of the latest pages, at most that many characters.
  static inline QCache<QString, QString> editors_{20'000'000};
  const WebPage::Receiver receiver_;
  const QString name_;
  std::weak_ptr<Dialog> dialog_;
  int dialogsLeft_ = kMostDialogs;
  bool mayChoose_ = false;
  bool mayReopen_ = true;
  bool hasLoggedIn_ = false;  // to a proxy, for the latest load
  QStringList chosen_;
  QUrl link_;                  // the user's latest click was for it, if any
  QUrl allowed_;               // has been asked for as a new window
  QList<int> openers_;         // the places of the pages that have opened windows
  std::optional<int> passed_;  // the place of a page that the way back has just left out
  int forgotten_ = 0;          // pages at the beginning of the history
  int left_ = 0;               // where the page stood there that the latest load was to replace,
  QDateTime leftSince_;        // and since when
  bool mayStillCome_ = false;  // the page of a load that has ended without an error
  bool isReturning_ = false;   // to a page that has not come yet
  bool isToRefused_ = false;   // back to a refused letter, and nobody has asked for anything since
  bool isFrameBack_ = false;   // a frame has led back there
  bool hasOldAnswer_ = false;  // that is out of sight, and its page has come
  bool isError_ = false, asksForLogin_ = false;
  std::shared_ptr<char> measuring_;  // while the end of a load waits for the height of its page
};
