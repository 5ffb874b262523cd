/*
 * Remembers what the player had before a reward and which cards still count as new. The snapshot
 * lives in PersistentData and is taken out when read, while the ID lists are stored as JSON text
 * through DataSaver. No list is kept in memory here: each change loads the whole list, edits that
 * copy and writes it back.
 */
#include "ui_common/card_memory.h"

#include <algorithm>

#include "base/json.h"
#include "data/user.h"
#include "engine/system/settings.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/ui_manager.h"

namespace App::Ui::Data {

using Lib::Ui::UiManager;
namespace DataKey = KvUiConfig::DataKey;

static bool Contains(const std::vector<std::string>& ids, std::string_view id) {
  return std::ranges::find(ids, id) != ids.end();
}

void UserSnapshot::Save() { Game().PersistentData->PushData(DataKey::PlayerStatusData, CreateData()); }

UserStatusData UserSnapshot::CreateData() {
  const Usr::User& user = Player();
  UserStatusData status{.PlayerLevel = user.Profile.Level};
  for (const auto& [id, card] : user.Profile.Cards.OwnedCards) status.OwnedUnits.push_back(id);
  return status;
}

UserStatusData UserSnapshot::GetUserData() {
  // The pointer form of any_cast gives null instead of throwing if nothing usable was saved. The
  // current state then stands in, so a comparison with it finds no new cards.
  std::any savedData = Game().PersistentData->PopAny(DataKey::PlayerStatusData);
  const auto* savedStatus = std::any_cast<UserStatusData>(&savedData);
  return savedStatus ? *savedStatus : CreateData();
}

std::vector<std::string> NewUnitsHelper::Load(std::string_view key) {
  std::vector<std::string> ids;
  std::string text = Game().DataSaver->GetString(key);
  if (text.empty()) return ids;
  try {
    for (auto [index, id] : Json::Parse(text, key)) ids.push_back(id.Text());
  } catch (const JsonError&) {
    // Drops the IDs read before the error too, so callers never get half a list. The next Save
    // under this key replaces the corrupt text.
    return {};
  }
  return ids;
}

void NewUnitsHelper::Save(std::string_view key, const std::vector<std::string>& ids) {
  Json list = Json::List();
  for (const std::string& id : ids) list.Add(id);
  Game().DataSaver->Save(key, list.Write());
}

void NewUnitsHelper::AddNewUnits(const std::vector<std::string>& ids) {
  std::vector<std::string> newUnits = GetNewUnits();
  for (const std::string& id : ids) {
    // Checks the growing list, so repeats within `ids` are also added once: stored [a] plus [b, b,
    // a] gives [a, b].
    if (!Contains(newUnits, id)) newUnits.push_back(id);
  }
  Save(DataKey::NewUnits, newUnits);
}

void NewUnitsHelper::RemoveNewUnits(const std::vector<std::string>& ids) {
  std::vector<std::string> newUnits = GetNewUnits();
  std::erase_if(newUnits, [&](const std::string& id) { return Contains(ids, id); });
  Save(DataKey::NewUnits, newUnits);
}

void NewUnitsHelper::CheckForNewUnits(const std::vector<std::string>& receivedIds,
                                      const std::vector<std::string>& previouslyOwnedIds) {
  const Usr::Data::CardTeams& cards = Player().Profile.Cards;
  std::vector<std::string> newUnits;
  for (const std::string& id : receivedIds) {
    // `previouslyOwnedIds` has to date from before the reward, or the received cards would count
    // as already owned.
    if (!Contains(previouslyOwnedIds, id) && !cards.IsCardInParty(id, cards.CurrentTeam)) newUnits.push_back(id);
  }
  AddNewUnits(newUnits);
}

bool NewUnitsHelper::IsNewUnit(std::string_view id) { return Contains(GetNewUnits(), id); }
std::vector<std::string> NewUnitsHelper::GetNewUnits() { return Load(DataKey::NewUnits); }
std::vector<std::string> NewUnitsHelper::GetSeenHeroesDesc() { return Load(DataKey::SeenHeroDescription); }

}  // namespace App::Ui::Data
