#pragma once

#include "rewards/event_reward.h"

namespace App::Ui {

// A treasure, shown either in the row of all treasures, or on its own once the player has won it.
class DungeonReward final : public EventReward {
public:
  Ref<Engine::Image> ImgInnerBg;
  Color ClaimedColor = {0.5f, 0.5f, 0.6f, 1};
  // In the row, SelectedFX surrounds the treasure that was won, and SelectedGlow is behind those that can still be won.
  Ref<Engine::Object> SelectedFX, SelectedGlow;
  FIELDS_WITH_BASE(EventReward, ImgInnerBg, ClaimedColor, SelectedFX, SelectedGlow)

  void SetClaimed() override;
  void Reset() override;
  void ShowSelectedFX(bool isVisible);
};

class DungeonRewardFactory final : public EventRewardFactory {
public:
  // The JSON templates of a DungeonReward in the row, and of one shown on its own.
  RequiredRef<Engine::Object> LootItemRes, RewardItemRes;
  FIELDS_WITH_BASE(EventRewardFactory, LootItemRes, RewardItemRes)

  Ref<DungeonReward> CreateLootReward(const Db::LiveOpsEventTier& tier, bool isLootItem);
};

}  // namespace App::Ui
