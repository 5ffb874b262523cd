#pragma once

#include <optional>
#include <string_view>

#include "data/profile.h"
#include "data/shop_records.h"
#include "shop/shop_card_view.h"

namespace App::Ui {

// A card that shows an item on one of the shop's shelves. The shelf handles clicks on the card's button and sells the
// item. The card itself keeps track of when a free item becomes available again.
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
  bool IsLocked() const;  // True if the player must win the mission Data.UnlockAt first. The card can still be tapped.
  void ShowLockedReason() const;

  void Created() override;
  void Reset() override;

protected:
  virtual void CheckUserTimedEffects();  // Checks whether the player has taken the free item.
  virtual void OnTimeEffectEnds();       // Called when the free item is available again.
  // Checks whether the player has a lock of this type. If so, the free item is unavailable until the lock expires.
  void UpdateLock(std::string_view lockType);
};

}  // namespace App::Ui
