#include "shop/store_button.h"

#include "shop/iap_controller.h"
#include "ui/game.h"
#include "ui/text_ext.h"

namespace App::Ui {

void StoreButton::SetProduct(const std::string& product, const Ref<Engine::Label>& label) {
  if (isBuying) Show(false);
  productId = product;
  price = label;
  Frame();
}

void StoreButton::Frame() {
  const Ref<IapController>& store = Game().IapController;
  bool isBeingBought = store && store->IsBuying(productId);
  if (isBeingBought || isBuying) Show(isBeingBought);
}

void StoreButton::Show(bool isBeingBought) {
  Ref<Lib::Ui::Comp::CButton> button = Get<Lib::Ui::Comp::CButton>();
  std::string payingText = Lib::Ui::Translate("STR_PAYING");
  if (isBeingBought) {
    bool hasJustBegun = !isBuying;
    isInteractable = button->IsInteractable() || (isInteractable && !hasJustBegun);
    if (price && price->Text() != payingText) priceText = price->Text();
  }
  isBuying = isBeingBought;
  button->SetInteractable(!isBeingBought && isInteractable);
  if (price) price->SetText(isBeingBought ? payingText : priceText);
}

}  // namespace App::Ui
