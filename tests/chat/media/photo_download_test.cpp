// The photo browser on pictures that are still at the server.
#include "chat/media/browser/vb_photo_browser.h"
#include "chat/media/browser/vb_zooming_scroll_view.h"
#include "platform/objects/save_context.h"
#include "platform/views/controls/progress_ring.h"
#include "platform/views/tree/window.h"
#include "store/conversations/public_group_chat.h"
#include "store/conversations/public_group_chat_detail.h"
#include "transfer/transfer_test.h"
#include "utilities/images.h"

namespace {

class PhotoDownload : public TransferTest {
 protected:
  PhotoDownload() { window->makeKeyAndVisible(); }

  static QByteArray photo() {
    const QByteArray pixels = noise(400 * 300 * 4);
    return images::jpegAtQuality(
        QImage(reinterpret_cast<const uchar*>(pixels.data()), 400, 300, QImage::Format_RGB32), 1);
  }
  void open(const QList<FileTranslation*>& files) {
    browser = VBPhotoBrowser::showImageWithFileTranslations(*screen, files, 0);
    clock.advance(0.4);
  }
  void close() {
    browser.lock()->dismissControllerAndOverWindow(true);
    clock.advance(0.4);
  }
  VBZoomingScrollView& page() {
    return *browser.lock()->pageDisplayedAtIndex(browser.lock()->currentPageIndex());
  }
  void put(FileTranslation* file, const QByteArray& bytes) {
    write("image/" + file->name(), bytes);
    save([&](SaveContext& save) {
      save.take(file)->setFilePath(Accountx::currentAccount()->filePathWithKFolder("image") + '/' +
                                   file->name());
    });
  }

