/*
 * Adds claimed and won looks to event rewards, and creates them from one of two templates. The
 * optional parts go through SetVisible, so a template may omit them.
 */
#include "events/dungeon_reward.h"

namespace App::Ui {

static void SetVisible(const Ref<Engine::Object>& object, bool isVisible) {
  if (object) object->SetActive(isVisible);
}

void DungeonReward::Reset() {
  EventReward::Reset();
  SetVisible(SelectedFX, false);
  SetVisible(SelectedGlow, true);
}

void DungeonReward::SetClaimed() {
  EventReward::SetClaimed();
  SetVisible(SelectedGlow, false);
  if (ImgInnerBg) ImgInnerBg->Color = ClaimedColor;
}

void DungeonReward::ShowSelectedFX(bool isVisible) {
  SetVisible(SelectedFX, isVisible);
  if (isVisible) SetVisible(SelectedGlow, false);
}

Ref<DungeonReward> DungeonRewardFactory::CreateLootReward(const Db::LiveOpsEventTier& tier, bool isLootItem) {
  Ref<EventReward> item = CreateRewardItem(tier, isLootItem ? LootItemRes : RewardItemRes);
  int coinsOrGems = tier.SC + tier.HC;
  // A tier without coins, gems or a chest counts as a card and shows CardAmount. A tier with only
  // a chest gets the count 0.
  bool isCard = coinsOrGems < 1 && tier.ChestId.empty();
  item->SetCount(isCard ? tier.CardAmount : std::max(coinsOrGems, 0));
  if (isLootItem && isCard) item->SetIconScale(EventReward::CardIconScale);
  return item->Get<DungeonReward>();
}

}  // namespace App::Ui
