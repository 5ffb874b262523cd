#include "tutorial/tutorial.h"

#include <algorithm>

#include "base/if_alive.h"
#include "data/user.h"
#include "engine/core/coroutine.h"
#include "engine/system/settings.h"
#include "net/account_actions.h"
#include "net/session.h"
#include "services/analytics_manager.h"
#include "services/services.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui_common/card_memory.h"

namespace App::Tut {

using Lib::Ui::Evt::Event, Lib::Ui::Evt::Types;

void Tutorial::Init(TutorialDef newDef) {
  def = std::move(newDef);
  Lib::DbDictionary<std::string, bool> unsavedStates;  // Lessons whose state the server hasn't stored yet.
  for (auto& [id, lesson] : def.Parts) {
    if (const bool* savedState = Player().Profile.Tutorial.Find(id)) {
      lesson->Finished = *savedState;
      continue;
    }
    bool isStoredOnDevice = context.DataSaver->HasKey(id);
    lesson->Finished = isStoredOnDevice ? context.DataSaver->GetInt(id) == 1 : IsAlreadyKnown(id);
    unsavedStates.Set(id, lesson->Finished);
  }
  if (unsavedStates.Size() > 0) context.Session->Actions.Accounts->UpdateTutorial(std::move(unsavedStates), {});
  activeLesson = nullptr;
  Event::Register<&Tutorial::OnUiEvent>(this);
  CheckUnitIntrodactions();
}

// Returns true if the player is too advanced to need the lesson.
bool Tutorial::IsAlreadyKnown(std::string_view id) const {
  static constexpr std::pair<std::string_view, const char*> requiredMissions[] = {
      {"FirstMission_V2", "l00_t00_tut1001"},
      {"TutOneMission", "l00_t00_tut1001"},
      {"ShopFreeItems", "l00_t00_tut1001"},
      {"ShopFreeChest", "l00_t00_tut1001"},
      {"LandingFirstMission", "l00_t00_tut1001"},
      {"Lightning", "l01_t01_pve01"},
      {"Swipe", "l01_t01_pve03"},
      {"Zoom", "l01_t01_pve03"},
      {"UpgradeUnit", "l01_t01_pve03"},
      {"ArenaUnlocked", "l01_t01_pvp07"},
      {"LandingArena", "l01_t01_pvp07"},
      {"ChangeUnit", "l01_t01_pvp07"},
      {"PvpMapIntroduction", "l01_t01_pvp05"},
      {"PortalIntroduction", "l01_t02_pvp10"},
      {"PlayerName", "l02_t01_pvp01"},
      {"ClanUnlocked", "l02_t01_pvp01"},
      {"NewQuests", "l01_t02_pvp01"},
      {"NewQuestsCompleted", "l01_t02_pvp01"},
  };
  const Usr::User& user = Player();
  constexpr int minPvpVictories = 5, minCardsToChange = 7;
  if (id == "Customisation") return user.Profile.Progress.PvpBattlesWon >= minPvpVictories;
  if (id == "ChangeUnit" && user.Profile.Cards.OwnedCards.Size() < minCardsToChange) return false;
  const auto* entry = std::ranges::find(requiredMissions, id, &std::pair<std::string_view, const char*>::first);
  return entry != std::end(requiredMissions) && user.IsMissionFinished(entry->second);
}

// Marks the three cards from the very first battle as already introduced.
void Tutorial::CheckUnitIntrodactions() {
  constexpr auto key = Ui::KvUiConfig::DataKey::UnitIntros;
  if (context.DataSaver->HasKey(key) || !Player().IsMissionFinished("l00_t00_tut1001")) return;
  Ui::Data::NewUnitsHelper::Save(key, {"Peasant1", "Grandpa1", "Zazari1"});
}

bool Tutorial::IsTutorialPartFinished(std::string_view id) const {
  const std::unique_ptr<Part>* lesson = def.Parts.Find(id);
  return !lesson || (*lesson)->Finished;
}

bool Tutorial::IsLessonPending(std::string_view id) const {
  const std::unique_ptr<Part>* lesson = def.Parts.Find(id);
  return lesson && !(*lesson)->Finished && (*lesson)->ConditionsFulfilled();
}

bool Tutorial::TutorialFinished() const {
  return std::ranges::all_of(def.Parts,
                             [](const auto& entry) { return entry.second->Finished || !entry.second->IsEnabled(); });
}

void Tutorial::StartFlow(FlowV3::Origin origin, std::function<void()> onFinish) {
  ResetCurrentStep();
  flow.StartFlow(origin, std::move(onFinish));
}

void Tutorial::OnUiEvent(const Event& event) {
  if (event.Type == Types::UnitLeveledUp) FinishTutorialPart("UpgradeUnit");
  if (event.Type == Types::SceneLoaded && event.Param == Ui::KvUiConfig::Scene::Map && CanStartNextTutMission()) {
    return StartFlow(FlowV3::Origin::Lobby, {});  // The map has no available mission yet, so start the next battle.
  }
  // The objects that the lesson highlighted are gone or no longer matter. Clean up now instead of at the end of the
  // lesson, because the server may take a while to confirm the victory.
  if (activeLesson && (event.Type == Types::SceneLoaded || event.Type == Types::BattleFinished))
    activeLesson->RunCleanups();
  Trigger trigger{std::string(NameOf(event.Type)), event.Param, event.Param2};
  if (activeLesson && activeLesson->ShouldReset(trigger)) ResetCurrentStep();
  if (!TutorialFinished()) OnTriggerFired(trigger);
}

const std::vector<std::string>* Tutorial::FindGroupWith(std::string_view id) const {
  auto lessonGroup =
      std::ranges::find_if(def.JoinedParts, [&](const auto& group) { return std::ranges::count(group, id) > 0; });
  return lessonGroup == def.JoinedParts.end() ? nullptr : &*lessonGroup;
}

// Ends the running lesson if it was waiting for this event. If no lesson is running, starts one that is triggered by
// the event.
void Tutorial::OnTriggerFired(const Trigger& trigger) {
  if (isStarting) return;  // The event was sent by the lesson that is starting.
  if (activeLesson && activeLesson->Started) {
    if (!activeLesson->CanEnd(trigger)) return;
    Part* endedLesson = activeLesson;
    endedLesson->End();
    // The lesson's end actions can interrupt it, or send events that call this function again before the lesson has
    // finished.
    if (activeLesson != endedLesson || !endedLesson->Finished) return;
    SaveTutorialProgress();
    OnTriggerFired(trigger);  // The same event can start the next lesson.
  } else if (activeLesson) {  // This lesson is the next in its group, or delayed. It has to start before any other.
    if (activeLesson->CanStart(trigger) && activeLesson->ConditionsFulfilled()) Start(*activeLesson);
  } else {
    for (auto& [id, lesson] : def.Parts) {
      if (lesson->Finished || lesson->Started || !lesson->CanStart(trigger) || !lesson->ConditionsFulfilled()) continue;
      activeLesson = lesson.get();
      isStarting = true;
      Start(*lesson);
      isStarting = false;
      return;
    }
  }
}

void Tutorial::Start(Part& lesson) {
  // A lesson that fails must not block the player.
  auto start = [this, &lesson] {
    if (!Engine::RunGuarded("the lesson " + lesson.Id, [&] { lesson.Start(); })) ResetStep(lesson);
  };
  float delay = lesson.StartTriggers[0].Delay;  // Applies to all triggers of the lesson.
  if (delay == 0) return start();
  Engine::CallLater(context.UiManager, delay, IfAlive(this, [this, &lesson, start] {
                      if (activeLesson == &lesson && !lesson.Started) start();
                    }));
}

void Tutorial::SaveTutorialProgress() {
  std::vector<std::string> finishedIds = {activeLesson->Id};
  activeLesson = nullptr;
  if (const std::vector<std::string>* group = FindGroupWith(finishedIds[0])) {
    auto currentId = std::ranges::find(*group, finishedIds[0]);
    auto nextId = std::find_if(currentId + 1, group->end(), [&](const auto& id) { return def.Parts.Contains(id); });
    if (nextId == group->end()) {
      finishedIds = *group;
    } else {
      finishedIds.clear();  // Save nothing yet: the lessons of a group are saved together, after the last one.
      activeLesson = def.Parts[*nextId].get();
    }
  }
  SaveStates(finishedIds);
  bool isLast = TutorialFinished();
  for (const std::string& id : finishedIds) AnalyticsManager::Instance().TrackTutorialPartFinished(id, isLast);
  if (isLast) AnalyticsManager::Instance().TrackTutorialCompletion();
}

void Tutorial::SaveStates(const std::vector<std::string>& ids, bool areFinished) {
  if (ids.empty()) return;
  Lib::DbDictionary<std::string, bool> states;
  for (const std::string& id : ids) states.Set(id, areFinished);
  context.Session->Actions.Accounts->UpdateTutorial(std::move(states), {});
}

void Tutorial::FinishTutorial() {
  ResetCurrentStep();
  std::vector<std::string> ids;
  for (auto& [id, lesson] : def.Parts) {
    lesson->Finished = true;
    ids.push_back(id);
  }
  SaveStates(ids);
}

void Tutorial::FinishTutorialPart(std::string_view id) {
  std::unique_ptr<Part>* lesson = def.Parts.Find(id);
  if (!lesson || (*lesson)->Finished) return;
  (*lesson)->Finished = true;
  SaveStates({std::string(id)});
}

void Tutorial::ResetCurrentStep() {
  Part* currentLesson = std::exchange(activeLesson, nullptr);
  if (!currentLesson) return;
  currentLesson->Reset();
  // The lessons in a group only count as finished together, so the earlier ones have to be repeated.
  const std::vector<std::string>* group = FindGroupWith(currentLesson->Id);
  if (!group) return;
  for (const std::string& id : *group) {
    if (id == currentLesson->Id) break;
    const std::unique_ptr<Part>* earlierLesson = def.Parts.Find(id);
    const bool* savedState = Player().Profile.Tutorial.Find(id);
    bool isSaved = savedState && *savedState;
    if (earlierLesson && !isSaved) (*earlierLesson)->Finished = (*earlierLesson)->Started = false;
  }
}

void Tutorial::ResetStep(Part& lesson) {
  if (activeLesson == &lesson) ResetCurrentStep();
}

void Tutorial::Reset() {
  for (auto& [id, lesson] : def.Parts) lesson->Finished = false;
  DeleteSavedTutorial();
}

void Tutorial::DeleteSavedTutorial() {
  for (const auto& [id, lesson] : def.Parts) context.DataSaver->DeleteKey(id);
  ResetCurrentStep();
}

}  // namespace App::Tut
