#pragma once

#include <string>
#include <vector>

#include "data/reward.h"
#include "net/battle_responses.h"

namespace App::Ui::Data {

// The contents of a chest or the reward for a battle, as passed to the window that shows them.
struct ChestData {
  Lib::DbDictionary<std::string, int> Drops;  // The number of copies of each card.
  std::vector<Db::Reward::Card> LeveledCards;
  std::vector<std::string> SummonerGear;
  std::string ChestVisual;  // The chest's type.
  int UserXp = 0;
  int SC = 0;  // Coins.
  int HC = 0;  // Gems.
  int Trophies = 0;
  int SlotId = 0;  // The slot of a chest won in the arena.
  int ChestStars = 0;

  ChestData() = default;
  ChestData(const Db::Reward& reward, std::string chestType)
      : Drops(reward.Units),
        SummonerGear(reward.SummonerGear),
        ChestVisual(std::move(chestType)),
        UserXp(reward.Experience),
        SC(reward.Soft),
        HC(reward.Hard) {}
  explicit ChestData(const Net::Api::MissionReward& response) : ChestData(response.Reward, response.ChestType) {}
  explicit ChestData(const Net::Api::FinishPvpMissionResponse& response)
      : ChestData(response.Reward, response.ChestType) {
    Trophies = response.Trophies;
    SlotId = response.slotId;
  }
};

}  // namespace App::Ui::Data
