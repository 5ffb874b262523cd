#pragma once

#include <optional>
#include <string_view>

#include "data/profile.h"
#include "data/shop_records.h"
#include "shop/shop_card_view.h"

namespace App::Ui {

// One thing on a shelf of the shop. Its shelf listens to the button and sells it; the card knows by itself whether a
// free thing is there again.
//
//   Ref<ShopCardController> card = ShopHelper::CreateCard(cardTemplate, data.ID);
//   card->Init(data, &storeItem);
//   card->View->BtnBuy->Clicked.Add(this, [this, card] { Buy(*card); });
class ShopCardController : public Lib::Ui::Controller {
public:
  Ref<ShopCardView> View;
  ShopItemData Data;
  const Db::StoreItem* StoreItem = nullptr;  // None for what isn't in the game database's lists.
  bool IsFreeItem = false;
  std::optional<Usr::Data::TimedUserEffect> TimeUserEffect;  // It was taken, and is back when this ends.

  using Controller::Init;
  virtual void Init(ShopItemData data, const Db::StoreItem* storeItem = nullptr);
  virtual void Refresh();  // The thing, or what the player has, has changed.
  void OnTimeTick();
  bool IsLocked() const;  // It can still be pressed...
  void ShowLockedReason() const;

  void Created() override;
  void Reset() override;

protected:
  virtual void CheckUserTimedEffects();  // Whether the player has taken it.
  virtual void OnTimeEffectEnds();       // It's there again.
  void UpdateLock(std::string_view effectType);
};

}  // namespace App::Ui
