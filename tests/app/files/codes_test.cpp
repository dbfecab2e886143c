#include "app/files/files_test.h"
#include "directory/person.h"
#include "files/codes/yw_scan_view_controller.h"
#include "platform/device/codes/qr_code.h"
#include "platform/device/photos/picture_file.h"
#include "platform/objects/save_context.h"
#include "platform/views/editing/clipboard.h"
#include "platform/views/tree/application_notices.h"
#include "store/account/account_store.h"
#include "store/account/mobile_privilege.h"
#include "support/full_disk.h"
#include "support/fuzzer.h"
#include "support/test_camera.h"
#include "support/test_photo_library.h"
#include "ui_kit/scanning/scanned_text.h"

#include <QProcess>
#include <QScopedValueRollback>

class Codes : public FilesTest {
 protected:
  static QImage codeOf(const QString& text) { return picture_file::onWhite(qr_code::make(text, 600)); }
  void scan(const QString& text) {
    ASSERT_TRUE(camera.isRunning());
    camera.show(codeOf(text));
    phone.advance(1);
  }

  TestCamera camera;
  const SiteSettingsOverride site{kLoginCodeSalt, LoginPage::kSalt};
};

TEST_F(Codes, ASavedCardIsReadByAnotherReaderAndLeadsAColleagueToItsOwner) {
  TestPhotoLibrary library;
  begin("suqing");
  router::openMyQRCodeCard();
  phone.advance(1);
  EXPECT_SHOWS("suqing@yunshan.example");
  phone.keepPicture("files-card");
  go({"保存到相册"});
  ASSERT_EQ(library.pictures().size(), 1u);
  const PhotoAsset card = library.pictures().front();
  EXPECT_EQ(card.pixelSize(), QSize(400, 400));
  QProcess reader;
  reader.start("zbarimg", {"--quiet", "--raw", "--nodbus", card.path});
  reader.waitForFinished(-1);
  EXPECT_EQ(
      reader.readAllStandardOutput(),
      "http://yunshan.example/reg/qr.php?type=0&account=suqing%40yunshan.example&id=1015&serverMode=1\n");
  phone.advance(2);
  main()->dismissSelfAnimated(false);
  phone.advance(1);

  library.add("墙.png", TestPhotoLibrary::plain({300, 300}, Qt::gray));
  begin("malong", {"功能", "扫一扫", "相册选择", "墙"});
  EXPECT_SHOWS("图片不是二维码！");
  go({"确定"});
  EXPECT_TRUE(camera.isRunning());
  go({"相册选择", card.title()});
  phone.advance(1);
  EXPECT_EQ(top()->className(), "ContactInfoViewController");
  EXPECT_SHOWS("苏晴");
  EXPECT_FALSE(camera.isRunning());
  back();
  EXPECT_TRUE(camera.isRunning());
}

TEST_F(Codes, AScannedTextIsOnlyToBeRead) {
  begin("malong");
  router::openScanResult("访客请在前台登记");
  phone.advance(1);
  phone.tap({40, 82});
  phone.longPress({40, 82});
  phone.type("x");
  EXPECT_FALSE(WindowStack::shared().firstResponder());
  EXPECT_TRUE(phone.texts().contains("访客请在前台登记"));
}

TEST_F(Codes, ALoginCodeSignsTheUserInAtItsComputerAndNoRefusalStopsTheScanner) {
  begin("malong", {"功能", "扫一扫"});
  const QString code = service.loginPage.text(service.routePort());
  scan(code + '0');
  EXPECT_SHOWS("登录失败！");
  EXPECT_FALSE(camera.isRunning());
  go({"确定"});
  const QString old = LoginPage{.code = "old"}.text(service.routePort());
  scan(old);
  EXPECT_SHOWS("二维码已失效");
  EXPECT_FALSE(camera.isRunning());
  go({"确定"});
  for (int frame = 0; frame < 3; ++frame) scan(old);  // it is still there
  EXPECT_FALSE(phone.shows("二维码已失效"));
  phone.advance(2);
  scan(old);
  EXPECT_SHOWS("二维码已失效");
  go({"确定"});
  scan(code);
  EXPECT_FALSE(camera.isRunning());
  EXPECT_FALSE(service.im.settings().isAtComputer(idOf("malong")));
  go({"确认登录"});
  EXPECT_TRUE(service.im.settings().isAtComputer(idOf("malong")));
  service.im.settings().signOutComputer(idOf("malong"));

  ScannedText::openScanner(ScannedText::kConversations);
  phone.advance(1);
  scan(code + '0');
  EXPECT_TRUE(camera.isRunning());
  scan(code);
  go({"取消"});
  EXPECT_EQ(top(), main());
  EXPECT_FALSE(service.im.settings().isAtComputer(idOf("malong")));
}

