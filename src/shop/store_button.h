#pragma once

#include <string>

#include "engine/canvas/label.h"
#include "ui/button.h"

namespace App::Ui {

// Lies on a button that sells something for money. While that is being bought, here or in another window, the button
// says so and can't be pressed.
class StoreButton final : public Engine::Component {
public:
  void SetProduct(const std::string& productId, const Ref<Engine::Label>& price);
  void Frame() override;

private:
  void Show(bool isBuying);

  std::string productId;
  Ref<Engine::Label> price;
  std::string priceText;       // For afterwards...
  bool isInteractable = true;  // ... like this, whoever changes them meanwhile.
  bool isBuying = false;
};

}  // namespace App::Ui
