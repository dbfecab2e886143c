#include "app/files/files_test.h"
#include "directory/person.h"
#include "platform/device/counterparts.h"
#include "platform/device/film/movie_player_view_controller.h"
#include "platform/device/photos/picture_file.h"
#include "platform/objects/object_context.h"
#include "platform/objects/save_context.h"
#include "platform/views/text/label.h"
#include "platform/views/tree/application_notices.h"
#include "store/account/account_store.h"
#include "store/account/custom_emoticons.h"
#include "store/conversations/single_chat_detail.h"
#include "support/built_program.h"
#include "support/full_disk.h"
#include "support/test_photo_library.h"
#include "transfer/file_translation.h"
#include "ui_kit/status/hp_progress_hud.h"
#include "utilities/images.h"

#include <QPdfWriter>
#include <QScopedValueRollback>

class MyFolder : public FilesTest {
 protected:
  std::shared_ptr<ViewController> openChatWithColleague() {
    router::openChatWithPerson(accountStore().main().first<Person>({"personId = %u", idOf("chenmo")}));
    phone.advance(1);
    return top();
  }
};

TEST_F(MyFolder, FilesAreCountedListedAndDeleted) {
  begin("xiaran");
  for (const char* name : {"doc/第三季度预算.xlsx", "doc/发布计划.v2.mpeg4", "doc/README", "doc/.hidden"}) {
    put(name, QByteArray(2048, 'x'));
  }
  go({"更多", "我的文件夹"});
  EXPECT_SHOWS("3个文件，共6KB");
  EXPECT_SHOWS("0个文件，共0B");
  phone.keepPicture("files-folder");
  go({"文档"});
  EXPECT_SHOWS("   MPEG  2KB");
  EXPECT_FALSE(phone.shows("hidden"));
  phone.keepPicture("files-list");
  const QPointF row = ScreenDriver::middleOf(*phone.viewShowing("发布计划.v2"));
  phone.drag({280, row.y()}, {120, row.y()});
  phone.advance(1);
  phone.tap({290, row.y()});
  phone.advance(1);
  EXPECT_FALSE(files::fileExist(pathOf("doc/发布计划.v2.mpeg4")));
  EXPECT_TRUE(files::fileExist(pathOf("doc/README")));

  go({"编辑", "全选", "全选", "全选", "第三季度预算"});  // all but that one
  phone.keepPicture("files-editing");
  go({"删除"});
  phone.key(Qt::Key_Return);
  phone.advance(1);
  EXPECT_EQ(QDir(pathOf("doc")).entryList(QDir::Files | QDir::Hidden),
            QStringList({".hidden", "第三季度预算.xlsx"}));
  back();
  EXPECT_SHOWS("1个文件，共2KB");
}

TEST_F(MyFolder, WhatTheUserPutsThereIsListedAtOnceAndChangesNoChoice) {
  const auto awaitThat = [&](const std::function<bool()>& isShown) {
    return BuiltProgram::waitUntil([&] { return phone.advance(1), isShown(); });
  };
  begin("xiaran", {"我的文件夹", "文档"});
  put("doc/会议纪要.txt");
  ASSERT_TRUE(awaitThat([&] { return phone.shows("会议纪要"); }));
  go({"编辑", "会议纪要"});
  put("doc/预算.xlsx");
  ASSERT_TRUE(awaitThat([&] { return phone.shows("预算"); }));
  go({"删除"});
  phone.key(Qt::Key_Return);
  phone.advance(1);
  EXPECT_EQ(QDir(pathOf("doc")).entryList(QDir::Files), QStringList("预算.xlsx"));

  back();
  put("fileImage/.directory");
  go({"图片"});
  EXPECT_SHOWS("没有图片");
  put("fileImage/现场.png");
  EXPECT_TRUE(awaitThat([&] { return !phone.shows("没有图片"); }));
  // It was still being copied.
  TestPhotoLibrary::plain({90, 90}, Qt::black).save(pathOf("fileImage/现场.png"));
  EXPECT_TRUE(awaitThat([&] { return phone.pixel({40, 105}).red() < 50; }));
}

