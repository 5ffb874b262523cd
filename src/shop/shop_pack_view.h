#pragma once

#include <functional>
#include <string>
#include <vector>

#include "data/chest_records.h"
#include "data/inbox.h"
#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "inbox/banner.h"
#include "ui/controller.h"

namespace App::Ui {

// Shows a pack: its image, its cards, coins and gems, and its price. The templates in "Prefabs/ShopOffers" provide
// different layouts, and each offer specifies which one to use. Used on the shop page and in the pack window.
class ShopPackViewData final : public Lib::Ui::Component {
public:
  Ref<Banner> ImgBanner;
  Ref<Engine::Label> LblTitle, LblSubTitle, LblSale;
  Ref<Engine::Image> PnlSale;
  std::vector<Ref<Engine::Object>> Cards;  // Slots for cards. Cards without a slot aren't shown.
  // The number of copies of each card, such as "x20". For a chest: the guaranteed number of cards per rarity (only one
  // rarity if the chest has stars), followed by the number of copies of an extra card.
  std::vector<Ref<Engine::Label>> LblCardsCount;
  std::vector<Ref<Engine::Object>> Stars;
  Ref<Engine::Object> LblChestContains;
  Ref<Engine::Label> LblCoins, LblGems, LblLocalizedPrice, LblInGamePrice;
  Ref<Engine::Object> PnlCoins, PnlGems, PnlPrice;
  Ref<Engine::Image> ImgCostIcon;
  Ref<const Engine::Sprite> ImgCoin, ImgGem;
  FIELDS(ImgBanner, LblTitle, LblSubTitle, LblSale, PnlSale, Cards, LblCardsCount, Stars, LblChestContains, LblCoins,
         LblGems, LblLocalizedPrice, LblInGamePrice, PnlCoins, PnlGems, PnlPrice, ImgCostIcon, ImgCoin, ImgGem)

  using Component::Init;
  void Init(const Usr::Data::ShopOfferMessage& offer, const std::string& localizedPrice, std::function<void()> onLoaded,
            std::function<void()> onFailed, bool showPrice);
  void SetLocalizedPrice(const std::string& price);  // `price` is empty until the store has reported it.

private:
  void SetLocalizedTitles(const Usr::Data::ShopOfferMessage& offer);
  void SetReward(const Db::Reward& reward);
  void SetChestReward(const Db::SlotChestDefinition& chest, const std::string& chestId, const Db::Reward& reward);
  void SetCoinsAndGems(int coins, int gems);
  void ShowCount(size_t index, const std::string& count);  // An empty string hides the label.
  void LoadUnitCard(size_t index, const std::string& unitId);
  void SetInGameCost(const Usr::Data::ShopOfferMessage& offer);
};

}  // namespace App::Ui
