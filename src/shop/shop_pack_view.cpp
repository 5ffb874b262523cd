/*
 * Fills a pack template with the titles, image, reward and price of an offer. Init chooses between
 * the contents of a chest and a plain reward, and between a price in game currency and one from
 * the store. Templates differ in what they contain, so missing parts are skipped. Init can run
 * again on a filled template, for example after a change of language, and SetLocalizedPrice can
 * follow when the store reports its price.
 */
#include "shop/shop_pack_view.h"

#include "cards/base_card_content_loader.h"
#include "data/user.h"
#include "engine/canvas/styles.h"
#include "ui/game.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"
#include "ui_common/text_utils.h"

namespace App::Ui {

using Lib::Ui::Translate;
using Lib::Ui::UiManager;
using Usr::Data::ShopOfferMessage;

static void SetText(const Ref<Engine::Label>& label, const std::string& text) {
  if (label) label->SetText(text);
}
static std::string FormatCount(int count) { return "x" + TextUtils::GetNumberWithSpacing(count); }

void ShopPackViewData::Init(const ShopOfferMessage& offer, const std::string& localizedPrice,
                            std::function<void()> onLoaded, std::function<void()> onFailed, bool showPrice) {
  SetLocalizedTitles(offer);
  // The banner takes over both callbacks. Without an image there is nothing to wait for, so
  // `onLoaded` is called at once.
  if (ImgBanner && !offer.Image.empty())
    ImgBanner->Show("Offers", offer.Image, std::move(onLoaded), std::move(onFailed));
  else if (onLoaded) onLoaded();
  // A pack can consist of a chest alone. Its reward then counts as empty.
  Db::Reward reward = offer.Reward.value_or(Db::Reward());
  const Db::SlotChestDefinition* chest = Player().Data.SlotChests.Find(offer.Chest);
  if (chest) SetChestReward(*chest, offer.Chest, reward);
  else SetReward(reward);
  if (offer.IsInGamePurchase()) SetInGameCost(offer);
  else SetLocalizedPrice(localizedPrice);
  // Must come after the price has been set, because both ways of setting it can show the panel.
  if (PnlPrice && !showPrice) PnlPrice->SetActive(false);
}

void ShopPackViewData::SetLocalizedTitles(const ShopOfferMessage& offer) {
  SetText(LblTitle, Translate(offer.LocalizedTitle));
  SetText(LblSubTitle, Translate(offer.LocalizedSubtitle));
  if (!PnlSale) return;
  PnlSale->Owner()->SetActive(!offer.Sale.empty());
  SetText(LblSale, Translate(offer.Sale));
  // If the colour can't be parsed, the panel keeps its current one.
  if (Color color; Color::Parse(offer.SaleColor, color)) PnlSale->Color = color;
}

void ShopPackViewData::SetCoinsAndGems(int coins, int gems) {
  auto showAmount = [](const Ref<Engine::Object>& panel, const Ref<Engine::Label>& label, int amount) {
    // An amount of 0 hides the panel together with its label.
    if (panel) panel->SetActive(amount > 0);
    SetText(label, TextUtils::GetNumberWithSpacing(amount));
  };
  showAmount(PnlCoins, LblCoins, coins);
  showAmount(PnlGems, LblGems, gems);
}

void ShopPackViewData::LoadUnitCard(size_t index, const std::string& unitId) {
  // Templates can have fewer slots than the pack has cards. The surplus is left out.
  if (index >= Cards.size() || !Player().Data.Units.Find(unitId)) return;
  // The card is the first child of its slot. Removing the old one keeps cards from piling up when
  // Init runs again.
  if (Ref<Engine::Object> oldCard = Cards[index]->Child(0)) oldCard->Get<CardController>()->Destroy();
  Ref<CardController> card = BaseCardContentLoader::CreateCard(BaseCardContentLoader::LoadCardPrefab(), unitId);
  card->NotUpgradable = true;
  BaseCardContentLoader::FillCard(BaseCardContentLoader::CreateUnitInfo(unitId), *card);
  card->View->ShowLevel(false);
  // The card is only for display, so it can't be dragged or clicked.
  card->SetDraggable(false);
  card->View->CardButton->SetEnabled(false);
  card->View->SetParent(Cards[index]);
}

void ShopPackViewData::ShowCount(size_t index, const std::string& count) {
  if (index >= LblCardsCount.size()) return;
  // Hides the label's parent, so that everything around the text disappears too.
  LblCardsCount[index]->Owner()->Parent()->SetActive(!count.empty());
  LblCardsCount[index]->SetText(count);
}

void ShopPackViewData::SetReward(const Db::Reward& reward) {
  // Counts only known units, so a skipped one leaves no gap. If the first of two units is unknown,
  // the second gets slot 0.
  size_t index = 0;
  for (const auto& [unitId, count] : reward.Units) {
    if (!Player().Data.Units.Find(unitId)) continue;  // The unit is newer than this version of the game.
    LoadUnitCard(index, unitId);
    ShowCount(index++, FormatCount(count));
  }
  // With three labels and one unit, this hides labels 1 and 2.
  for (; index < LblCardsCount.size(); index++) ShowCount(index, "");
  SetCoinsAndGems(reward.Soft, reward.Hard);
}

void ShopPackViewData::SetChestReward(const Db::SlotChestDefinition& chest, const std::string& chestId,
                                      const Db::Reward& reward) {
  constexpr size_t extraCardLabel = 5;  // Comes after the labels for the rarities.
  auto hints = Player().Data.Utils.GetChestHints(chestId);
  if (!reward.Units.Empty()) {
    // Only the first unit is shown. Its card goes into slot 0 but its count into label 5, because
    // the first labels belong to the rarities.
    const auto& [unitId, count] = *reward.Units.begin();
    LoadUnitCard(0, unitId);
    ShowCount(extraCardLabel, FormatCount(count));
  }
  if (chest.Stars < 1) {
    bool hasGuaranteedCards = false;
    for (size_t i = 0; i < std::size(Db::Rarities); i++) {
      int count = hints[std::string(Db::Rarities[i])].Guaranteed;
      hasGuaranteedCards |= count > 0;
      // Each rarity keeps its own label, so one without guaranteed cards leaves its label hidden
      // instead of moving the others up.
      ShowCount(i, count > 0 ? FormatCount(count) : "");
    }
    if (LblChestContains) LblChestContains->SetActive(hasGuaranteedCards);
  } else {
    // Show only one count, for the first of these rarities that the chest guarantees.
    int count = 0;
    for (const char* rarity : {"Rare", "Epic", "Legendary", "Ultimate", "Common"}) {
      // Once a count is positive, later rarities are ignored. With Rare 0, Epic 3 and Legendary 1,
      // the label shows "3x".
      if (count < 1) count = hints[rarity].Guaranteed;
    }
    ShowCount(0, std::to_string(count) + "x");
    for (size_t i = 1; i < std::size(Db::Rarities); i++) ShowCount(i, "");
  }
  // A chest with 2 stars shows the first two and hides the rest.
  for (size_t i = 0; i < Stars.size(); i++) Stars[i]->SetActive(int(i) < chest.Stars);
  // The pack's own coins and gems are added to the chest's minimum. MinSC 100 and Soft 50 are
  // shown as 150.
  SetCoinsAndGems(chest.MinSC + reward.Soft, chest.MinHC + reward.Hard);
}

void ShopPackViewData::SetInGameCost(const ShopOfferMessage& offer) {
  if (PnlPrice) PnlPrice->SetActive(true);
  // A template can contain labels for both kinds of price, so the other one is hidden.
  if (LblLocalizedPrice) LblLocalizedPrice->Owner()->SetActive(false);
  if (!LblInGamePrice) return;
  LblInGamePrice->Owner()->Parent()->SetActive(true);
  // Gems take precedence. With PriceHard 50 and PriceSoft 1000, the label shows 50 and the gem
  // icon.
  bool isPriceInGems = offer.PriceHard >= 1;
  LblInGamePrice->SetText(TextUtils::GetNumberWithSpacing(isPriceInGems ? offer.PriceHard : offer.PriceSoft));
  if (ImgCostIcon) ImgCostIcon->SetSprite(isPriceInGems ? ImgGem : ImgCoin);
}

void ShopPackViewData::SetLocalizedPrice(const std::string& price) {
  // The panel stays hidden while the price is unknown and appears when this is called again with a
  // price.
  if (PnlPrice) PnlPrice->SetActive(!price.empty());
  if (LblInGamePrice) LblInGamePrice->Owner()->Parent()->SetActive(false);
  if (!LblLocalizedPrice) return;
  LblLocalizedPrice->Owner()->SetActive(true);
  LblLocalizedPrice->SetText(price);
}

}  // namespace App::Ui
