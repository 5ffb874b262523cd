#pragma once

#include <string>

#include "engine/canvas/label.h"
#include "ui/button.h"

namespace App::Ui {

// Add this to a button that sells something for real money. While the product is being bought, in this window or
// another one, the button is disabled and shows why.
class StoreButton final : public Engine::Component {
public:
  void SetProduct(const std::string& productId, const Ref<Engine::Label>& price);
  void Frame() override;

private:
  void UpdateButton(bool isBuying);

  std::string productId;
  Ref<Engine::Label> price;
  // The button's normal text and state, which are restored after the purchase. If other code sets a new price or
  // enables the button during the purchase, the change is stored here and applied afterwards.
  std::string priceText;
  bool isInteractable = true;
  bool isBuying = false;
};

}  // namespace App::Ui
