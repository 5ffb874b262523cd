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

// What is in a pack: its picture, its cards, coins and gems, and what it costs. Templates below "Prefabs/ShopOffers"
// have it in many arrangements; each offer names one. The shop's page and the pack's window both show it.
class ShopPackViewData final : public Lib::Ui::Component {
public:
  Ref<Banner> ImgBanner;
  Ref<Engine::Label> LblTitle, LblSubTitle, LblSale;
  Ref<Engine::Image> PnlSale;
  std::vector<Ref<Engine::Object>> Cards;         // Places for cards. What finds none isn't shown.
  std::vector<Ref<Engine::Label>> LblCardsCount;  // "x20" beside each; of a chest, how many it holds of each rarity.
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
  void SetLocalizedPrice(const std::string& price);  // Empty as long as the store hasn't told it.

private:
  void SetLocalizedTitles(const Usr::Data::ShopOfferMessage& offer);
  void SetReward(const Db::Reward& reward);
  void SetChestReward(const Db::SlotChestDefinition& chest, const std::string& chestId, const Db::Reward& reward);
  void SetMoney(int coins, int gems);
  void ShowCount(size_t index, const std::string& count);  // Empty for none.
  void LoadUnitCard(size_t index, const std::string& unitId);
  void SetInGameCost(const Usr::Data::ShopOfferMessage& offer);
};

}  // namespace App::Ui