TEST_F(MyFolder, MusicFilmsAndPicturesComeFromTheLibrary) {
  TestPhotoLibrary library;
  library.addData("风铃.mp3", "song");
  library.addData("湖.mov", "film");
  library.add("宽.png", TestPhotoLibrary::plain({3000, 1500}, QColor(70, 140, 200)));
  begin("sunxiaoyu", {"我的文件夹", "音频"});
  phone.keepPicture("files-empty");
  for (int round = 0; round < 2; ++round) {
    phone.tap({160, 546});
    phone.advance(1);
    go({"风铃"});
  }
  EXPECT_SHOWS("风铃(0)");
  EXPECT_EQ(files::read(pathOf("music/风铃.mp3")), "song");
  back();
  go({"视频"});
  const auto addFilm = [&] {
    phone.tap({160, 546});
    phone.advance(1);
    phone.tapText("湖");
  };
  addFilm();
  EXPECT_TRUE(HPProgressHUD::sharedView().superview());  // a long film would take a while
  phone.advance(1);
  EXPECT_FALSE(HPProgressHUD::sharedView().superview());
  EXPECT_SHOWS("手机视频_20");
  {
    const FullDisk full;
    addFilm();
    phone.advance(1);
  }
  EXPECT_SHOWS("添加失败");
  phone.advance(2);
  back();

  go({"图片"});
  const auto addPicture = [&](const QString& name = "宽") {
    phone.tap({160, 546});
    phone.advance(1);
    go({name, "确定"});
  };
  addPicture();
  const QStringList names = QDir(pathOf("fileImage")).entryList(QDir::Files);
  ASSERT_EQ(names.size(), 1);
  EXPECT_EQ(picture_file::size(pathOf("fileImage/" + names[0])), QSize(960, 480));
  EXPECT_EQ(picture_file::size(pathOf("thumb/" + names[0])), QSize(200, 100));
  put("fileImage/留下.png");
  {
    const FullDisk full;
    addPicture();
  }
  EXPECT_SHOWS("添加失败");
  phone.advance(2);
  go({"编辑", names[0]});
  phone.keepPicture("files-grid");
  go({"删除"});
  phone.key(Qt::Key_Return);
  phone.advance(1);
  EXPECT_EQ(QDir(pathOf("fileImage")).entryList(QDir::Files), QStringList{"留下.png"});
  EXPECT_TRUE(files::fileExist(pathOf("thumb/" + names[0])));

  // What moves, or is too large for a chat's pictures, is sent from here as it is.
  const QByteArray animation = files::read(":/animations/emoticon122/ku.gif").value();
  const QByteArray scan = images::jpegAtQuality(TestPhotoLibrary::plain({300, 400}, Qt::white), 1);
  for (const auto& [name, data] :
       {std::pair("笑.gif", animation), std::pair("扫描.jpg", scan + QByteArray(6 << 20, '\0'))}) {
    library.addData(name, data);
    addPicture(QFileInfo(name).baseName());
    const QStringList added =
        QDir(pathOf("fileImage")).entryList({"*." + QFileInfo(name).suffix()}, QDir::Files);
    ASSERT_EQ(added.size(), 1) << name;
    EXPECT_TRUE(files::read(pathOf("fileImage/" + added[0])) == data) << name;
  }

  for (int i = 1; i < custom_emoticons::kMost; ++i) put(QString("emotion/%1.png").arg(i));
  router::manageEmoticons();
  phone.advance(1);
  addPicture("笑");
  phone.advance(2);
  const auto isMoving = [&](const auto& emoticon) { return files::read(emoticon.path) == animation; };
  EXPECT_EQ(std::ranges::count_if(custom_emoticons::all(), isMoving), 1);
  addPicture();
  EXPECT_TRUE(TQAlertView::currentAletView());
  EXPECT_EQ(custom_emoticons::all().size(), custom_emoticons::kMost);
  go({"确定", "编辑", "全选", "删除"});
  phone.key(Qt::Key_Return);
  phone.advance(1);
  EXPECT_TRUE(QDir(pathOf("emotion")).isEmpty() && QDir(pathOf("emotionThumb")).isEmpty());
}

