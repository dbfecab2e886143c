#include "platform/base/files.h"
#include "platform/base/manual_clock.h"
#include "platform/base/reachability.h"
#include "platform/views/tree/application_notices.h"
#include "platform/views/tree/image_view.h"
#include "service/web/http_server.h"
#include "support/built_program.h"
#include "support/print_qt.h"
#include "support/test_certificate.h"
#include "transfer/web_cache/view_file_loader.h"
#include "transfer/web_cache/web_pictures.h"

#include <gmock/gmock.h>

#include <QDir>
#include <QImage>
#include <QSslKey>
#include <QSslServer>

using testing::ElementsAre;

namespace {

using Manager = LMWebFileManager;

// The objects are the bytes in capitals.
std::any toObject(const QByteArray& data) { return data == "junk" ? std::any() : QString(data.toUpper()); }
QByteArray toData(const std::any& object) { return std::any_cast<QString>(object).toUtf8(); }

class WebCache : public testing::Test {
 protected:
  WebCache() {
    Reachability::fix(NetworkKind::kWifi);
    cache.clearDisk();
    http.answer("/", [](const HttpServer::Request& request) {
      return HttpServer::Response{.body = request.path.mid(1).toUtf8()};
    });
    http.answer("/gone", [](auto&) { return HttpServer::Response{.status = 404, .body = "no"}; });
    for (const auto [path, how] :
         {std::pair{"/never", HttpServer::Response::kNever}, {"/cut", HttpServer::Response::kCutHalfway}}) {
      http.answer(path, [how = how](auto&) { return HttpServer::Response{.body = "abcd", .delivery = how}; });
    }
  }
  ~WebCache() override { clock.settle(); }

  // Notes "OBJECT/cache type", or the error's code.
  Manager::Completed note() {
    return [this](const Manager::Result& result) {
      const auto* object = std::any_cast<QString>(&result.object);
      results.append(result.error ? QString::number(result.error->code)
                                  : (object ? *object : "") + '/' + QString::number(result.cacheType));
    };
  }
  Manager::Request ask(const QString& path, unsigned options = 0) {
    return manager.download(http.url(path), options, {}, note());
  }
  QStringList outcome() {
    EXPECT_TRUE(BuiltProgram::waitUntil([&] { return !manager.isRunning(); }));
    clock.settle();
    return std::exchange(results, {});
  }
  void waitForRequests(int count) {
    ASSERT_TRUE(BuiltProgram::waitUntil([&] { return http.requests.size() >= count; }));
  }

  ManualClock clock;
  HttpServer http;
  LMFileCache cache{"test", toObject, toData};
  Manager manager{cache, toObject};
  QStringList results;
};

}  // namespace

TEST_F(WebCache, FetchesAFileOnceAndThenHasItInMemoryAndOnDisk) {
  QList<std::pair<qint64, qint64>> progress;
  manager.download(
      http.url("/abc"), 0,
      [&](qint64 received, qint64 expected) {
        progress.append({received, expected});
      },
      note());
  ask("/abc");
  clock.settle();
  EXPECT_THAT(outcome(), ElementsAre("ABC/0", "ABC/0"));
  EXPECT_THAT(progress, ElementsAre(std::pair(0, -1), std::pair(0, 3), std::pair(3, 3)));
  ask("/abc");
  EXPECT_THAT(results, ElementsAre("ABC/2"));
  cache.clearMemory();
  ask("/abc");
  EXPECT_THAT(outcome(), ElementsAre("ABC/2", "ABC/1"));
  EXPECT_EQ(http.requests.size(), 1);

  ask("/abc", Manager::kRefreshCached);
  EXPECT_THAT(outcome(), ElementsAre("ABC/2", "ABC/0"));
  ask("/light", Manager::kMemoryOnly);
  EXPECT_THAT(outcome(), ElementsAre("LIGHT/0"));
  ask("/junk");
  EXPECT_THAT(outcome(), ElementsAre("/0"));
  EXPECT_EQ(cache.getDiskCount(), 1);
}

