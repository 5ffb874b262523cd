#include "map/region_introduction.h"

#include <algorithm>

#include "base/json.h"
#include "data/data.h"
#include "data/user.h"
#include "engine/system/settings.h"
#include "res/sound_manager.h"
#include "ui/game.h"
#include "ui_common/input_lock.h"

namespace App::Map::RegionIntroduction {

static constexpr auto Key = "RegionIntroduction";

// Returns the current league's introduced tiers in order of introduction, or an empty list if the saved data is
// invalid.
static std::vector<int> LoadIntroducedTiers() {
  std::vector<int> tiers;
  try {
    for (auto [name, tier] : Json::Parse(Game().DataSaver->GetString(Key), Key)) tiers.push_back(tier.Int());
  } catch (const JsonError&) {
    return {};
  }
  return tiers;
}

bool WasRegionIntroducted(const LeagueTierPair& region) {
  using enum Db::MissionTypes;
  auto missions =
      WorldMapUtils::GetMissionDefinitionFor(region.LeagueIndex, region.TierIndex, {MapCamp, MapMain, MapPvp});
  auto hasWon = [](const Db::Mission* mission) { return Player().IsMissionFinished(mission->Id); };
  if (std::ranges::any_of(missions, hasWon)) return true;
  // The list contains only tiers from the current league, because it is cleared when a league is finished.
  return std::ranges::count(LoadIntroducedTiers(), region.TierIndex) > 0;
}

void SaveRegionAsIntroduced(int tier) {
  std::vector<int> tiers = LoadIntroducedTiers();
  if (std::ranges::count(tiers, tier) > 0) return;
  tiers.push_back(tier);
  Json list = Json::List();
  for (int introducedTier : tiers) list.Add(introducedTier);
  Game().DataSaver->Save(Key, list.Write());
}

void ClearIntroductedRegions() {
  Game().DataSaver->DeleteKey(Key);
  Game().DataSaver->Flush();
}

Engine::Coroutine Play(Ref<MapRegionController> region, LeagueTierPair regionId, Ref<MapFinishButton> finishButton) {
  if (WasRegionIntroducted(regionId)) co_return;
  SaveRegionAsIntroduced(regionId.TierIndex);
  Ui::InputLock inputLock("PlayRegionIntroduction");
  std::vector<Ref<BaseMission>> pins = region->GetMissions();
  for (const Ref<BaseMission>& pin : pins) pin->Owner()->SetActive(false);
  finishButton->SetVisible(false);
  finishButton->Locked = true;  // Keeps the map from playing the lock animation in the meantime.
  co_await Engine::Seconds(1);

  constexpr int noteCount = 9;  // The pins play a rising scale of this many notes, no matter how many pins there are.
  for (size_t i = 0; i < pins.size(); i++) {
    if (!pins[i]) break;  // The region has been destroyed in the meantime.
    pins[i]->Owner()->SetActive(true);
    pins[i]->PopIn();
    int note = 1 + int(i) * noteCount / int(pins.size());
    Lib::Snd::SoundManager::Current()->PlayNote("PinPlop", note);
    co_await Engine::Seconds(0.1F);
  }

  // Only a league's last region keeps the portal. In the others, it appears briefly and jumps ahead to the next one.
  if (WorldMapUtils::IsLastTier(regionId.LeagueIndex, regionId.TierIndex)) co_await finishButton->PlayPopInAnimation();
  else co_await finishButton->PlayJumpOutAnimation();
  finishButton->Locked = false;
}

}  // namespace App::Map::RegionIntroduction
