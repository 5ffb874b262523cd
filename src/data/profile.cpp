#include "data/profile.h"

#include <algorithm>
#include <cmath>

#include "data/chest_records.h"
#include "data/data.h"
#include "data/event_records.h"
#include "data/globals.h"
#include "data/player_text.h"

namespace App::Usr::Data {

bool MissionSet::Add(Item mission) {
  insert(std::move(mission.MissionId));  // The server may list a mission several times, once for each victory.
  return true;
}

std::vector<MissionSet::Item> MissionSet::Items() const {
  std::vector<Item> missions;
  for (const std::string& id : *this) missions.push_back({id});
  return missions;
}

// Marks all missions of earlier leagues as completed, even if the server hasn't listed them. Camps are excluded,
// because they can be won repeatedly.
void Progress::UpdateMapProgress(const Db::Data& data) {
  for (const auto& [id, mission] : data.Missions) {
    if (mission.MissionType != Db::MissionTypes::MapCamp && mission.League >= 1 && mission.League < MapLeague)
      CompletedMissions.insert(id);
  }
}

int Offers::GetPrice(int baseCost, int alreadyBought, int count, int baseDiscount) {
  // The sum of all integers from alreadyBought + 1 to alreadyBought + count.
  auto basePrices = int64_t(count) * (int64_t(count) + 2 * int64_t(alreadyBought) + 1) / 2;
  return int((uint64_t(baseCost) - uint64_t(baseDiscount)) * uint64_t(basePrices));
}

void QuestProgress::RemoveUnknown(const Db::Data& data) {
  std::erase_if(Progress, [&](const ProgressData& quest) { return !data.Quests.Contains(quest.Id); });
  std::erase_if(Claimed, [&](const std::string& id) { return !data.Quests.Contains(id); });
}

int64_t AnalyticsData::TimeInGame(int64_t now) const {
  return TotalTimeInGameInPreviousSessions - LastSessionStartTimestamp + now * 1000;  // `now` is in seconds.
}

int ChestSlot::PriceToOpenNow(const Db::SlotChestDefinition& chest, int64_t now) const {
  if (ChestStatus != Status::Unlocking || AvailableFrom <= UnlockingFrom) return chest.SpeedUpCostHC;
  auto elapsedShare = float(now - UnlockingFrom) / float(AvailableFrom - UnlockingFrom);
  float remainingShare = std::clamp(1 - elapsedShare, 0.0f, 1.0f);
  return std::max(1, int(std::ceil(remainingShare * float(chest.SpeedUpCostHC))));
}

int ActiveLiveOpsEvent::StaminaAt(int64_t now, const Db::LiveOpsEvent& event) const {
  int64_t regainedStamina = (now - LastStaminaTick) / std::max(event.StaminaReplenish, 1);
  return int(std::min<int64_t>(event.MaxStamina, Stamina + regainedStamina));
}

int ActiveLiveOpsEvent::TierToClaim(const Db::LiveOpsEvent& event) const {
  if (event.EventType == "DungeonLoot") return -1;  // Nothing to claim: players get treasures as soon as they pay.
  for (int tier = RewardTierClaimed + 1; tier >= 0 && size_t(tier) < event.RewardTiers.size(); tier++) {
    if (Progress >= event.RewardTiers[size_t(tier)].Points) return tier;
  }
  return -1;
}

bool ActiveLiveOpsEvent::IsTierClaimed(int tier) const {
  // Only used for events whose tiers can be claimed in any order. For these events, RewardTierClaimed is a bit mask.
  return RewardTierClaimed >= 0 && (RewardTierClaimed >> (tier % 32)) & 1;
}

size_t ActiveLiveOpsEvent::NextMission(const Db::LiveOpsEvent& event) const {
  return event.IsScored() ? 0 : size_t(std::max(Progress, 0));
}

void ActiveLiveOpsEvent::AfterRead(JsonView) { std::ranges::stable_sort(Phases, {}, &Phase::PointLimit); }

void PlayerEvents::AfterRead(JsonView) {
  std::erase_if(LiveOpsEvents, [](const ActiveLiveOpsEvent& event) {
    return event.Status == ActiveLiveOpsEvent::Statuses::UNSUPPORTED;
  });
  std::vector<LiveOpsBooster> uniqueBoosters;  // At most one booster of each type: the one that ends first.
  for (const LiveOpsBooster& booster : LiveOpsBoosters) {
    auto sameType = std::ranges::find(uniqueBoosters, booster.BoosterType, &LiveOpsBooster::BoosterType);
    if (sameType == uniqueBoosters.end()) uniqueBoosters.push_back(booster);
    else if (booster.EndTime < sameType->EndTime) *sameType = booster;
  }
  LiveOpsBoosters = std::move(uniqueBoosters);
}

std::string CustomizationConfig::GetCustomSpriteId(std::string_view category) const {
  const std::string* sprite = SpriteOptions.Find(category);
  return sprite ? *sprite : "";
}

void CustomizationConfig::AfterRead(JsonView) {
  if (BodyId.empty()) BodyId = Db::Globals::SummonerMale;
}

void UserInfo::AfterRead(JsonView) { Name = PlayerText::EscapeTags(Name.empty() ? Id : Name); }

}  // namespace App::Usr::Data

namespace {

// An enum that is always serialised by name, even where other enums are serialised as numbers. Unknown names are read
// as the first value.
template <class Enum, bool IgnoresCase>
class NamedEnum : public ValueTypeBase<Enum> {
  void Read(void* value, JsonView json, const ReadOptions&) const override {
    std::string name = json.IsNull() ? "" : json.Text();
    if (IgnoresCase)
      std::ranges::transform(name, name.begin(), [](char c) { return c >= 'a' && c <= 'z' ? char(c - 32) : c; });
    this->As(value) = ParseEnum(name, Enum());
  }
  Json Write(const void* value, const WriteOptions&) const override { return NameOf(this->As(value)); }
};

}  // namespace

template <>
const ValueType& TypeOf<App::Usr::Data::MissionSet>() {
  static const SerializedAsList<App::Usr::Data::MissionSet> type;
  return type;
}
template <>
const ValueType& TypeOf<App::Usr::Data::ActiveLiveOpsEvent::Statuses>() {
  static const NamedEnum<App::Usr::Data::ActiveLiveOpsEvent::Statuses, false> type;
  return type;
}
template <>
const ValueType& TypeOf<App::Usr::Data::LiveOpsBooster::BoosterTypes>() {
  static const NamedEnum<App::Usr::Data::LiveOpsBooster::BoosterTypes, true> type;
  return type;
}
