#include "store/items/affiche.h"

#include "platform/objects/save_context.h"
#include "store/account/account_store.h"

void Affiche::updateHtmlContent(const QString& html) {
  accountStore().save([&](SaveContext& save) {
    if (auto* affiche = save.take(this)) affiche->setHtmlContent(html);
  });
}
