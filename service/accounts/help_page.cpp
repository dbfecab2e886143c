#include "service/accounts/help_page.h"

#include "service/web/http_server.h"

void serveHelpPage(HttpServer& http) {
  http.serve(kHelpPath, "text/html; charset=utf-8", R"(<!doctype html>
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>帮助</title>
<style>
  body { margin: 0; padding: 4px 16px 24px; font: 15px/1.6 sans-serif; color: #252525; background: #fff }
  h1 { font-size: 21px }
  h2 { margin: 18px 0 2px; font-size: 16px }
  p { margin: 0; color: #666 }
</style>
<h1>常见问题</h1>
<h2>怎样修改头像和个人资料？</h2>
<p>在“更多”中打开“我的资料”，点击要修改的一项。同事会立即看到新的资料。</p>
<h2>怎样防止别人看到我的消息？</h2>
<p>在“安全与隐私”中创建手势密码。此后每次启动、窗口最小化或桌面锁定之后，都要先绘制图案。</p>
<h2>忘记了手势密码怎么办？</h2>
<p>点击“忘记手势密码？”并输入帐号密码。原来的图案会被清除，可以重新创建。</p>
<h2>怎样让某个会话不再提醒？</h2>
<p>在会话右上角打开“会话信息”，关闭消息提醒。消息仍会收到，只是不再有提示。</p>
<h2>还有别的问题？</h2>
<p>请在“关于”中填写意见反馈，我们会尽快回复。</p>
)");
}
