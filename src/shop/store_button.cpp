#include "shop/store_button.h"

#include "shop/iap_controller.h"
#include "ui/game.h"
#include "ui/text_ext.h"

namespace App::Ui {

void StoreButton::SetProduct(const std::string& product, const Ref<Engine::Label>& label) {
  if (isBuying) UpdateButton(/*isBeingBought*/ false);  // Restores the previous label before it is replaced.
  productId = product;
  price = label;
  Frame();
}

void StoreButton::Frame() {
  const Ref<IapController>& store = Game().IapController;
  bool isBeingBought = store && store->IsBuying(productId);
  if (isBeingBought || isBuying) UpdateButton(isBeingBought);
}

// Disables the button and replaces the price while the product is being bought. Restores both afterwards. If other code
// sets a new price or enables the button in the meantime, that change is applied instead.
void StoreButton::UpdateButton(bool isBeingBought) {
  Ref<Lib::Ui::Comp::CButton> button = Get<Lib::Ui::Comp::CButton>();
  std::string payingText = Lib::Ui::Translate("STR_PAYING");
  if (isBeingBought) {
    // The first call disables the button. If it's enabled in a later call, other code has enabled it.
    bool hasJustBegun = !isBuying;
    isInteractable = button->IsInteractable() || (isInteractable && !hasJustBegun);
    if (price && price->Text() != payingText) priceText = price->Text();
  }
  isBuying = isBeingBought;
  button->SetInteractable(!isBeingBought && isInteractable);
  if (price) price->SetText(isBeingBought ? payingText : priceText);
}

}  // namespace App::Ui
