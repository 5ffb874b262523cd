/*
 * Places cards in a shelf's grid and sets up its button for the chests' drop chances.
 */
#include "shop/shop_panel.h"

#include "ui/ui_manager.h"
#include "ui_common/ui_message_box.h"

namespace App::Ui {

void ShopCategoryView::ShowInfo(bool show) {
  if (!BtnInfo) return;
  BtnInfo->Owner()->SetActive(show);
  // Without this, calling ShowInfo twice would open the message box twice per click.
  BtnInfo->Clicked.Clear();
  if (show) BtnInfo->Clicked.Add(this, [] { UiMessageBox::OpenChestsDropChances(); });
}

void ShopCategoryView::AddShopCard(ShopCardController& card) {
  card.Owner()->SetParent(PnlItemsGrid, Engine::KeepTransform::Local);
  card.Owner()->SetLocalScale(1);
  card.Owner()->SetLastSibling();
}

}  // namespace App::Ui
