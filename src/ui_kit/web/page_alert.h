#pragma once

#include "platform/device/web/web_view.h"
#include "ui_kit/alerts/alert_view_util.h"
#include "utilities/text.h"

// What a page tells its reader by a script, as forms do that lack something. For WebViewDelegate::showAlert.
inline void showPageAlert(WebView& page, const QString& text) {
  constexpr int kMostCharacters = 500;
  if (page.window()) AlertViewUtil::showAlertNoTitle(text::beginning(text, kMostCharacters));
}