TEST_F(MyFolder, OpenedFromAChatItSendsTheChosenFileThere) {
  begin("huangting");
  put("doc/回归报告.txt", "全部通过");
  put("video/演示.mp4");
  put("fileImage/草地.png");
  const auto chat = openChatWithColleague();
  for (const auto& [kind, file] : {std::pair{"文档", "回归报告"}, {"视频", "演示"}, {"图片", "草地.png"}}) {
    router::chooseFileForChat(chat);
    phone.advance(1);
    go({kind});
    phone.tap({30, ScreenDriver::middleOf(*phone.viewShowing(file)).y()});  // its icon
    phone.advance(1);
    EXPECT_EQ(top(), chat);
  }
  QStringList sent;
  for (const auto* message : accountStore().main().find<SingleChatDetail>()) {
    for (const auto* file : message->fileTranslations()) sent.append(file->name());
  }
  EXPECT_THAT(sent, testing::UnorderedElementsAre("回归报告.txt", "演示.mp4", "草地.png"));
}

TEST_F(MyFolder, LongNamesThatDifferLittleCanBeToldApart) {
  begin("xiaran");
  const QString atTheEnd = "2026年度办公用品集中采购项目报价单-%1",
                inTheMiddle = "发票_2026-12_%1_云杉办公用品供应有限公司_已审核";
  for (const QString& name : {atTheEnd, inTheMiddle}) {
    for (int number : {17, 18}) put("doc/" + name.arg(number) + ".pdf");
  }
  go({"更多", "我的文件夹", "文档"});
  const auto seen = [&](const QString& name) {
    const auto* shown = phone.viewShowing(name);
    return phone.picture(1).copy(shown->convert(shown->bounds(), nullptr).toRect());
  };
  const auto areToldApart = [&] {
    for (const QString& name : {atTheEnd, inTheMiddle})
      EXPECT_FALSE(seen(name.arg(17)) == seen(name.arg(18)));
  };
  areToldApart();
  go({"编辑"});  // where the wrong one would be deleted
  areToldApart();
}

TEST_F(MyFolder, InvoicesThatDifferOnlyInTheMiddleOfTheirNamesAreReadWholeHereAndInTheChat) {
  begin("huangting");
  const auto chat = openChatWithColleague();
  // The second has a word that is longer than a line.
  for (const QString invoice : {"发票2026-03-14 云山科技有限公司", "PO-Electronics_Parts_Shanghai_2026"}) {
    put("doc/" + invoice + ".pdf");
    router::chooseFileForChat(chat);
    phone.advance(1);
    go({"文档"});
    const auto isReadWhole = [&] {
      const auto* name = dynamic_cast<const Label*>(phone.viewShowing(invoice));
      return name && !name->isTruncated();
    };
    EXPECT_TRUE(isReadWhole()) << invoice.toStdString();
    go({invoice});
    EXPECT_TRUE(isReadWhole()) << invoice.toStdString();
    phone.keepPicture("files-sent-invoice");
    EXPECT_GE(phone.viewShowing("PDF 1B")->frame().top(), phone.viewShowing(invoice)->frame().bottom());
  }
}

TEST_F(MyFolder, AClickSendsNoFileThatHasJustTakenThePlaceOfAnother) {
  begin("huangting");
  put("doc/报价.xlsx");
  put("fileImage/样品.png");
  const auto chat = openChatWithColleague();
  for (const auto& [kind, wanted, other, path] : {std::tuple{"文档", "报价", "工资表", "doc/工资表.xlsx"},
                                                  {"图片", "样品.png", "体检.png", "fileImage/体检.png"}}) {
    router::chooseFileForChat(chat);
    phone.advance(1);
    go({kind});
    const auto* shown = phone.viewShowing(wanted);
    const QPointF place = ScreenDriver::middleOf(*shown);
    put(path);
    ASSERT_TRUE(BuiltProgram::waitUntil([&] { return phone.advance(0.02), phone.shows(other); }));
    EXPECT_EQ(phone.viewShowing(wanted), shown) << "moves, and needn't be loaded anew";
    phone.tap(place);
    phone.advance(1);
    ASSERT_NE(top().get(), chat.get());
    phone.tap(ScreenDriver::middleOf(*phone.viewShowing(wanted)));
    phone.advance(1);
    EXPECT_EQ(top().get(), chat.get());
  }
  EXPECT_TRUE(phone.shows("报价") && phone.shows("样品"));
  EXPECT_FALSE(phone.shows("工资表") || phone.shows("体检"));
}

