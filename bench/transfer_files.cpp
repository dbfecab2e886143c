#include "api/accountx.h"
#include "api/shell.h"
#include "api/singleton_object.h"
#include "directory/person.h"
#include "harness/bar.h"
#include "platform/base/folders.h"
#include "platform/base/notification_center.h"
#include "platform/base/site_settings.h"
#include "platform/base/thread_manager.h"
#include "platform/objects/save_context.h"
#include "protocol/codec/records/servers2.h"
#include "reference/socket_copy.h"
#include "store/account/account_store.h"
#include "store/account/db_manager.h"
#include "store/conversations/chat_state.h"
#include "store/conversations/single_chat_detail.h"
#include "transfer/engine/tcp_stream.h"
#include "transfer/offline_files/offline_file.h"
#include "transfer/offline_files/upload_file_operation.h"
#include "transfer/transfers.h"
#include "utilities/digests.h"
#include "utilities/files.h"

#include <arpa/inet.h>
#include <unistd.h>
#include <QBuffer>
#include <QElapsedTimer>
#include <QEventLoop>
#include <QRandomGenerator>
#include <QTemporaryDir>
#include <QTimer>

// An offline file of 1 GiB up and down, and 1,000 people's pictures, over real sockets. The far side does no
// more than that of the plain copy, so the difference is the client's.

namespace {

constexpr qint64 kSize = 1 << 30;
constexpr int kPeople = 1000;

// Serves one connection on a thread.
class FarSide {
 public:
  explicit FarSide(const std::function<void(Connection&)>& serve) {
    sockaddr_in address{.sin_family = AF_INET, .sin_addr = {htonl(INADDR_LOOPBACK)}};
    auto* name = reinterpret_cast<sockaddr*>(&address);
    socklen_t size = sizeof address;
    const int listener = socket(AF_INET, SOCK_STREAM, 0);
    if (bind(listener, name, size) || listen(listener, 1) || getsockname(listener, name, &size))
      fail("no port");
    port = ntohs(address.sin_port);
    ServerTable table;
    table.servers = QList<ServerEntry>(15, {.host = "127.0.0.1", .port = port});
    ServerInfo::shareInstance().update(table);
    thread_ = std::jthread([listener, serve] {
      Connection client(std::make_shared<TcpStream>(accept(listener, nullptr, nullptr)));
      close(listener);
      serve(client);
    });
  }
  quint16 port;

 private:
  std::jthread thread_;
};

struct Phone {
  Phone() {
    folders::setHome(home.path());
    const auto account = std::make_shared<Accountx>();
    account->setAccount("linyue@yunshan.example");
    Accountx::setCurrentAccount(account);
    if (!DbManager::setupDbWithAccount()) fail("no store");
    SingletonObject::setQNetWorkStatus(1);
  }
  ~Phone() { accountStore().close(); }

