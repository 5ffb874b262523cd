#pragma once

#include <string>
#include <string_view>
#include <vector>

// Remembers the player's previous cards and level, so that screens can show what is new.
namespace App::Ui::Data {

struct UserStatusData {
  std::vector<std::string> OwnedUnits;
  int PlayerLevel = 0;
};

// The player's cards and level before a reward: saved when the reward is requested, and read by the screen that shows
// it.
namespace UserSnapshot {
void Save();
UserStatusData CreateData();   // Returns the current state.
UserStatusData GetUserData();  // Returns the saved state and deletes it. If there is none, returns the current state.
}  // namespace UserSnapshot

// Lists of IDs that are stored on this device, such as the cards that are still marked as new, or the heroes whose
// description the player has seen.
namespace NewUnitsHelper {
std::vector<std::string> Load(std::string_view key);  // Returns an empty list if the stored one is missing or corrupt.
void Save(std::string_view key, const std::vector<std::string>& ids);

void AddNewUnits(const std::vector<std::string>& ids);
void RemoveNewUnits(const std::vector<std::string>& ids);
// Marks the received cards as new, except those that the player already had or has put into the current team.
void CheckForNewUnits(const std::vector<std::string>& receivedIds, const std::vector<std::string>& previouslyOwnedIds);
bool IsNewUnit(std::string_view id);
std::vector<std::string> GetNewUnits();
std::vector<std::string> GetSeenHeroesDesc();
}  // namespace NewUnitsHelper

}  // namespace App::Ui::Data