TEST_F(MyFolder, ASlowDoubleClickOnAKindOfFilesSendsNone) {
  begin("huangting");
  put("doc/工资表.xlsx");
  const auto chat = openChatWithColleague();
  router::chooseFileForChat(chat);
  phone.advance(1);
  const QPointF place = ScreenDriver::middleOf(*phone.viewShowing("文档"));
  phone.tap(place);
  phone.advance(0.45);
  phone.press(place);
  phone.release();
  phone.advance(1);
  EXPECT_NE(top().get(), chat.get());
  phone.tap(place);
  phone.advance(1);
  EXPECT_EQ(top().get(), chat.get());
}

TEST_F(MyFolder, ADocumentThatIsSavedWhileTheKeysAreOnItIsTheOneThatReturnSends) {
  begin("huangting");
  put("doc/报价.xlsx");
  put("doc/工资表.xlsx");
  const auto chat = openChatWithColleague();
  router::chooseFileForChat(chat);
  phone.advance(1);
  go({"文档"});
  const auto isAbove = [&](const QString& name, const QString& other) {
    return ScreenDriver::middleOf(*phone.viewShowing(name)).y() <
           ScreenDriver::middleOf(*phone.viewShowing(other)).y();
  };
  const bool isPriceFirst = isAbove("报价", "工资表");
  const QString first = isPriceFirst ? "报价" : "工资表", second = isPriceFirst ? "工资表" : "报价";
  phone.key(Qt::Key_Down);
  phone.key(Qt::Key_Down);
  files::writeAtomically(pathOf("doc/" + second + ".xlsx"), "改");  // as office programs save
  ASSERT_TRUE(BuiltProgram::waitUntil([&] { return phone.advance(1), isAbove(second, first); }));
  phone.key(Qt::Key_Return);
  phone.advance(1);
  EXPECT_EQ(top(), chat);
  EXPECT_TRUE(phone.shows(second) && !phone.shows(first));
}

TEST_F(MyFolder, APictureOfTheGridIsForwardedFromTheBrowser) {
  begin("huangting");
  for (const char* name : {"草地", "湖"})
    TestPhotoLibrary::plain({600, 400}, Qt::green).save(pathOf(QString("fileImage/%1.png").arg(name)));
  QString forwarded;
  const QScopedValueRollback route(router::forwardPicture);
  router::forwardPicture.openedBy([&](const QString& path, double) { forwarded = path; });
  for (const char* name : {"草地.png", "湖.png"}) {
    go({"更多", "我的文件夹", "图片", name});
    phone.key(Qt::Key_Menu);
    phone.advance(1);
    go({"转发"});
    EXPECT_EQ(QFileInfo(forwarded).fileName(), name);
    main()->navigationController()->popToRootViewControllerAnimated(false);
    phone.advance(1);
  }
}

TEST_F(MyFolder, APictureThatIsClosedFliesBackToItsPlaceThoughAnotherHasArrived) {
  begin("huangting");
  TestPhotoLibrary::plain({600, 400}, Qt::blue).save(pathOf("fileImage/湖.png"));
  go({"更多", "我的文件夹", "图片", "湖.png"});
  EXPECT_EQ(phone.pixel({160, 290}), QColor(Qt::blue));
  put("fileImage/新来的.png");
  ASSERT_TRUE(BuiltProgram::waitUntil([&] { return phone.advance(1), phone.shows("新来的"); }));
  phone.key(Qt::Key_Escape);
  for (int frame = 0; frame < 30; ++frame) {
    phone.advance(1 / 60.0);
    EXPECT_NE(phone.pixel({10, 105}), QColor(Qt::blue)) << "the other's place, at " << frame;
  }
}