  static constexpr QSizeF kPhoto{400, 300}, kPlaceholder{100, 100};
  const std::shared_ptr<Window> window = std::make_shared<Window>();
  const std::shared_ptr<ViewController> screen = std::make_shared<ViewController>();
  std::weak_ptr<VBPhotoBrowser> browser;
};

TEST_F(PhotoDownload, TheRingFollowsItAlsoInABrowserThatOpensMeanwhile) {
  const QByteArray bytes = photo();
  for (const auto& [type, server] :
       {std::pair<QString, StreamServer*>{"png", &service.attachments}, {"file", &service.fileProxy}}) {
    SCOPED_TRACE(qPrintable(type));
    FileTranslation* file = incoming(type, bytes);
    server->setFaults({.stallAt = bytes.size() / 2});
    for (int opening = 0; opening < 2; ++opening) {
      if (opening) close();
      EXPECT_TRUE(browser.expired());
      EXPECT_TRUE(window->isKey());
      open({file});
      EXPECT_FALSE(page().spinner()->isHidden());
      EXPECT_NEAR(page().spinner()->progress(), 0.5, 0.15);
      EXPECT_FALSE(browser.lock()->isLongPressedHandle);
    }
    server->setFaults({});
    clock.advance(1);
    EXPECT_EQ(page().picture().size(), kPhoto);
    EXPECT_TRUE(page().spinner()->isHidden());
    EXPECT_TRUE(browser.lock()->isLongPressedHandle);
    close();
  }
}

TEST_F(PhotoDownload, AThumbnailThatComesFirstIsShownUntilThePictureIsThere) {
  const QByteArray bytes = photo();
  FileTranslation* file = incoming("png", bytes);
  service.attachments.setFaults({.stallAt = 0});
  file->checkThumbImageDownload({});  // its row waits for it
  open({file});
  EXPECT_EQ(page().picture().size(), kPlaceholder);
  service.attachments.setFaults({.stallAt = bytes.size() - 1});
  clock.advance(1);
  EXPECT_NE(page().picture().size(), kPlaceholder);
  EXPECT_NE(page().picture().size(), kPhoto);
  EXPECT_FALSE(page().spinner()->isHidden());
  service.attachments.setFaults({});
  clock.advance(1);
  EXPECT_EQ(page().picture().size(), kPhoto);
  EXPECT_TRUE(page().spinner()->isHidden());
}

TEST_F(PhotoDownload, OneThatIsTurnedToIsFetchedAndMayLoseItsRowMeanwhile) {
  FileTranslation* last = incoming("png", photo());
  open({incoming("png", photo()), incoming("png", photo()), last});
  browser.lock()->jumpToPageAtIndex(1);
  clock.advance(1);
  EXPECT_EQ(page().picture().size(), kPhoto);

  save([&](SaveContext& save) { save.remove(save.take(last)); });
  browser.lock()->jumpToPageAtIndex(2);
  clock.advance(1);
  EXPECT_EQ(page().picture().size(), kPlaceholder);
  EXPECT_TRUE(page().spinner()->isHidden());
}

TEST_F(PhotoDownload, ADamagedPictureIsFetchedOnceMoreAndStaysUnlessAnotherComes) {
  const QByteArray bytes = photo(), damaged(bytes.size(), 'x');
  FileTranslation* mended = incoming("png", bytes);
  put(mended, damaged);
  open({mended});
  EXPECT_EQ(page().picture().size(), kPhoto);
  close();

  // The last has come as a file, which other programs may know.
  FileTranslation* hopeless = incoming("png", damaged);
  FileTranslation* expired = incoming("png", bytes);
  FileTranslation* sentAsFile = incoming("file", bytes);
  for (FileTranslation* file : {hopeless, expired, sentAsFile}) put(file, damaged);
  for (FileTranslation* file :
       {hopeless, expired, sentAsFile, outgoing("png", damaged), outgoing("imgFile", damaged)}) {
    service.attachments.setFaults(file == expired ? StreamFaults{.answer = 4} : StreamFaults{});
    open({file});
    clock.advance(30);
    EXPECT_EQ(page().picture().size(), kPlaceholder);
    EXPECT_TRUE(page().spinner()->isHidden());
    EXPECT_TRUE(files::read(file->absolutePath()) == damaged);
    EXPECT_EQ(operationCount(), 0);
    close();
  }
  EXPECT_EQ(service.fileProxy.connections, 0);
}

TEST_F(PhotoDownload, AReceivedFileThatTheUserHasEditedIsShownAndStays) {
  FileTranslation* file = incoming("file", photo());
  open({file});
  clock.advance(1);
  close();
  const QByteArray smaller = images::jpegAtQuality(QImage(200, 100, QImage::Format_RGB32), 0.5);
  for (const QByteArray& edited : {smaller, QByteArray("in a format that only its program knows")}) {
    files::writeAtomically(file->absolutePath(), edited);
    open({file});
    clock.advance(1);
    EXPECT_EQ(page().picture().size(), edited == smaller ? QSizeF(200, 100) : kPlaceholder);
    EXPECT_TRUE(page().spinner()->isHidden());
    EXPECT_TRUE(files::read(file->absolutePath()) == edited);
    close();
  }
  EXPECT_EQ(service.fileProxy.connections, 1);
}

TEST_F(PhotoDownload, TheRingGoesWhenTheServerHasNoFile) {
  FileTranslation* file = incoming("png", photo());
  service.attachments.setFaults({.answer = 4});
  open({file});
  EXPECT_FALSE(page().spinner()->isHidden()) << "it is asked for again";
  clock.advance(30);
  EXPECT_EQ(page().picture().size(), kPlaceholder);
  EXPECT_TRUE(page().spinner()->isHidden());
  EXPECT_EQ(operationCount(), 0);
}

TEST_F(PhotoDownload, ThereIsNoRingForAnOfflinePictureThatNobodyGives) {
  FileTranslation* expired = incoming("file", photo());
  FileTranslation* own = outgoing("imgFile", photo());
  files::deleteFile(own->absolutePath());
  FileTranslation* ofLeftGroup = incoming("imgFile", photo());
  save([&](SaveContext& save) {
    auto* message = save.create<PublicGroupChatDetail>();
    message->setChat(save.create<PublicGroupChat>());
    message->chat()->setChatState(3);
    message->setState(kReceived);
    save.take(ofLeftGroup)->setFilePath("left.png");
    save.take(ofLeftGroup)->setChat(message);
  });
  service.fileProxy.setFaults({.answer = 2});
  for (FileTranslation* file : {expired, own, ofLeftGroup}) {
    const int before = bits(file);
    open({file});
    clock.advance(1);
    EXPECT_EQ(page().picture().size(), kPlaceholder);
    EXPECT_TRUE(page().spinner()->isHidden());
    if (file != expired) EXPECT_EQ(bits(file), before);
    close();
  }
  EXPECT_EQ(service.fileProxy.connections, 1);
}

}  // namespace
