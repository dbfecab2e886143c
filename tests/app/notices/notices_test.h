#pragma once

#include "app/settings/settings_test.h"
#include "platform/objects/object_context.h"
#include "store/account/account_store.h"
#include "store/conversations/recent_chat.h"

class WebView;

// 林悦, signed in, at her conversations.
class NoticesTest : public SettingsTest {
 protected:
  NoticesTest();
  ~NoticesTest() override;

  static ObjectContext& store() { return accountStore().main(); }
  static RecentChat* listed(RecentChatType type) {
    return store().first<RecentChat>({"level=0 and type=%d", type});
  }

  void signOut();
  template <class Screen>
  Screen& open(BaseChat* item) {
    push(item);
    return dynamic_cast<Screen&>(*top());
  }
  void tapRightItem();

  // Of the page, once it has loaded.
  QString valueOf(WebView& page, const QString& script);
  [[nodiscard]] bool comesToHold(WebView& page, const QString& condition);
  void click(WebView& page, const QString& selector);
  void writeIn(WebView& page, const QString& selector);  // an "a"
  // A click there, and then the usual keys.
  [[nodiscard]] bool copiesAll(WebView& page, const QString& selector, const QString& text);
  void keepPicture(WebView& page, const QString& name);

  QStringList handedOver;  // to other programs of the desktop
  int sounds = 0;

 private:
  void push(BaseChat* item);
};
