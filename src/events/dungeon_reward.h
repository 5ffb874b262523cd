#pragma once

#include "rewards/event_reward.h"

namespace App::Ui {

// A treasure that one may find, in the row of all, or the one that was found.
class DungeonReward final : public EventReward {
public:
  Ref<Engine::Image> ImgInnerBg;
  Color ClaimedColor = {0.5f, 0.5f, 0.6f, 1};
  Ref<Engine::Object> SelectedFX, SelectedGlow;  // Around the one that was won, and behind those that may be.
  FIELDS_WITH_BASE(EventReward, ImgInnerBg, ClaimedColor, SelectedFX, SelectedGlow)

  void SetClaimed() override;
  void Reset() override;
  void ShowSelectedFX(bool state);
};

class DungeonRewardFactory final : public EventRewardFactory {
public:
  RequiredRef<Engine::Object> LootItemRes, RewardItemRes;  // Templates of a DungeonReward: in the row, and alone.
  FIELDS_WITH_BASE(EventRewardFactory, LootItemRes, RewardItemRes)

  Ref<DungeonReward> CreateLootReward(const Db::LiveOpsEventTier& tier, bool isLootItem);
};

}  // namespace App::Ui
