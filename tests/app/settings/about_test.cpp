#include "app/settings/settings_test.h"
#include "platform/base/folders.h"
#include "platform/views/controllers/navigation_controller.h"
#include "service/accounts/help_page.h"
#include "settings/about/feedback_mail.h"
#include "settings/about/yarrw_system_seting_about.h"
#include "settings/about/yw_help_new_view_controller.h"
#include "settings/lock/pattern_lock.h"
#include "utilities/digests.h"

namespace {

class About : public SettingsTest {
 protected:
  void open() {
    begin();
    phone.wheel({160, 300}, {0, -200});
    phone.advance(1);
    go({"关于"});
  }
  QByteArray mail() const { return service.feedback.mails.last().data; }
};

TEST_F(About, FeedbackArrivesWithTheNewestLogWhichHoldsNoSecret) {
  const QString pattern = "070401050306";
  pattern_lock::setPattern(pattern);
  QFile old(folders::caches() + "/Logs/zz-old.log");
  ASSERT_TRUE(old.open(QIODevice::WriteOnly) &&
              old.setFileTime(QDateTime::fromSecsSinceEpoch(1), QFile::FileModificationTime));
  open();
  phone.keepPicture("about");
  BaseChatSendVo text;
  text.type = 1;
  text.recverIds = {own};
  text.context = "工资单在附件里";
  service.im.chat().sendText(idOf("chenmo"), text);
  go({"意见反馈"});
  retype("  ");
  go({"发送"});
  EXPECT_FALSE(phone.shows("邮件发送中"));
  back();
  EXPECT_TRUE(on<YARRWSystemSetingAbout>()) << "blanks alone are nothing to lose";
  go({"意见反馈"});

  retype(QString(".搜索很慢 ni") + QChar(0x2006) + "hao");
  phone.keepPicture("feedback");
  phone.tapText("发送");
  ASSERT_TRUE(comesToShow("我们已收到您的反馈"));
  EXPECT_EQ(service.feedback.mails.last().recipient, FeedbackMailbox::kRecipient);
  EXPECT_TRUE(mail().contains("\r\n\r\n用户帐号：linyue@yunshan.example\r\n版本：V"));
  EXPECT_TRUE(mail().contains("\r\n网络：WIFI\r\n"));
  EXPECT_TRUE(mail().contains("反馈意见：\r\n\r\n.搜索很慢 ni-hao\r\n"));
  EXPECT_FALSE(mail().contains("zz-old"));
  EXPECT_TRUE(mail().contains("text/directory; x-unix-mode=0644; name=\""));
  const QByteArray attached = mail().mid(mail().indexOf("attachment;"));
  const QString log =
      QByteArray::fromBase64(attached.mid(attached.indexOf("\r\n\r\n") + 4).split('-').first());
  EXPECT_TRUE(log.contains("Start of"));
  const QString password = LoopbackService::kPassword;
  for (const QString& secret :
       {digests::md5(password), pattern, text.context, QString(FeedbackMailbox::kPassword)}) {
    EXPECT_FALSE(log.contains(secret, Qt::CaseInsensitive)) << secret.toStdString();
  }
  EXPECT_FALSE(QString(log).remove(Organisation::kDomain).contains(password));
  phone.advance(1);
  go({"确定"});
  EXPECT_TRUE(on<YARRWSystemSetingAbout>());
}

TEST_F(About, FeedbackThatFailsKeepsItsTextAndMayGoWithoutTheLog) {
  open();
  go({"意见反馈"});
  retype("打不开图片");
  setNetwork(false);
  EXPECT_TRUE(phone.shows("无网络"));
  go({"发送"});
  EXPECT_TRUE(phone.shows("当前网络不可用"));
  setNetwork(true);
  phone.advance(3);
  for (const char* password : {"wrong", ""}) {
    const SiteSettingsOverride site(feedback_mail::kPassword, password);
    phone.tapText("发送");
    ASSERT_TRUE(comesToShow("发送失败"));
    phone.advance(1);
    go({"确定"});
  }
  phone.tap({21, 64 + 138});
  phone.tapText("发送");
  ASSERT_TRUE(comesToShow("我们已收到您的反馈"));
  EXPECT_TRUE(mail().contains("打不开图片"));
  EXPECT_FALSE(mail().contains("attachment"));
}

TEST_F(About, TheLineAboveTheHelpGoesOnceItIsFull) {
  const SiteSettingsOverride site(kHelpPage, service.http.url(kHelpPath).toString());
  open();
  phone.tapText("帮助");
  const auto isLineAt = [this](double x) { return phone.pixel({x, 22}) == QColor(255, 164, 56); };
  ASSERT_TRUE(comesTrue([&] {
    phone.advance(0.1);
    return isLineAt(300);
  }));
  phone.advance(1);
  EXPECT_FALSE(isLineAt(10));
}

TEST_F(About, HelpIsRememberedAsSeenAndLeavesByItselfWhenThereIsNone) {
  const SiteSettingsOverride site(kHelpPage, "");
  open();
  phone.tapText("帮助");
  phone.advance(0.8);
  EXPECT_TRUE(phone.shows("连接服务器失败！"));
  EXPECT_TRUE(on<YWHelpNewViewController>());
  phone.advance(1.5);
  EXPECT_TRUE(on<YARRWSystemSetingAbout>());
  EXPECT_FALSE(main()->navigationController()->isNavigationBarHidden());
  EXPECT_TRUE(Accountx::savedAccountWithName(atServer().account)->isClickHelp());
}

}  // namespace
