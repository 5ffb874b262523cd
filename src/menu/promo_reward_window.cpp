#include "menu/promo_reward_window.h"

#include <fmt/format.h>

#include <algorithm>

#include "cards/base_card_content_loader.h"
#include "data/user.h"
#include "engine/canvas/layout.h"
#include "engine/core/templates.h"
#include "player/hud_helper.h"
#include "rewards/chest_card.h"
#include "ui/game.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"
#include "ui_common/card_memory.h"

namespace App::Ui {

void PromoRewardController::Created() {
  WindowController::Created();
  BtnOK->Clicked.Add<&PromoRewardController::OnOkClick>(this);
}

void PromoRewardController::Init(const std::any& param) {
  data = std::any_cast<const PromoRewardData&>(param);
  LblMessage->Owner()->SetActive(!data.MessageText.empty());
  LblMessage->SetText(Lib::Ui::TranslateIfKey(data.MessageText));
  ShowUnits(Data::UserSnapshot::GetUserData().OwnedUnits);
  ShowResources();
  ArrangeItems();
}

// Enlarges the items if there are only a few, and shrinks them if there are many.
void PromoRewardController::ArrangeItems() {
  constexpr int fewItems = 3, manyItems = 7;
  int itemCount = PnlItems->ChildCount();
  float scale = 1;
  if (itemCount <= fewItems) scale = 1.15f;
  if (itemCount >= manyItems) {
    scale = 0.85f;
    PnlItems->Get<Engine::Grid>()->Columns = manyItems;
  }
  PnlItems->SetLocalScale(scale);
}

void PromoRewardController::ShowUnits(const std::vector<std::string>& ownedUnits) {
  std::vector<std::string> receivedUnits;
  for (const auto& [id, count] : data.Reward.Units) {
    receivedUnits.push_back(id);
    if (!Player().Data.Units.Contains(id)) continue;
    auto item = Engine::Instantiate(UnitItemRes, PnlItems)->Get<UnitChestCardController>();
    item->InjectUiContext(Context);
    bool isNewCard = std::ranges::find(ownedUnits, id) == ownedUnits.end();
    item->Init(id, count, isNewCard);
    // Rewards from the inbox have an OnConfirm. The player doesn't own them until it is called, so add them to the
    // number of copies shown on the card.
    int newCopies = data.OnConfirm ? count : 0;
    BaseCardContentLoader::FillCard(BaseCardContentLoader::CreateUnitInfo(id, newCopies), *item->CardCntr);
    item->RevealCard();
    item->CardCntr->View->ShowLevel(true);
    item->CardCntr->View->SetLevelText(fmt::format("x{}", count));
  }
  Data::NewUnitsHelper::CheckForNewUnits(receivedUnits, ownedUnits);
}

void PromoRewardController::ShowResources() {
  auto addItem = [this](const std::string& id, ChestCardController::CardType type, int count) {
    if (count <= 0) return;
    auto item = Engine::Instantiate(ResourceItemRes, PnlItems)->Get<ItemChestCardController>();
    item->InjectUiContext(Context);
    item->Init(id, type, count);
    item->RevealCard();
  };
  addItem("SC", ChestCardController::CardType::SC, data.Reward.Soft);
  addItem("HC", ChestCardController::CardType::HC, data.Reward.Hard);
  addItem("XP", ChestCardController::CardType::XP, data.Reward.Experience);
  for (const std::string& gearId : data.Reward.SummonerGear) addItem(gearId, ChestCardController::CardType::GEAR, 1);
}

// Makes the coins and gems fly to the HUD. Rewards from the inbox are only added to the player's balance when OnConfirm
// is called, but a promo code's reward has already been added.
void PromoRewardController::PlayHudParticles() {
  const Usr::Data::UserProfile& player = Player().Profile;
  bool isAlreadyAdded = !data.OnConfirm;
  for (const Ref<ItemChestCardController>& item : PnlItems->FindAllInChildren<ItemChestCardController>()) {
    int count = item->Count;
    int addedCount = isAlreadyAdded ? count : 0;
    // The value the HUD starts counting from. -1 means the current value.
    auto getStartValue = [&](int balance) { return isAlreadyAdded ? balance - count : -1; };
    Vector3 position = item->Owner()->Position();
    if (item->Type == ChestCardController::CardType::SC) {
      HudHelper::EnableManualScUpdate(count, /*stepIndex*/ 0, addedCount, getStartValue(player.SoftCurrency));
      HudHelper::PlayCoinsParticles(/*step*/ 0, position);
    } else if (item->Type == ChestCardController::CardType::HC) {
      HudHelper::EnableManualHcUpdate(count, /*stepIndex*/ 0, addedCount, getStartValue(player.HardCurrency));
      HudHelper::PlayGemsParticles(/*step*/ 0, position);
    }
  }
}

void PromoRewardController::OnOkClick() {
  PlayHudParticles();
  if (data.OnConfirm) data.OnConfirm();
  Context->WindowManager->CloseWindow(Name());
}

}  // namespace App::Ui