TEST_F(MyFolder, ThePreviewShowsWhatItCanAndStartsNoProgram) {
  begin("zhaoxuemei");
  const auto preview = [&](const QString& path) {
    router::previewFile(path);
    phone.advance(1);
  };
  preview(
      put("doc/通知.txt",
          (QByteArray::fromHex("b7c5bcd9cda8d6aa") + " Holiday notice for all teams.\r\n").repeated(9000)));
  EXPECT_SHOWS("放假通知 Holiday");
  phone.keepPicture("files-text");
  postNotification(kApplicationWillResignActiveNotification);
  phone.advance(1);
  postNotification(kApplicationDidBecomeActiveNotification);
  EXPECT_FALSE(phone.shows("放假通知"));

  {
    QPdfWriter pdf(pathOf("doc/手册.pdf"));
    QPainter painter(&pdf);
    for (int page = 0; page < 12; ++page) {
      if (page > 0) pdf.newPage();
      painter.fillRect(0, 0, pdf.width(), pdf.height() / 2, page % 2 ? Qt::blue : Qt::red);
    }
  }
  preview(pathOf("doc/手册.pdf"));
  EXPECT_SHOWS("1 / 12");
  EXPECT_EQ(phone.pixel({160, 150}), QColor(Qt::red));
  phone.keepPicture("files-pdf");
  phone.doubleTap({160, 120});
  phone.advance(1);
  EXPECT_EQ(phone.pixel({160, 450}), QColor(Qt::red));
  go({"完成"});

  TestPhotoLibrary::plain({600, 400}, Qt::green).save(pathOf("other/草地.png"));
  preview(pathOf("other/草地.png"));
  EXPECT_EQ(phone.pixel({160, 310}), QColor(Qt::green));
  phone.keepPicture("files-picture");
  back();
  preview(put("doc/坏.pdf"));
  EXPECT_SHOWS("无法预览");
  go({"用其他应用打开"});  // which may ask for its password
  EXPECT_EQ(std::exchange(opened, {}), QStringList{"file://" + pathOf("doc/坏.pdf")});
  back();
  preview(put("other/导入.py", "#!/usr/bin/env python3\nprint('工资')\n"));
  EXPECT_SHOWS("print('工资')");
  back();
  // As phones record it, as a radio station keeps it, and an older film that an announcement brings.
  for (const char* name : {"music/访谈录音.amr", "other/广播稿.mp2", "affiche/培训录像.rmvb"}) {
    preview(put(name));
    EXPECT_SHOWS("完成");
    EXPECT_FALSE(phone.shows("用其他应用打开"));
    go({"完成"});
  }

  for (const QString& program :
       {put("other/a", "#!/bin/sh\n"), put("other/b.desktop", "[Desktop Entry]\nExec=id\n"),
        pathOf("other/gone.txt")}) {
    preview(program);
    EXPECT_SHOWS("未知文件，打开失败！");
    go({"确定"});
  }
  EXPECT_TRUE(opened.isEmpty());
  preview(put("other/c.zip", "PK\x03\x04"));
  go({"用其他应用打开"});
  EXPECT_EQ(opened, QStringList{"file://" + pathOf("other/c.zip")});
}

TEST_F(MyFolder, OtherProgramsAreOfferedOnceAndOnlyWhereTheUserStillWaits) {
  begin("zhaoxuemei", {"我的文件夹", "其他"});
  const QString archive = put("other/资料.zip", "PK\x03\x04");
  for (int tap = 0; tap < 2; ++tap) router::previewFile(archive);
  phone.advance(1);
  EXPECT_SHOWS("用其他应用打开");
  back();
  EXPECT_FALSE(phone.shows("用其他应用打开"));

  router::previewFile(archive);
  back();
  EXPECT_SHOWS("我的文件夹");
  EXPECT_FALSE(phone.shows("用其他应用打开"));
}

TEST_F(MyFolder, AFilmPausesWhenAnotherProgramIsToPlayIt) {
  begin("zhaoxuemei");
  const QString film = put("other/会场.mkv");
  ffmpeg("-f lavfi -i testsrc2=d=30 " + film);
  router::previewFile(film);
  phone.advance(1);
  const auto preview = std::dynamic_pointer_cast<NavigationController>(top()->presentedViewController());
  ASSERT_TRUE(preview);
  auto& shown = dynamic_cast<MoviePlayerViewController&>(*preview->topViewController());
  ASSERT_TRUE(shown.player().isPlaying());
  phone.tap({300, 44});
  phone.advance(1);
  go({"用其他应用打开"});
  EXPECT_EQ(opened, QStringList("file://" + film));
  EXPECT_FALSE(shown.player().isPlaying());
}

