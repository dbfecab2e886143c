#pragma once

#include "platform/device/web/web_view.h"

// What a page's script tells or asks its reader, as forms do before they are sent. For
// WebViewDelegate::showDialog.
void showPageDialog(WebView& page, const std::shared_ptr<WebDialog>& dialog);
