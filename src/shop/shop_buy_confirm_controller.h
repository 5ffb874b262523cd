#pragma once

#include <map>
#include <string>
#include <vector>

#include "data/chest_records.h"
#include "data/shop_records.h"
#include "shop/shop_ribbons.h"
#include "ui/button.h"
#include "ui/window.h"

namespace App::Ui {

struct ShopBuyConfirmParams {
  const Db::StoreItem* StoreItem = nullptr;
  std::string IconName;  // The chest's look, such as "golden".
  std::string ShopID;
};

// "ShopBuyConfirmWindow": sells a chest for gems. Shows the chest's guaranteed contents.
class ShopBuyConfirmController final : public Lib::Ui::WindowController {
public:
  RequiredRef<Lib::Ui::Comp::CButton> BtnBuyByGems, BtnBack;
  RequiredRef<Engine::Image> ImgIcon;
  RequiredRef<Engine::Label> LblCoins, LblGemsCost;
  Ref<Engine::Label> LblName;
  std::vector<Ref<Engine::Label>> LblCards;  // One label per rarity, common first, each in its own row.
  RequiredRef<RibbonDiscountController> DiscountCntr;
  FIELDS_WITH_BASE(WindowController, BtnBuyByGems, BtnBack, ImgIcon, LblName, LblCoins, LblGemsCost, Required(LblCards),
                   DiscountCntr)

  using WindowController::Init;
  void Init(const std::any& param) override;
  void Created() override;

private:
  void SetCost();
  void Buy();

  ShopBuyConfirmParams data;
  const Db::SlotChestDefinition* chest = nullptr;
};

}  // namespace App::Ui