TEST_F(WebCache, RemembersWhatHasFailedUnlessTheNetworkWasAway) {
  for (const auto [options, code] : {std::pair{0u, "404"}, {0u, "-1100"}, {Manager::kRetryFailed, "404"}}) {
    ask("/gone", options);
    EXPECT_THAT(outcome(), ElementsAre(code));
  }
  EXPECT_EQ(http.requests.size(), 2);
  ask("/never");
  waitForRequests(3);
  clock.advance(15);
  EXPECT_THAT(outcome(), ElementsAre("-1001"));
  for (const auto [network, code] : {std::pair{NetworkKind::kNone, "-1009"}, {NetworkKind::kWifi, "-1005"}}) {
    Reachability::fix(network);
    ask("/cut");
    EXPECT_THAT(outcome(), ElementsAre(code));
  }
  manager.download(QUrl("file:///etc/passwd"), 0, {}, note());
  manager.download({}, 0, {}, note());
  EXPECT_THAT(outcome(), ElementsAre("-1100", "-1002"));
  EXPECT_EQ(cache.getDiskCount(), 0);
}

TEST_F(WebCache, RunsTwoDownloadsAndLeavesNobodyWaitingWhenOneIsCancelled) {
  const auto first = ask("/never?1");
  const auto second = ask("/never?2");
  const auto owner = ask("/a");
  ask("/a");
  const auto joined = ask("/a");
  waitForRequests(2);
  clock.settle();
  EXPECT_EQ(http.requests.size(), 2);
  for (const auto& request : {owner, first, second}) request->cancel();
  joined->cancel();
  EXPECT_THAT(outcome(), ElementsAre("A/0", "/0"));
}

TEST_F(WebCache, FetchesOverTlsOnlyFromAServerThatItTrusts) {
  const TestCertificate certificate;
  const QSslConfiguration usual = QSslConfiguration::defaultConfiguration();
  QSslConfiguration own = usual, trusting = usual;
  own.setLocalCertificate(QSslCertificate(*files::read(certificate.path)));
  own.setPrivateKey(QSslKey(*files::read(certificate.keyPath), QSsl::Ec));
  own.setPeerVerifyMode(QSslSocket::VerifyNone);
  trusting.addCaCertificate(own.localCertificate());
  const auto fetch = [&](const QSslConfiguration& client, unsigned options) {
    QSslServer server;
    server.setSslConfiguration(own);
    EXPECT_TRUE(server.listen(QHostAddress::LocalHost));
    QObject::connect(&server, &QTcpServer::pendingConnectionAvailable, [&] {
      QTcpSocket* const socket = server.nextPendingConnection();
      QObject::connect(socket, &QTcpSocket::readyRead, [socket] {
        if (socket->readAll().endsWith("\r\n"))
          socket->write("HTTP/1.1 200 OK\r\nContent-Length: 2\r\n\r\nok");
      });
    });
    QSslConfiguration::setDefaultConfiguration(client);
    manager.download(QString("https://127.0.0.1:%1/").arg(server.serverPort()), options, {}, note());
    return outcome();
  };
  EXPECT_THAT(fetch(trusting, 0), ElementsAre("OK/0"));
  EXPECT_THAT(fetch(usual, 0), ElementsAre(QString::number(WebFileError::kUntrustedServer)));
  EXPECT_THAT(fetch(usual, Manager::kAllowInvalidCertificates), ElementsAre("OK/0"));
}

TEST_F(WebCache, AsksItsDelegate) {
  const auto delegate = std::make_shared<LMWebFileManagerDelegate>(LMWebFileManagerDelegate{
      [](const QUrl& url) { return url.path() != "/forbidden"; },
      [](const std::any& object, const QUrl&) -> std::any { return std::any_cast<QString>(object) + '!'; }});
  manager.delegate = delegate;
  ask("/forbidden");
  ask("/a");
  EXPECT_THAT(outcome(), ElementsAre("/0", "A!/0"));
  EXPECT_EQ(files::read(cache.defaultCachePathForKey(manager.cacheKeyForURL(http.url("/a")))), "A!");
}

