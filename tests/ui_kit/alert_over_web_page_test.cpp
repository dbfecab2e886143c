#include "platform/device/web/web_view.h"
#include "support/built_program.h"
#include "support/print_qt.h"
#include "support/screen_driver.h"
#include "ui_kit/alerts/tq_alert_view.h"

#include <gtest/gtest.h>

TEST(AlertOverWebPage, CoversItAndTakesItsClicksAndKeys) {
  ScreenDriver phone;
  const auto web = std::make_shared<WebView>(QRectF(0, 0, 320, 568));
  phone.show(web);
  web->loadHtml(R"(<body style="margin:0;background:#f00"><script>var heard = '';
    onclick = () => heard += 'c'; onkeydown = () => heard += 'k';</script>)");
  const QPointF beside(160, 40);
  ASSERT_TRUE(BuiltProgram::waitUntil([&] { return phone.pixel(beside) == Qt::red; }));
  phone.tap(beside);

  const auto alert = TQAlertView::withTitle("提示", "一行", {}, "取消", {"确定"});
  alert->show();
  phone.advance(1);
  phone.keepPicture("alert-over-web-page");
  EXPECT_GT(phone.pixel({30, 270}).green(), 200) << "the box";
  EXPECT_LT(phone.pixel(beside).red(), 230) << "dimmed";
  phone.key(Qt::Key_A, Qt::NoModifier, "a");
  phone.tapText("确定");
  phone.advance(1);
  EXPECT_EQ(phone.pixel({30, 270}), QColor(Qt::red));

  // Events come in their order: what had slipped through would stand before this click.
  phone.tap(beside);
  QString heard;
  const auto done = std::make_shared<bool>(true);
  ASSERT_TRUE(BuiltProgram::waitUntil([&] {
    if (std::exchange(*done, false)) {
      web->evaluate("heard", [&heard, done](const QString& text) {
        heard = text;
        *done = true;
      });
    }
    return heard.size() >= 2;
  }));
  EXPECT_EQ(heard, "cc");
}
