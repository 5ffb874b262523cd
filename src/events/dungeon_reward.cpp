#include "events/dungeon_reward.h"

namespace App::Ui {

static void Show(const Ref<Engine::Object>& part, bool state) {
  if (part) part->SetActive(state);
}

void DungeonReward::Reset() {
  EventReward::Reset();
  Show(SelectedFX, false);
  Show(SelectedGlow, true);
}

void DungeonReward::SetClaimed() {
  EventReward::SetClaimed();
  Show(SelectedGlow, false);
  if (ImgInnerBg) ImgInnerBg->Color = ClaimedColor;
}

void DungeonReward::ShowSelectedFX(bool state) {
  Show(SelectedFX, state);
  if (state) Show(SelectedGlow, false);
}

Ref<DungeonReward> DungeonRewardFactory::CreateLootReward(const Db::LiveOpsEventTier& tier, bool isLootItem) {
  Ref<EventReward> item = CreateRewardItem(tier, isLootItem ? LootItemRes : RewardItemRes);
  int money = tier.SC + tier.HC;
  bool isCard = money < 1 && tier.ChestId.empty();
  item->SetCount(isCard ? tier.CardAmount : std::max(money, 0));
  if (isLootItem && isCard) item->SetIconScale(EventReward::CardIconScale);
  return item->Get<DungeonReward>();
}

}  // namespace App::Ui