  const QTemporaryDir home;
};

Phone& phone() {
  static Phone phone;
  return phone;
}

const QString& original() {
  static const QString path = [] {
    QFile file(phone().home.filePath("original"));
    file.open(QIODevice::WriteOnly);
    std::vector<quint32> block(1 << 18);
    while (file.pos() < kSize) {
      QRandomGenerator::global()->fillRange(block.data(), 64);
      if (file.write(reinterpret_cast<char*>(block.data()), 1 << 20) < 0) fail("no room for the file");
    }
    fdatasync(file.handle());
    return file.fileName();
  }();
  return path;
}
QString copyPath() { return phone().home.filePath("copy"); }

void checkCopy() {
  static const QString expected = digests::getMd5withFilePath(original());
  if (digests::getMd5withFilePath(copyPath()) != expected) fail("the copy differs");
  QFile::remove(copyPath());
}

double residentMegabytes() {
  return files::read("/proc/self/statm")->split(' ')[1].toDouble() * double(getpagesize()) / 1e6;
}

struct Figures {
  double seconds = 0, longestStall = 0, growth = 0, savesASecond = 0;
};

// Runs the main queue until the work is done.
Figures watch(const std::function<void()>& begin, const std::function<bool()>& isDone) {
  Figures figures;
  const double before = residentMegabytes();
  int saves = 0;
  const auto progress = observe(kFileDownUploadNotification, [&](auto&) { ++saves; });
  QEventLoop loop;
  QTimer tick;
  QElapsedTimer sinceTick;
  QObject::connect(&tick, &QTimer::timeout, [&] {
    figures.longestStall = std::max(figures.longestStall, double(sinceTick.nsecsElapsed()) / 1e9);
    sinceTick.start();
    figures.growth = std::max(figures.growth, residentMegabytes() - before);
    if (isDone()) loop.quit();
  });
  figures.seconds = secondsOf([&] {
    sinceTick.start();
    begin();
    tick.start(1);
    loop.exec();
  });
  figures.savesASecond = saves / figures.seconds;
  return figures;
}

void serveUpload(Connection& client) {
  client.read(380);
  client.write(QByteArray::fromHex("001c001a").leftJustified(28, 0));
  QFile file(copyPath());
  file.open(QIODevice::WriteOnly | QIODevice::Unbuffered);
  char piece[32768];
  while (file.pos() < kSize && client.isOpen()) file.write(piece, client.readSome(piece, sizeof piece));
  client.write(QByteArray::fromHex("0010001c 00000000 00000000 00000001"));
}

void serveDownload(Connection& client) {
  client.read(380);
  client.write(QByteArray::fromHex("0010001e").leftJustified(16, 0));
  QFile file(original());
  file.open(QIODevice::ReadOnly | QIODevice::Unbuffered);
  char piece[32768];
  while (!file.atEnd() && client.isOpen()) client.write({piece, file.read(piece, sizeof piece)});
}

Figures worst;  // of all transfers so far

double transfer(bool isUpload) {
  const QString& source = original();
  const QString path = isUpload ? source : copyPath();
  Figures figures;
  {
    const FarSide proxy(isUpload ? serveUpload : serveDownload);
    std::shared_ptr<Operation> operation;
    accountStore().save([&](SaveContext& save) {
      auto* file =
          FileTranslation::fileTranslationSet(path, save, FileTranslation::createFileId(), "file")[0];
      file->setSize(kSize);
      file->setChat(save.create<SingleChatDetail>());
      file->setState(isUpload ? kChatStateSend : kChatStateRecv);
      operation = file->createOperation();
    });
    figures = watch([&] { ThreadManager::getInstance().offlineFileQueue().add(operation); },
                    [&] { return operation->isFinished(); });
  }
  checkCopy();
  worst = {figures.seconds, std::max(worst.longestStall, figures.longestStall),
           std::max(worst.growth, figures.growth), std::max(worst.savesASecond, figures.savesASecond)};
  return figures.seconds;
}

double plainCopy(plain::Copy (*copy)(const QString&, const QString&)) {
  const double seconds = copy(original(), copyPath()).seconds;
  if (files::fileSize(copyPath()) != kSize) fail("the plain copy is short");
  QFile::remove(copyPath());
  return seconds;
}

const Figures& worstFigures() {
  if (worst.seconds == 0) {
    transfer(true);
    transfer(false);
  }
  return worst;
}

// Every picture that comes is shown, as if all thousand people stood on the screen.
double longestStallOfAvatars() {
  struct Screens : Shell {
    void reloadPerson(qint64 personId) override {
      keep(accountStore().main().first<Person>({"personId = %lld", personId})->avatar());
      ++shown;
    }
    int shown = 0;
  };
  phone();
  QImage image(160, 160, QImage::Format_RGB32);
  QRandomGenerator::global()->fillRange(reinterpret_cast<quint32*>(image.bits()), 160 * 160);
  QBuffer picture;
  image.save(&picture, "PNG");
  const FarSide server([&](Connection& client) {
    client.write("connect success\r\n* login success\r\n");
    while (const auto line = client.readLine(1024)) {
      if (line->contains("avatar down"))
        client.write("* avatar get 1 9\r\n" + picture.data() + "\r\n* avatar get ok\r\n");
    }
  });
  const SiteSettingsOverride site({{"avatarPort", QString::number(server.port)}});
  transfers::configAvatar(*Accountx::currentAccount());
  static qint64 lastId = 0;
  accountStore().save([](SaveContext& save) {
    for (int i = 0; i < kPeople; ++i) {
      auto* person = save.create<Person>();
      person->setPersonId(++lastId);
      person->setHeadPic("10000");
      person->setDomainName("yunshan.example");
    }
  });
  const auto screens = std::make_shared<Screens>();
  Shell::install(screens);
  const Figures figures = watch(
      [] {
        for (int i = 0; i < kPeople; ++i) Person::fetchAvatar("yunshan.example", lastId - i);
      },
      [&] { return screens->shown >= kPeople; });
  transfers::cancelAllAndWait();
  return figures.longestStall;
}

const Bar up{
    "transfer.upload", 1.3, [] { return transfer(true); }, [] { return plainCopy(plain::upload); }, "s", 1};
const Bar down{"transfer.download",
               1.3,
               [] { return transfer(false); },
               [] { return plainCopy(plain::download); },
               "s",
               1};
const Bar stall{"transfer.longest_stall", 1,   [] { return worstFigures().longestStall; },
                [] { return 0.016; },     "s", 1};
const Bar memory{"transfer.memory", 1, [] { return worstFigures().growth; }, [] { return 16.0; }, "MB", 1};
const Bar saves{"transfer.saves_a_second", 1,       [] { return worstFigures().savesASecond; },
                [] { return 12.0; },       "saves", 1};
const Bar avatars{"transfer.avatars_longest_stall", 1, longestStallOfAvatars, [] { return 0.016; }, "s", 3};

}  // namespace
