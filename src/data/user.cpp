/*
 * Answers questions about the player by combining the profile with the game database, and makes a
 * few changes to the profile itself. It holds both by reference and caches nothing, so answers
 * follow the profile as it changes, and both must outlive the User. Functions that change the
 * profile raise the matching event afterwards, so that handlers see the new values. Questions
 * about the team use the current team, and the state of the map is derived from the set of
 * completed missions.
 */
#include "data/user.h"

#include <algorithm>
#include <tuple>

#include "data/globals.h"

namespace App::Usr {

User::User(Data::UserProfile& profile, const Db::Data& data) : Profile(profile), Data(data) {}

void User::OnTeamUpdate() {
  IsWaitingForTeamUpdate = false;
  Events.OnTeamUpdated();
}

int User::XpToNextLevel() const {
  // Levels start at 1 and the table at index 0, so level 1 reads entry 0, and the highest valid
  // level equals the size of the table.
  if (Profile.Level >= 1 && size_t(Profile.Level) <= Data.UserLevels.size()) {
    return Data.UserLevels[size_t(Profile.Level) - 1].XPNeeded;
  }
  throw Error("the game database has no player level " + std::to_string(Profile.Level));
}

bool User::CanPay(const Db::Cost& cost) const {
  bool hasCoins = cost.Soft <= 0 || Profile.SoftCurrency >= cost.Soft;
  bool hasGems = cost.Hard <= 0 || Profile.HardCurrency >= cost.Hard;
  return hasCoins && hasGems;
}

void User::Pay(const Db::Cost& cost) {
  Profile.SoftCurrency = std::max(0, Profile.SoftCurrency - cost.Soft);
  Profile.HardCurrency = std::max(0, Profile.HardCurrency - cost.Hard);
  Events.OnCurrencyChanged();
}

void User::AddXp(int amount) {
  Profile.CurrentXp += amount;
  // The smaller limit keeps XpToNextLevel from throwing if the table is shorter than the level
  // limit allows. At the highest level, experience keeps adding up without effect.
  int maxLevel = std::min(Data.Globals.MaxSummonerLevel(), int(Data.UserLevels.size()));
  while (Profile.Level < maxLevel && Profile.CurrentXp >= XpToNextLevel()) {
    // Subtract before raising the level, because XpToNextLevel depends on it. With 250 experience
    // at level 1, and entries of 100 and 120, the player gains two levels and keeps 30.
    Profile.CurrentXp -= XpToNextLevel();
    Profile.Level++;
    Events.OnLeveledUp(Profile.Level);
  }
}

void User::AddCountToUnit(Data::CardInfo& unit, int count) {
  unit.Count += count;
  Events.OnUnitUpdated(unit.Id);
}

// The distribution includes both bounds, hence the - 1. A range of 0 or less gives 0.
int User::RandomInt(int range) { return std::uniform_int_distribution(0, std::max(range, 1) - 1)(random); }
// Uses 24 random bits, which is the precision of a float. With more bits, the result could be rounded up to 1.
float User::RandomFloat() { return float(random() >> 8) / 0x1p24f; }

const Data::CardInfo* User::FindCard(std::string_view id) const { return Profile.Cards.OwnedCards.Find(id); }

int User::TeamPower() const { return Data.Utils.CalculateTeamPower(CurrentTeam()); }

bool User::HasHeroReadyToLevelUp(bool inTeam) const {
  auto isReady = [](const Data::CardInfo* card) {
    return card && card->Level < card->MaxLevel() && card->Count >= card->CopiesRequired();
  };
  if (inTeam) return std::ranges::any_of(CurrentTeam(), isReady);
  return std::ranges::any_of(Profile.Cards.OwnedCards, [&](const auto& card) { return isReady(&card.second); });
}

bool User::IsMissionFinished(std::string_view missionId) const {
  return Profile.Progress.CompletedMissions.contains(missionId);
}

std::string User::GetHighestMissionReached() const {
  const Db::Mission* highest = nullptr;
  // Compares by league first, then by tier, then by order. Completed missions that the database
  // doesn't contain are skipped.
  auto position = [](const Db::Mission& mission) { return std::tie(mission.League, mission.Tier, mission.Order); };
  for (const std::string& id : Profile.Progress.CompletedMissions) {
    const Db::Mission* mission = Data.Missions.Find(id);
    if (mission && (!highest || position(*mission) > position(*highest))) highest = mission;
  }
  return highest ? highest->Id : "";
}

MapProgress User::GetMapProgress() const {
  return GetMapProgress(Profile.Progress.MapLeague, Profile.Progress.MapRegion);
}

MapProgress User::GetMapProgress(int league, int region) const {
  MapProgress progress{league, region, {}};
  for (const auto& [id, mission] : Data.Missions) {
    if (mission.League != league || mission.Tier != region) continue;
    auto state = Map::MissionState::Locked;
    if (IsMissionFinished(id)) state = Map::MissionState::Finished;
    else if (mission.PreviousMissionId.empty() || IsMissionFinished(mission.PreviousMissionId))
      state = Map::MissionState::Unlocked;
    progress.Missions.Set(id, {id, state, mission.MissionType, Map::MissionPath::Special});  // Nothing reads the path.
  }
  return progress;
}

std::string_view User::MainArena() const {
  return HasFeature("trophy_arena") ? Db::Globals::TROPHY_ARENA : Db::Globals::FIRST_ARENA;
}

const Data::QuestProgress::ProgressData* User::GetQuestProgress(std::string_view questId) const {
  const auto& quests = Profile.QuestProgress.Progress;
  auto found = std::ranges::find(quests, questId, &Data::QuestProgress::ProgressData::Id);
  return found == quests.end() ? nullptr : &*found;
}

const Data::LiveOpsBooster* User::GetLiveOpsBooster(Data::LiveOpsBooster::BoosterTypes type) const {
  const auto& boosters = Profile.LiveOpsBoosters;
  auto found = std::ranges::find(boosters, type, &Data::LiveOpsBooster::BoosterType);
  return found == boosters.end() ? nullptr : &*found;
}

float User::Boost(Data::LiveOpsBooster::BoosterTypes type, int64_t now) const {
  const Data::LiveOpsBooster* booster = GetLiveOpsBooster(type);
  bool isActive = booster && booster->StartTime <= now && now < booster->EndTime;
  // A coefficient below 1 counts as 1, so a booster can't reduce anything: 1.5 stays 1.5, but 0.5
  // becomes 1.
  return isActive ? std::max(booster->BoosterCoef, 1.0f) : 1;
}

}  // namespace App::Usr