TEST_F(WebCache, CleansUpByAgeAndThenBySize) {
  for (const int day : {7, 6, 5, 4, 3}) {
    const QString key = day == 3 ? "abc" : QString::number(day);
    cache.storeFile({}, QByteArray(100, 'x'), key, false, true);
    clock.settle();
    QFile file(cache.defaultCachePathForKey(key));
    ASSERT_TRUE(file.open(QIODevice::ReadOnly) &&
                file.setFileTime(clock.now().addSecs(-day * 86400), QFile::FileModificationTime));
  }
  cache.cleanDisk();
  clock.settle();
  EXPECT_EQ(cache.getSize(), 400u);
  cache.maxCacheSize = 399;
  cache.cleanDisk();
  clock.settle();
  EXPECT_THAT(QDir(cache.diskCachePath()).entryList(QDir::Files),
              ElementsAre("900150983cd24fb0d6963f7d28e17f72"));
}

TEST_F(WebCache, LooksInFurtherFoldersButWritesAndRemovesOnlyInItsOwn) {
  LMFileCache shipped("shipped", toObject, toData);
  const QUrl url = http.url("/a");
  const QString key = manager.cacheKeyForURL(url);
  shipped.storeFile({}, "shipped", key, false, true);
  cache.addReadOnlyCachePath(shipped.diskCachePath());
  cache.storeFile(QString("own"), key);
  EXPECT_TRUE(manager.diskFileExistsForURL(url));
  std::pair<int, quint64> size;
  cache.calculateSize([&](int count, quint64 bytes) { size = {count, bytes}; });
  clock.settle();
  EXPECT_EQ(size, std::pair(1, 3ull));

  for (const bool fromDisk : {false, true}) {
    cache.removeFileForKey(key, fromDisk);
    EXPECT_EQ(manager.diskFileExistsForURL(url), !fromDisk);
    ask("/a");
    EXPECT_THAT(outcome(), ElementsAre(fromDisk ? "SHIPPED/1" : "OWN/1"));
  }
  EXPECT_TRUE(http.requests.isEmpty());
}

TEST_F(WebCache, StartsTheNewestDownloadFirstWhenToldTo) {
  LMWebFileDownloader& downloader = manager.fileDownloader();
  downloader.executionOrder = LMWebFileDownloader::kLastInFirstOut;
  downloader.maxConcurrentDownloads = 1;
  QList<QByteArray> arrived;
  for (const QString path : {"/a", "/b", "/c"}) {
    downloader.downloadFile(http.url(path), 0, {}, [&](const auto& result) { arrived << result.data; }, {});
  }
  ASSERT_TRUE(BuiltProgram::waitUntil([&] { return downloader.currentDownloadCount() == 0; }));
  EXPECT_THAT(arrived, ElementsAre("c", "b", "a"));
}

TEST_F(WebCache, KeepsFewLargePicturesInMemoryAndNoneWhenItRunsShort) {
  LMFileCache& pictures = web_pictures::manager().fileCache();
  const QImage large(1600, 1600, QImage::Format_RGB32);
  for (int i = 0; i < 20; ++i) pictures.storeFile(large, QString::number(i), false);
  EXPECT_FALSE(pictures.fileFromMemoryCacheForKey("9").has_value());
  EXPECT_TRUE(pictures.fileFromMemoryCacheForKey("10").has_value());
  postNotification(kApplicationDidReceiveMemoryWarningNotification);
  clock.settle();
  EXPECT_FALSE(pictures.fileFromMemoryCacheForKey("19").has_value());
}

TEST_F(WebCache, AViewThatIsUsedAgainGetsOnlyItsLatestFile) {
  const auto view = std::make_shared<ImageView>();
  for (const QUrl& url : {http.url("/old"), QUrl(), http.url("/new")}) {
    view_file_loader::setFileWithURL(view, url, {},
                                     {.completed = note(), .changeObj = toObject, .changeData = toData});
  }
  ASSERT_TRUE(BuiltProgram::waitUntil([] { return !Manager::sharedManager({}, {}).isRunning(); }));
  EXPECT_THAT(results, ElementsAre("NEW/0"));
}
