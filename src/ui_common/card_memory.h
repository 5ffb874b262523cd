#pragma once

#include <string>
#include <string_view>
#include <vector>

// What the player had before, so that screens can tell what is new.
namespace App::Ui::Data {

struct UserStatusData {
  std::vector<std::string> OwnedUnits;
  int PlayerLevel = 0;
};

// The player as they were before a reward: saved when it is asked for, taken by the screen that shows it.
namespace UserSnapshot {
void Save();
UserStatusData CreateData();   // As they are now.
UserStatusData GetUserData();  // The saved one, once; else as they are now.
}  // namespace UserSnapshot

// Ids that this device remembers in a list: cards that are still marked as new, heroes that have told their story.
namespace NewUnitsHelper {
std::vector<std::string> Load(std::string_view key);  // A damaged list is an empty one.
void Save(std::string_view key, const std::vector<std::string>& ids);

void AddNewUnits(const std::vector<std::string>& ids);
void RemoveNewUnits(const std::vector<std::string>& ids);
void CheckForNewUnits(const std::vector<std::string>& received, const std::vector<std::string>& ownedBefore);
bool IsNewUnit(std::string_view id);
std::vector<std::string> GetNewUnits();
std::vector<std::string> GetSeenHeroesDesc();
}  // namespace NewUnitsHelper

}  // namespace App::Ui::Data
