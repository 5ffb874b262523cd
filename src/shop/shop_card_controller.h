#pragma once

#include <optional>
#include <string_view>

#include "data/profile.h"
#include "data/shop_records.h"
#include "shop/shop_card_view.h"

namespace App::Ui {

// An item on one of the shop's shelves. The shelf handles clicks on the card's button and sells the item. The card
// itself checks when a free item is available again.
//
//   Ref<ShopCardController> card = ShopHelper::CreateCard(cardTemplate, data.ID);
//   card->Init(data, &storeItem);
//   card->View->BtnBuy->Clicked.Add(this, [this, card] { Buy(*card); });
class ShopCardController : public Lib::Ui::Controller {
public:
  Ref<ShopCardView> View;
  ShopItemData Data;
  const Db::StoreItem* StoreItem = nullptr;  // Can be null, for example for gems and cards.
  bool IsFreeItem = false;
  // Set while the free item is unavailable because the player has already taken it.
  std::optional<Usr::Data::TimedUserEffect> TimeUserEffect;

  using Controller::Init;
  virtual void Init(ShopItemData data, const Db::StoreItem* storeItem = nullptr);
  virtual void Refresh();  // Call this when the item or the player's possessions have changed.
  void OnTimeTick();
  bool IsLocked() const;  // True until the player has won the mission Data.UnlockAt. The card can still be tapped.
  void ShowLockedReason() const;

  void Created() override;
  void Reset() override;

protected:
  virtual void CheckUserTimedEffects();  // Checks whether the player has taken the free item.
  virtual void OnTimeEffectEnds();       // Called when the free item is available again.
  // Sets whether the free item is available, based on the player's lock of this type.
  void UpdateLock(std::string_view lockType);
};

}  // namespace App::Ui
