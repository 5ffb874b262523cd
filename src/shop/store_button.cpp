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
  if (bool is = store && store->IsBuying(productId); is || isBuying) Show(is);
}

void StoreButton::Show(bool is) {
  Ref<Lib::Ui::Comp::CButton> button = Get<Lib::Ui::Comp::CButton>();
  std::string paying = Lib::Ui::Translate("STR_PAYING");
  if (is) {
    if (!isBuying) isInteractable = false;
    if (button->IsInteractable()) isInteractable = true;
    if (price && price->Text() != paying) priceText = price->Text();
  }
  isBuying = is;
  button->SetInteractable(!is && isInteractable);
  if (price) price->SetText(is ? paying : priceText);
}

}  // namespace App::Ui
