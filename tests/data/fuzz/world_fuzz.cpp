// Feeds malformed and hostile input to the parsers of the world document and of the player's profile. Each input must
// result in a usable database or in an Error. Run by tools/fuzz.

#include "../../fuzz_json.h"
#include "data/chest_records.h"
#include "data/custom_settings.h"
#include "data/db_utils.h"
#include "data/user.h"
#include "data/world_check.h"

using namespace App;

namespace {

// Swallows an Error and lets other exceptions escape, so these still end the fuzz run as a
// failure. CallAll wraps calls one by one, as an Error from one of them must not skip the next.
void IgnoreErrors(auto action) {
  try {
    action();
  } catch (const Error&) {
  }
}

// Calls the calculations that a game would make on this database and user. GetMissionNumber,
// GetMapProgress and GetHighestMissionReached have no wrapper of their own, so an Error from them
// would end the whole round in the caller's wrapper.
void CallAll(const Db::Data& data, const Usr::User& user) {
  const Db::DBUtils& utils = data.Utils;
  for (const auto& unit : data.Units) {
    for (int level : {-1, 0, 1, 2, 40}) {
      IgnoreErrors([&] { utils.CalculateUnitPower(unit.first, level); });
      IgnoreErrors([&] { utils.ScaleCost(unit.second, level); });
      IgnoreErrors([&] { utils.ScaleSkillAttack(unit.second, level); });
    }
  }
  for (const auto& mission : data.Missions) {
    const std::string& id = mission.first;
    utils.GetMissionNumber(id);
    IgnoreErrors([&] { utils.SelectBattleSettings(id, "Map", "Pve", id, &user); });
    if (mission.second.EnemyTeam) IgnoreErrors([&] { utils.CalculateTeamPower(mission.second.EnemyTeam->Units); });
    user.GetMapProgress(mission.second.League, mission.second.Tier);
  }
  for (const auto& chest : data.ChestContent) IgnoreErrors([&] { utils.GetChestHints(chest.first); });
  for (const auto& type : data.SlotChestProgression) IgnoreErrors([&] { utils.GetScaledChestId(type.first, user); });
  for (const auto& type : data.CumulativeCosts)
    IgnoreErrors([&] { utils.GetLinearCumulativeCost(user, type.first, 1000); });
  IgnoreErrors([&] { user.TeamPower(); });
  IgnoreErrors([&] { user.HasHeroReadyToLevelUp(false); });
  user.GetHighestMissionReached();
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* bytes, size_t size) {
  std::string_view text(reinterpret_cast<const char*>(bytes), size);
  Usr::Data::UserProfile profile;
  IgnoreErrors([&] {
    // An Error halfway leaves the profile partly filled. It is still used below, together with the
    // world that is made from the same bytes.
    ReadRecord(profile, Json::Parse(text), {.ClockOffset = -5000});
    WriteRecord(profile).Write();
  });
  // Stands outside the wrappers, so it has to report broken text as a problem instead of throwing
  // an Error.
  Db::CheckWorld(text);
  IgnoreErrors([&] {
    auto data = Db::JSONDataFactory().Create(text);
    // Has its own wrapper, so that the calls below also run on cards whose definitions couldn't be
    // set.
    IgnoreErrors([&] { profile.Cards.SetUnitDefinitions(*data); });
    profile.Progress.UpdateMapProgress(*data);
    CallAll(*data, Usr::User(profile, *data));
  });
  return 0;
}