TEST_F(Codes, TheCameraAndItsTorchGoOutWhileTheUserIsAwayAndALostCameraIsTold) {
  begin("malong", {"功能", "扫一扫", "开灯"});
  EXPECT_TRUE(camera.isTorchOn());
  camera.show(TestPhotoLibrary::plain({480, 640}, QColor(150, 170, 160)));
  phone.advance(0.5);
  phone.keepPicture("files-scanner");
  postNotification(kApplicationWillResignActiveNotification);
  EXPECT_FALSE(camera.isRunning());
  postNotification(kApplicationDidBecomeActiveNotification);
  EXPECT_TRUE(camera.isRunning());
  EXPECT_FALSE(camera.isTorchOn());
  EXPECT_SHOWS("开灯");
  camera.unplug();
  phone.advance(1);
  EXPECT_SHOWS("没有可用的相机");
}

TEST_F(Codes, TheBroadcastRowFollowsTheRight) {
  begin("malong", {"功能"});
  for (const bool may : {true, false}) {
    accountStore().save([&](SaveContext& save) {
      auto* rights = save.first<MobilePrivilege>();
      (rights ? rights : save.create<MobilePrivilege>())->setSendBroadcast(may);
    });
    go({"我的电脑"});
    EXPECT_EQ(top()->className(), "YWDataLineViewController");
    main()->navigationController()->popViewControllerAnimated(false);
    phone.advance(1);
    EXPECT_EQ(phone.shows("发送广播消息"), may);
  }
}

TEST_F(Codes, TheChatWithTheOwnComputerOpensOnceTheDiskHasRoomForIt) {
  begin("malong", {"功能"});
  {
    const FullDisk full;
    go({"我的电脑"});
    EXPECT_EQ(top()->className(), "FuctionManageController");
  }
  phone.advance(3);
  go({"我的电脑"});
  EXPECT_EQ(top()->className(), "YWDataLineViewController");
}

TEST_F(Codes, EachKindOfTextOffersItsAction) {
  begin("malong", {"功能", "扫一扫"});
  const std::tuple<QString, QStringList, QString> cases[] = {
      {"tel:+86 571;$(x);", {"+86 571;$(x)", "拨打电话"}, "tel:+86571%3B%24%28x%29"},
      {"tel:057188886666", {"057188886666", "拨打电话"}, "tel://057188886666"},
      {"tel:(0571) 88886666", {"(0571) 88886666", "拨打电话"}, "tel://057188886666"},
      {"tel:（0571）88886666", {"（0571）88886666", "拨打电话"}, "tel://057188886666"},
      {"smsto:10086:查 a&b", {"发送短信"}, "sms:10086?body=%E6%9F%A5%20a%26b"},
      {"MATMSG:TO:a@b.example?attach=x;SUB:Hi;BODY:Yo;;",
       {"发送邮件"},
       "mailto:a@b.example%3Fattach%3Dx?subject=Hi%3B&body=Yo%3B%3B"}};
  for (const auto& [text, taps, address] : cases) {
    scan(text);
    phone.keepPicture("files-result-" + text.left(3));
    phone.drag({160, 400}, {160, 200});
    phone.advance(1);
    go(taps);
    EXPECT_EQ(std::exchange(opened, {}).value(0), address);
    back();
  }
  scan("WIFI:T:WPA;P:yunshan2024;S:云杉访客;;");
  phone.keepPicture("files-result-WIF");
  for (const char* text : {"云杉访客", "yunshan2024", "WPA"}) EXPECT_SHOWS(text);
  back();
  scan("https://yunshan.example/a?编号=7");
  phone.tap({60, 82});
  EXPECT_EQ(std::exchange(opened, {}), QStringList{"https://yunshan.example/a?%E7%BC%96%E5%8F%B7=7"});
  back();
  scan("https://yunshan.example/a");
  phone.tap({60, 82});
  EXPECT_EQ(opened, QStringList{"https://yunshan.example/a"});
  phone.tap({298, 42});
  phone.advance(1);
  hasPrograms = false;
  go({"通过短信分享"});
  EXPECT_SHOWS("设备不支持发送短信");
  go({"确定"});
  phone.tap({298, 42});
  phone.advance(1);
  go({"复制", "确定"});
  EXPECT_EQ(clipboard::text(), "https://yunshan.example/a");
  back();

  scan(
      "MECARD:N:顾清禾;TEL:13800001111;ORG:青禾设计;ADR:浙江省杭州市西湖区文三路 90 号东部软件园 3 号楼 12 "
      "层;;");
  phone.keepPicture("files-result-card");
  go({"保存联系人", "青禾设计"});
  phone.key(Qt::Key_End);
  phone.type("所");
  for (const char* text : {"总监", "0571"}) {
    phone.key(Qt::Key_Tab, Qt::NoModifier, "\t");
    phone.type(text);
  }
  phone.keepPicture("files-new-contact");
  go({"完成"});
  EXPECT_SHOWS("保存成功");
  const QByteArray card = files::read(pathOf("other/顾清禾.vcf")).value_or("");
  for (const char* line : {"ORG:青禾设计所\r\n", "TITLE:总监\r\n", ":138000011110571\r\n"})
    EXPECT_TRUE(card.contains(line)) << line;
  phone.advance(2);
}