TEST_F(MyFolder, OnlyWhatLiesThereCanBeEditedInItsPlace) {
  begin("huangting");
  const auto canBeEdited = [&](const QString& path) {
    go({"用其他应用打开"});
    EXPECT_EQ(opened.takeLast(), "file://" + path);
    return bool(QFileInfo(path).permissions() & QFile::WriteOwner);
  };
  service.sendFile(idOf("chenmo"), idOf("huangting"), "方案.zip", "x");
  phone.advance(1);
  openChatWithColleague();
  go({"方案", "方案"});
  EXPECT_TRUE(canBeEdited(pathOf("other/方案.zip")));

  const QString ofAnnouncement = put("affiche/att/7-13_报名表.zip");
  router::previewFile(ofAnnouncement);
  phone.advance(1);
  EXPECT_FALSE(canBeEdited(ofAnnouncement)) << "it would go with the announcement";
}

TEST_F(MyFolder, AnAttachmentOfAnAnnouncementIsShownWithoutTheIdsBeforeItsName) {
  begin("huangting");
  for (const QString name : {"日程.txt", "报名表.zip"}) {
    const QString path = put("affiche/att/7-13_" + name, "PK\x03\x04");
    accountStore().save([&](SaveContext& save) {
      FileTranslation::fileTranslationSet(path, save, 13, "afficheAttach")[0]->setName(name);
    });
    router::previewFile(path);
    phone.advance(1);
    EXPECT_SHOWS(name.section('.', 0, 0));
    EXPECT_FALSE(phone.shows("7-13"));
    back();
  }
}

TEST_F(MyFolder, APictureThatOnlyOtherProgramsKnowIsHandedToThem) {
  const QByteArray picture = QByteArray::fromHex("00000018667479706865696300000000") + "of a phone";
  begin("huangting");
  const QString own = put("fileImage/合影.jpg", picture);
  go({"更多", "我的文件夹", "图片", "合影.jpg", "用其他应用打开"});

  service.sendFile(idOf("chenmo"), idOf("huangting"), "现场.jpg", picture);
  phone.advance(1);
  openChatWithColleague();
  go({"现场", "现场", "用其他应用打开"});
  EXPECT_EQ(opened, QStringList({"file://" + own, "file://" + pathOf("fileImage/现场.jpg")}));
}

namespace {

// As a scanner keeps them: in one file, each of its own shade of grey.
QByteArray tiffOfPages(const QByteArray& shades) {
  constexpr quint32 kWidth = 100, kHeight = 140, kPixels = kWidth * kHeight, kFacts = 9;
  constexpr quint32 kHeader = 8, kPage = kPixels + 2 + kFacts * 12 + 4;
  QByteArray file;
  QDataStream out(&file, QIODevice::WriteOnly);
  out.setByteOrder(QDataStream::LittleEndian);
  out.writeRawData("II*\0", 4);
  out << kHeader + kPixels;
  for (const char shade : shades) {
    const auto begin = quint32(file.size());
    out.writeRawData(QByteArray(kPixels, shade), kPixels);
    out << quint16(kFacts);
    const std::pair<quint16, quint32> facts[kFacts] = {{256, kWidth}, {257, kHeight}, {258, 8},
                                                       {259, 1},      {262, 1},       {273, begin},
                                                       {277, 1},      {278, kHeight}, {279, kPixels}};
    for (const auto& [name, value] : facts) out << name << quint16(4) << quint32(1) << value;
    out << (file.size() + 4 < kHeader + kPage * shades.size() ? begin + kPage + kPixels : 0);
  }
  return file;
}

}  // namespace

TEST_F(MyFolder, AScannedLetterIsReadToItsLastPage) {
  const QByteArray letter = tiffOfPages("\x20\xa0");
  const auto expectBothPages = [&] {
    EXPECT_SHOWS("1 / 2");
    EXPECT_EQ(phone.pixel({160, 200}), QColor(0x20, 0x20, 0x20));
    phone.key(Qt::Key_End);
    phone.advance(1);
    EXPECT_SHOWS("2 / 2");
    EXPECT_EQ(phone.pixel({160, 400}), QColor(0xa0, 0xa0, 0xa0));
    back();
  };
  begin("huangting");
  put("fileImage/合同.tif", letter);
  go({"更多", "我的文件夹", "图片"});
  phone.tap({40, 100});
  phone.advance(1);
  expectBothPages();

  service.sendFile(idOf("chenmo"), idOf("huangting"), "传真.tif", letter);
  phone.advance(1);
  openChatWithColleague();
  go({"传真", "传真"});
  expectBothPages();
}
