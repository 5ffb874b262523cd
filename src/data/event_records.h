#pragma once

#include <string>
#include <vector>

#include "base/fields.h"
#include "base/text.h"
#include "data/reward.h"

namespace App::Db {

struct QuestDefinition {
  struct ConditionDefinition {
    std::string Type;
    std::string Op;
    std::string Value;
    FIELDS(Type, Op, Value)
  };
  struct TaskDefinition {
    std::string Type;  // The name of a TaskType (data/quest_tasks.h).
    std::string Param;
    int Count = 0;
    int SkipPrice = 0;  // In gems.
    FIELDS(Type, Param, Count, SkipPrice)
  };

  std::string Id;
  std::string QuestNameID;
  std::string QuestDescID;
  std::string QuestIcon;
  std::string QuestType;  // For example "Static" or "Daily".
  std::string Category;   // "Easy", "Normal" or "Hard".
  std::vector<ConditionDefinition> Unlock;
  std::vector<ConditionDefinition> Lock;
  std::vector<TaskDefinition> Tasks;
  std::string RewardChest;
  std::string RewardCard;
  int RewardAmount = 0;  // The number of copies of RewardCard.
  int RewardSC = 0;
  int RewardHC = 0;
  FIELDS(Id, QuestNameID, QuestDescID, QuestIcon, QuestType, Category, Unlock, Lock, Tasks, RewardChest, RewardCard,
         RewardAmount, RewardSC, RewardHC)
};

struct InviteTaskDefinition {
  std::string id;
  std::string description;
  std::string taskType;
  std::string taskParam;
  std::string RewardChest;
  std::string RewardCard;
  int RewardAmount = 0;
  int RewardSC = 0;
  int RewardHC = 0;
  FIELDS(id, description, taskType, taskParam, RewardChest, RewardCard, RewardAmount, RewardSC, RewardHC)
};

struct EventPrize {
  int SC = 0;
  int HC = 0;
  std::string ChestId;
  std::string CardId;
  int CardAmount = 0;
  std::string GearId;
  FIELDS(SC, HC, ChestId, CardId, CardAmount, GearId)
};

struct LiveOpsEventTier : EventPrize {
  int Points = 0;  // The number of points that a player needs for this tier.
  float DropChance = 0;
  int PriceHC = 0;
  int PriceSC = 0;
  // The comma-separated ids of the cards whose kills earn points while this is the next unclaimed tier.
  std::string HunterId;
  FIELDS_WITH_BASE(EventPrize, Points, DropChance, PriceHC, PriceSC, HunterId)

  std::vector<std::string> GetHunterIds() const;
};

// The prize for players ranked From to Top.
struct LadderRewards : EventPrize {
  int Top = 0;
  int From = 0;
  FIELDS_WITH_BASE(EventPrize, Top, From)
};

struct LiveOpsEvent {
  std::string EventId;
  std::string EventType;  // "Hunter", "BeatThemUp", "SoloGrind" or "DungeonLoot".
  std::string EventSkin;
  std::string Icon;
  std::string Name;
  std::string Description;
  std::string WaitingDescription;
  std::string RestrictionMode;  // "Tickets" (case-insensitive) if each attempt costs a ticket.
  int HourPeriod = 0;
  int HourLimit = 0;
  int MaxStamina = 0;
  // How long it takes to regain one point of stamina, in milliseconds. The world document gives it in seconds.
  int StaminaReplenish = 0;
  int StaminaCost = 0;
  int RefreshCostHc = 0;
  int RefreshCostSc = 0;
  int EntryFeeSc = 0;
  int EntryFeeHc = 0;
  std::vector<LiveOpsEventTier> RewardTiers;  // Sorted by points.
  std::vector<std::string> MissionIds;
  std::vector<Cost> SkippingCosts;  // The price of skipping each mission, in the order of MissionIds.
  std::vector<Db::LadderRewards> LadderRewards;
  FIELDS(EventId, EventType, EventSkin, Icon, Name, Description, WaitingDescription, RestrictionMode, HourPeriod,
         HourLimit, MaxStamina, StaminaReplenish, StaminaCost, RefreshCostHc, RefreshCostSc, EntryFeeSc, EntryFeeHc,
         RewardTiers, MissionIds, SkippingCosts, LadderRewards)

  // True if players repeat the same mission to score points.
  bool IsScored() const { return EventType == "BeatThemUp" || EventType == "Hunter"; }
  bool TakesTickets() const { return Extensions::ToLower(RestrictionMode) == "tickets"; }
  int MaxPoints() const { return RewardTiers.empty() ? 0 : RewardTiers.back().Points; }
};

}  // namespace App::Db
