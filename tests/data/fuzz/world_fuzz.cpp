// Feeds the readers of the world document and of the player's profile with broken and hostile texts. Whatever comes,
// there is a database that answers, or one Error. tools/fuzz runs it.

#include <fmt/core.h>

#include <random>

#include "data/user.h"
#include "data/world_check.h"

using namespace App;

extern "C" size_t LLVMFuzzerMutate(uint8_t* data, size_t size, size_t maxSize);

namespace {

void Ask(auto question) {
  try {
    question();
  } catch (const Error&) {
  }
}

void AskAll(const Db::Data& data, const Usr::User& user) {
  const Db::DBUtils& utils = data.Utils;
  for (const auto& unit : data.Units) {
    for (int level : {-1, 0, 1, 2, 40}) {
      Ask([&] { utils.CalculateUnitPower(unit.first, level); });
      Ask([&] { utils.ScaleCost(unit.second, level); });
      Ask([&] { utils.ScaleSkillAttack(unit.second, level); });
    }
  }
  for (const auto& mission : data.Missions) {
    const std::string& id = mission.first;
    utils.GetMissionNumber(id);
    Ask([&] { utils.SelectBattleSettings(id, "Map", "Pve", id, &user); });
    if (mission.second.EnemyTeam) Ask([&] { utils.CalculateTeamPower(mission.second.EnemyTeam->Units); });
    user.GetMapProgress(mission.second.League, mission.second.Tier);
  }
  for (const auto& chest : data.ChestContent) Ask([&] { utils.GetChestHints(chest.first); });
  for (const auto& type : data.SlotChestProgression) Ask([&] { utils.GetScaledChestId(type.first, user); });
  for (const auto& type : data.CumulativeCosts) Ask([&] { utils.GetLinearCumulativeCost(user, type.first, 1000); });
  Ask([&] { user.TeamPower(); });
  Ask([&] { user.HasHeroReadyToLevelUp(false); });
  user.GetHighestMissionReached();
}

// One random value of the tree becomes something else.
Json Changed(JsonView from, std::mt19937& random, size_t depth = 0) {
  static const char* const odd[] = {"null", "true", "-1", "0", "1", "2147483648", "1e300", "-1e-300", "0.5", "9223372036854775807",
                                    "\"\"", "\"u1\"", "\"7\"", "\"Spell\"", "[]", "{}", "[null]", "{\"u1\":null}", "[[]]"};
  if (from.Size() == 0 || (depth > 0 && random() % 4 == 0)) return Json::Parse(odd[random() % std::size(odd)]);
  size_t target = random() % from.Size();
  Json changed = from.IsList() ? Json::List() : Json::Object();
  size_t place = 0;
  for (auto [name, value] : from) {
    bool isTarget = place++ == target;
    if (isTarget && random() % 8 == 0) continue;
    Json item = isTarget ? Changed(value, random, depth + 1) : Json(value);
    if (from.IsList()) changed.Add(item);
    else changed.Set(name, item);
  }
  return changed;
}

}  // namespace

extern "C" size_t LLVMFuzzerCustomMutator(uint8_t* data, size_t size, size_t maxSize, unsigned seed) {
  std::mt19937 random(seed);
  if (random() % 8 == 0) return LLVMFuzzerMutate(data, size, maxSize);
  try {
    std::string text = Changed(Json::Parse({reinterpret_cast<char*>(data), size}), random).Write();
    if (text.size() > maxSize) return size;
    std::ranges::copy(text, data);
    return text.size();
  } catch (const Error&) {
    return LLVMFuzzerMutate(data, size, maxSize);
  }
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* bytes, size_t size) {
  std::string_view text(reinterpret_cast<const char*>(bytes), size);
  Usr::Data::UserProfile profile;
  Ask([&] {
    ReadRecord(profile, Json::Parse(text), {.ClockOffset = -5000});
    WriteRecord(profile).Write();
  });
  Db::CheckWorld(text);
  Ask([&] {
    auto data = Db::JSONDataFactory().Create(text);
    Ask([&] { profile.Cards.SetUnitDefinitions(*data); });
    profile.Progress.UpdateMapProgress(*data);
    AskAll(*data, Usr::User(profile, *data));
  });
  return 0;
}
