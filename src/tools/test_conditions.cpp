// Conditions for test scenarios. They check the screen and the player's progress.
#include <fmt/format.h>

#include <algorithm>

#include "cards/card_info_utils.h"
#include "engine/canvas/button.h"
#include "engine/core/random.h"
#include "engine/core/world.h"
#include "tools/test_queries.h"
#include "tools/test_state.h"
#include "tools/test_steps.h"
#include "ui/game.h"
#include "ui/main_frame.h"
#include "ui/ui_manager.h"

namespace App::Ts {
namespace {

// Looks only at the progress data, so unlike FindUnlockedMission() it works without any pins in
// the world. It is false if there are no missions at all.
bool HasUnlockedMission(const Usr::MapProgress& progress) {
  return std::ranges::any_of(progress.Missions,
                             [](const auto& mission) { return mission.second.State == Map::MissionState::Unlocked; });
}

struct ExistsCardForLevelUp final : Condition {
  std::string Name() const override { return "ExistsCardForLevelUp"; }
  bool CustomOnTrue() override { return bool(FindCardForLevelUp()); }
};

struct ExistsUnlockedMission final : Condition {
  std::string Name() const override { return "ExistsUnlockedMission"; }
  // Needs a pin for the mission in the current world, so it can be false although the progress
  // contains an unlocked mission.
  bool CustomOnTrue() override { return bool(FindUnlockedMission()); }
};

struct ExistsWindow final : Condition {
  std::string WindowName;
  bool Contains = false;
  FIELDS_WITH_BASE(Condition, WindowName, Contains)
  std::string Name() const override { return "ExistsWindow: " + WindowName; }
  bool CustomOnTrue() override {
    const Lib::Ui::WindowManager& windows = Lib::Ui::UiManager::Current()->WindowManager;
    return Contains ? windows.IsOpenContains(WindowName) : windows.IsOpen(WindowName);
  }
};

struct IsButtonActive final : Condition {
  std::string ButtonName;
  bool Contains = false;
  bool AllMustBeActive = false;
  FIELDS_WITH_BASE(Condition, ButtonName, Contains, AllMustBeActive)
  std::string Name() const override { return "IsButtonActive:" + ButtonName; }
  // Inactive buttons are included in the search, so a hidden button counts as found but not
  // active. If two of three matching buttons are active, the result is true by default but false
  // with AllMustBeActive.
  bool CustomOnTrue() override {
    int matchCount = 0, activeCount = 0;
    for (const Ref<Engine::Button>& button :
         Engine::World::Current().GetAll<Engine::Button>(Engine::Include::Inactive)) {
      const std::string& name = button->Owner()->Name;
      bool isMatch = Contains ? name.find(ButtonName) != name.npos : name == ButtonName;
      if (!isMatch) continue;
      matchCount++;
      if (button->IsInteractable() && button->IsEnabledInScene()) activeCount++;
    }
    if (matchCount == 0) Fail("No Button name " + ButtonName + " found ");
    // The test for matchCount > 0 is needed because 0 == 0 would otherwise make the condition true
    // without any button.
    return AllMustBeActive ? matchCount > 0 && activeCount == matchCount : activeCount > 0;
  }
};

struct IsEndOfLeague final : Condition {
  bool CustomOnTrue() override { return !HasUnlockedMission(Player().GetMapProgress()); }
};

struct IsEndOfMap final : Condition {
  std::string LastMissionId;
  FIELDS_WITH_BASE(Condition, LastMissionId)
  bool CustomOnTrue() override {
    Usr::MapProgress progress = Player().GetMapProgress();
    std::string lastId;
    // Keeps the ID that comes last in the container's own order.
    for (const auto& [id, mission] : progress.Missions) lastId = id;
    // Both parts are needed: the league must have no unlocked mission left, and it must be the one
    // that ends with LastMissionId.
    return !HasUnlockedMission(progress) && lastId == LastMissionId;
  }
};

struct IsArenaUnlocked final : Condition {
  std::string Name() const override { return "IsArenaUnlocked"; }
  bool CustomOnTrue() override {
    for (const Ref<Lib::Ui::MainFrameButton>& button : Engine::World::Current().GetAll<Lib::Ui::MainFrameButton>()) {
      if (button->Id() == "QxArena") return button->Interactable;
    }
    // A missing button is reported as a failure, to tell it apart from a locked arena.
    Fail("No button for the arena found");
    return false;
  }
};

struct RandomCondition final : Condition {
  float TrueProbability = 0.5f;
  FIELDS_WITH_BASE(Condition, TrueProbability)
  std::string Name() const override { return fmt::format("RandomCondition: {}", TrueProbability); }
  // Draws a new number at each check, so repeated checks can differ. With 0.25, about one in four
  // is true.
  bool CustomOnTrue() override { return Engine::Random.Float(0, 1) < TrueProbability; }
};

}  // namespace

// Returns the first suitable card, not the cheapest. Both the condition and the command call this,
// so they apply the same rules.
Ref<Ui::CardController> FindCardForLevelUp() {
  for (const Ref<Ui::CardController>& card : Engine::World::Current().GetAll<Ui::CardController>()) {
    // The definition and the info are dereferenced below, and OpenCardDetailForLeveledUpUnit calls
    // SelectAction, so all of them must be present.
    if (!card->Owned() || !card->SelectAction || !card->Definition() || !card->Info()) continue;
    auto [ownedCopies, requiredCopies] = Ui::CardInfoUtils::GetCopiesCount(*card->Definition(), card->Info());
    // With 7 of 10 required copies the card is skipped; with 10 it qualifies unless it has reached
    // its maximum.
    if (ownedCopies < requiredCopies || Ui::CardInfoUtils::IsMaxed(*card->Info())) continue;
    int price = Player().Data.Utils.GetLevelUpPrice(card->Info()->Level, card->Definition()->Rarity);
    if (Player().CanPay({.Soft = price})) return card;
  }
  return nullptr;
}

// The state comes from the player's progress and the pin only supplies the ID. A pin without an
// entry there is skipped.
Ref<Map::BaseMission> FindUnlockedMission() {
  Usr::MapProgress progress = Player().GetMapProgress();
  for (const Ref<Map::BaseMission>& pin : Engine::World::Current().GetAll<Map::BaseMission>()) {
    const Map::MissionParam* mission = progress.Missions.Find(pin->Id());
    if (mission && mission->State == Map::MissionState::Unlocked) return pin;
  }
  return nullptr;
}

// The names are written out here, so a renamed class keeps its registered name unless the string
// is changed too.
void RegisterConditions(Engine::ComponentRegistry& classes) {
  classes.Add<ExistsCardForLevelUp>("Ts.ExistsCardForLevelUp");
  classes.Add<ExistsUnlockedMission>("Ts.ExistsUnlockedMission");
  classes.Add<ExistsWindow>("Ts.ExistsWindow");
  classes.Add<IsButtonActive>("Ts.IsButtonActive");
  classes.Add<IsEndOfLeague>("Ts.IsEndOfLeague");
  classes.Add<IsEndOfMap>("Ts.IsEndOfMap");
  classes.Add<IsArenaUnlocked>("Ts.IsArenaUnlocked");
  classes.Add<RandomCondition>("Ts.RandomCondition");
}

}  // namespace App::Ts
