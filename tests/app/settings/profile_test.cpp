#include "api/requests/comm_manager.h"
#include "api/router.h"
#include "api/services/other_service.h"
#include "app/settings/settings_test.h"
#include "directory/contact_info.h"
#include "directory/person.h"
#include "platform/objects/save_context.h"
#include "platform/views/editing/text_input.h"
#include "platform/views/text/label.h"
#include "settings/profile/my_information_controller.h"
#include "settings/profile/own_card.h"
#include "store/account/account_store.h"
#include "support/full_disk.h"
#include "support/test_camera.h"
#include "support/test_photo_library.h"
#include "utilities/files.h"

#include <QInputMethodEvent>
#include <QPainter>
#include <QtEndian>

namespace {

using own_card::Field;

class Profile : public SettingsTest {
 protected:
  void open() {
    begin();
    go({"我的资料"});
  }
  // The editor is left before the server has answered.
  void changePostUnheard() {
    open();
    lost = {11};
    go({"职务"});
    retype("顾问");
    go({"确定"});
    back();
  }
  // What an input method does: shows a composition, commits a text.
  void compose(const QString& composition, const QString& committed) {
    QInputMethodEvent event(composition, {});
    event.setCommitString(committed);
    WindowStack::shared().firstResponder()->textInput()->inputMethodEvent(event);
    phone.settle();
  }
  static Person* person() { return Accountx::currentAccount()->person(); }
};

TEST_F(Profile, ALongLoginNameIsReadWhole) {
  signIn("zhangwei");
  go({"更多", "我的资料"});
  const auto row = on<MyInformationController>()->tableView()->cellForRow({1, 1});
  EXPECT_EQ(row->detailTextLabel()->text(), "zhangwei@yunshan.example");
  EXPECT_FALSE(row->detailTextLabel()->isTruncated());
}

TEST_F(Profile, EachChangeReachesTheServerAndLeavesTheRestOfTheCard) {
  Organisation::Person expected = atServer();
  expected.description = QString("负责客户端的整体规划。Plans the client as a whole. ").repeated(3);
  service.organisation.change(expected);
  open();
  phone.keepPicture("profile");
  go({"姓名", "我的帐号"});
  ASSERT_TRUE(on<MyInformationController>()) << "they are the organisation's";

  const struct {
    const char* row;
    QString& atServer;
    QString text;
  } edits[] = {{"职务", expected.post, "首席架构师"},
               {"个人签名", expected.remark, "Ship it 🚀"},
               {"手机", expected.mobile, "13812345678901"},
               {"电话", expected.tel, ""},
               {"电子邮件", expected.email, "yue@example.org"}};
  for (const auto& [row, field, text] : edits) {
    go({row});
    retype(text);
    phone.keepPicture(QString("profile-") + row);
    go({"确定"});
    field = text;
    ASSERT_TRUE(on<MyInformationController>()) << row;
    EXPECT_TRUE(text.isEmpty() || phone.shows(text));
  }
  go({"性别", "男"});
  EXPECT_TRUE(phone.texts().contains("男"));
  const auto fields = [](const Organisation::Person& of) {
    return QStringList{of.post,  of.remark,  of.mobile,      of.tel,
                       of.email, of.address, of.description, of.avatar};
  };
  EXPECT_EQ(fields(atServer()), fields(expected));
  EXPECT_EQ(atServer().sex, "1");

  phone.wheel({160, 300}, {0, -400});
  phone.advance(1);
  go({"更多资料"});
  phone.keepPicture("profile-more");
  EXPECT_TRUE(phone.shows("部门"));
  EXPECT_GT(phone.viewShowing(expected.description)->height(), 60);
}

TEST_F(Profile, AColleaguesCardShowsWhatTheServerHasNow) {
  begin();
  Organisation::Person moved = *service.organisation.personWithId(idOf("chenmo"));
  moved.city = "杭州";
  service.organisation.change(moved);
  router::openMoreInformation(accountStore().main().first<Person>({"personId = %lld", qint64(moved.id)}));
  phone.advance(1.5);
  EXPECT_TRUE(phone.shows("杭州"));
  EXPECT_FALSE(phone.shows("部门"));
}

TEST_F(Profile, ChangesInARowDontUndoEachOtherAndAreStoredWithoutTheirScreen) {
  changePostUnheard();
  go({"性别", "男"});
  lost.clear();
  phone.advance(10);
  EXPECT_EQ(atServer().post, "顾问");
  EXPECT_EQ(atServer().sex, "1");
  EXPECT_EQ(own_card::value(Field::kPost), "顾问");
  EXPECT_TRUE(on<MyInformationController>());
}

TEST_F(Profile, AChangeShowsWhenTheServerTakesItAfterItsEditorWasLeft) {
  changePostUnheard();
  lost = {118};  // the news of it, which may bring the card anew
  phone.advance(10);
  ASSERT_TRUE(on<MyInformationController>());
  EXPECT_TRUE(phone.shows("顾问"));
}

TEST_F(Profile, AChangeLeavesWhatAnotherDeviceHasChangedMeanwhile) {
  open();
  Organisation::Person elsewhere = atServer();
  elsewhere.mobile = "13900001111";
  service.organisation.change(elsewhere);
  go({"职务"});
  retype("顾问");
  go({"确定"});
  EXPECT_EQ(atServer().post, "顾问");
  EXPECT_EQ(atServer().mobile, "13900001111");
  EXPECT_TRUE(phone.shows("13900001111"));

  elsewhere = atServer();
  elsewhere.post = "架构师";
  service.organisation.change(elsewhere);
  go({"性别", "男"});
  EXPECT_EQ(atServer().post, "架构师") << "also in the field that was changed here just before";
}

TEST_F(Profile, ACardThatComesLateTakesNoChangeBack) {
  open();
  QByteArray first;  // of the two cards that have been asked for before the change
  bool isHeldUp = true;
  network.fate = [&](bool isFromClient, const QByteArray& datagram) {
    const bool isCard = !isFromClient && qFromBigEndian<quint16>(datagram.constData() + 2) == 83;
    if (isCard && first.isEmpty()) first = datagram;
    return isCard && isHeldUp && datagram != first ? LoopbackNetwork::Copies{} : LoopbackNetwork::Copies{0};
  };
  CommManager::getContactInfoWithPersonId(own);
  own_card::change(Field::kPost, "顾问", [](bool) {});
  phone.advance(0.5);
  ASSERT_EQ(atServer().post, "顾问");
  own_card::change(Field::kMobile, "13900001111", [](bool) {});
  isHeldUp = false;
  phone.advance(5);
  EXPECT_EQ(atServer().mobile, "13900001111");
  EXPECT_EQ(atServer().post, "顾问");

  isHeldUp = true;
  first.clear();
  CommManager::getContactInfoWithPersonId(own);
  own_card::change(Field::kPost, "总监", [](bool) {});
  phone.advance(0.5);
  ASSERT_EQ(atServer().post, "总监");
  isHeldUp = false;
  phone.advance(5);
  EXPECT_TRUE(phone.shows("总监")) << "nor does one behind the last change";
}

TEST_F(Profile, AChangeThatNeverArrivesIsNotStoredAndOneWithoutACardIsNotSent) {
  open();
  const QString post = atServer().post;
  lost = {11};
  go({"职务"});
  retype("顾问");
  phone.tapText("确定");
  for (int i = 0; i < 120 && !phone.shows("连接服务器失败！"); ++i) phone.advance(0.5);
  EXPECT_TRUE(phone.shows("连接服务器失败！"));
  EXPECT_TRUE(phone.shows("顾问"));
  EXPECT_EQ(own_card::value(Field::kPost), post);
  lost = {83};
  phone.advance(30);

  accountStore().save(
      [](SaveContext& save) { save.remove(Accountx::currentAccount()->personIn(save)->contactInfo()); });
  const auto before = sent(11).size();
  go({"确定"});
  EXPECT_EQ(sent(11).size(), before);
  EXPECT_EQ(atServer().post, post);
}

TEST_F(Profile, AFullDiskIsNotTakenForALostServer) {
  open();
  go({"职务"});
  retype("顾问");
  {
    const FullDisk full;
    phone.tapText("确定");
    for (int i = 0; i < 60 && !phone.shows("请检查存储空间") && !phone.shows("连接服务器"); ++i)
      phone.advance(0.5);
    EXPECT_TRUE(phone.shows("请检查存储空间")) << qPrintable(phone.texts().join('|'));
  }
  phone.advance(30);
}

TEST_F(Profile, LimitsWaitForTheInputMethodAndCutNoEmojiInHalf) {
  open();
  for (const char* row : {"职务", "个人签名"}) {
    go({row});
    retype(QString(57, 'a'));
    compose("nihaoma", {});
    EXPECT_TRUE(phone.shows("57/60"));
    compose({}, "你好😀吗");
    EXPECT_TRUE(phone.texts().contains(QString(57, 'a') + "你好"));
    EXPECT_TRUE(phone.shows("59/60"));
    back();
  }
  const QString written = own_card::value(Field::kMobile);
  ASSERT_TRUE(written.contains(' '));
  go({"手机"});
  phone.key(Qt::Key_A, Qt::ControlModifier);
  phone.key(Qt::Key_Backspace);
  phone.key(Qt::Key_Z, Qt::ControlModifier);
  EXPECT_TRUE(phone.texts().contains(written)) << "a number that came with blanks can be brought back";
  retype("12a3");
  compose({}, "45x6");
  EXPECT_TRUE(phone.texts().contains("123"));
  phone.key(Qt::Key_A, Qt::ControlModifier);
  compose({}, "138 0013 8000");
  EXPECT_TRUE(phone.texts().contains("138 0013 8000")) << "as numbers are copied from a card";
  retype("+86 (21) 5550 2000-302");
  EXPECT_TRUE(phone.texts().contains("+86 (21) 5550 2000-302"))
      << "without its hyphen the extension is no number";
}

TEST_F(Profile, ANewAvatarIsUploadedFirstAndKeptOnlyWhenTheCardNamesIt) {
  TestPhotoLibrary library;
  QImage logo(900, 600, QImage::Format_ARGB32);
  logo.fill(Qt::transparent);
  QPainter(&logo).fillRect(250, 100, 400, 400, Qt::red);
  library.add("红.png", logo);
  int announced = 0;
  const auto counter = observe(kAccountHeaderImage, [&](const Notification&) { ++announced; });
  open();
  const QString file = Accountx::currentAccount()->accountPath() + QString("/head/%1.png").arg(own);
  go({"头像", "拍照"});
  EXPECT_TRUE(phone.shows("设备不可用"));
  go({"确定"});
  const auto pick = [this] {
    go({"头像", "从相册选择"});
    ASSERT_TRUE(comesToShow("红"));
    go({"红"});
    ASSERT_TRUE(comesToShow("选取"));
    go({"选取"});
  };

  lost = {39};
  pick();
  phone.advance(60);
  EXPECT_FALSE(files::fileExist(file));
  EXPECT_NE(person()->headPic(), "10000");
  lost.clear();
  phone.advance(60);

  announced = 0;
  pick();
  phone.advance(1);
  EXPECT_FALSE(sent(39).isEmpty());
  EXPECT_EQ(atServer().avatar, "10000");
  EXPECT_GE(announced, 1);
  const QImage kept = QImage::fromData(files::read(file).value_or(""));
  EXPECT_EQ(kept.size(), QSize(60, 60));
  // As the program has made it, or as it has come back from the server by now.
  const QColor corner = kept.pixelColor(2, 2);
  EXPECT_TRUE(corner == Qt::white || corner.alpha() == 0) << "what is transparent has become black";
  const auto isRed = [this] {
    const QColor shown = phone.pixel({267, 111});
    return shown.red() > 240 && shown.green() < 20;
  };
  EXPECT_TRUE(isRed());
  back();
  EXPECT_TRUE(isRed()) << "in the More tab";
}

TEST_F(Profile, AnAvatarMayComeFromTheCamera) {
  const TestCamera camera;
  open();
  go({"头像", "拍照"});
  camera.show(TestPhotoLibrary::plain({640, 480}, Qt::red));
  phone.advance(1);
  go({"拍照"});
  ASSERT_TRUE(comesToShow("使用照片"));
  go({"使用照片"});
  EXPECT_EQ(atServer().avatar, "10000");
  EXPECT_LT(phone.pixel({267, 111}).green(), 20);
  EXPECT_FALSE(camera.isRunning());
}

}  // namespace