TEST_F(Codes, AThousandOddTextsEachEndInAScreenOrANoticeAndStartNothing) {
  const QStringList starts{"",      "tel:",    "http://", "smsto:",          "MATMSG:TO:",      "MAIL:TO:",
                           "WIFI:", "MECARD:", "MECARD",  "BEGIN:VCARD\nN:", "YarrowenWLogin_", "\n\x01"};
  const QStringList parts{"_",
                          "|",
                          "||||||",
                          ";",
                          ":",
                          "\n",
                          "\r\n",
                          QString(QChar(0)),
                          "`id`",
                          "$(rm)",
                          "'\"",
                          "%1%n",
                          "SUB:",
                          "BODY:",
                          "TXT:",
                          "\nEND:VCARD",
                          "ADR:;;",
                          "BDAY:9",
                          "?id=&=&",
                          "@",
                          "😀",
                          "\u202E",
                          "张三",
                          QString(QChar(0xD83D)),
                          "../",
                          "TIL",
                          "S:",
                          "1001",
                          "&account=%ff",
                          "@yunshan.example"};
  begin("malong", {"功能", "扫一扫"});
  const auto scanner = std::dynamic_pointer_cast<YWScanViewController>(top());
  const int persons = accountStore().main().count<Person>();
  Fuzzer fuzzer;
  const ScanHandler handler = ScannedText::handler(ScannedText::kFunctions);
  const QScopedValueRollback route(router::openScanResult);
  std::shared_ptr<ViewController> result;  // built and laid out, but spared the way in and out
  router::openScanResult.openedBy([&](const QString& text) { result = router::openScanResult.make(text); });
  for (int round = 0; round < Fuzzer::rounds(1000); ++round) {
    QString text = starts[round % starts.size()];
    for (int count = fuzzer.below(9); count > 0; --count) text += fuzzer.oneOf(parts);
    if (round % 83 == 1) text += QString("长 long").repeated(1200);
    handler(scanner, text);
    if (!result) {
      phone.advance(0.4);
      const auto notice = TQAlertView::currentAletView();
      ASSERT_TRUE(notice) << qPrintable(text);
      notice->dismissWithClickedButtonIndex(0);
      phone.advance(0.4);
      ASSERT_TRUE(scanner->isScanning()) << qPrintable(text);
    } else {
      std::exchange(result, nullptr)->view()->layoutIfNeeded();
    }
  }
  EXPECT_TRUE(opened.isEmpty());
  EXPECT_EQ(accountStore().main().count<Person>(), persons);
}
