#include "battle/screens/versus_launcher.h"
#include "common/experimentation.h"
#include "data/globals.h"
#include "data/user.h"
#include "engine/core/world.h"
#include "engine/system/settings.h"
#include "map/map_finish_button.h"
#include "map/map_handler.h"
#include "map/region_swiper.h"
#include "tutorial/conditions.h"
#include "tutorial/lessons.h"
#include "tutorial/script.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/main_frame.h"
#include "ui/ui_manager.h"

// Tutorial lessons that guide the player through the lobby: to the first mission, to other players, to the arena and
// out of the first league.
namespace App::Tut::Lessons {

using Engine::World;
using Lib::Ui::UiManager;

namespace {

bool IsOnMap() {
  Ref<Lib::Ui::MainFrameController> frame = UiManager::Current()->GetController<Lib::Ui::MainFrameController>();
  return frame && frame->GetMiddleContent() && frame->GetMiddleContent()->Name().starts_with("PveContent");
}

bool IsFightButtonReady() {
  Ref<Engine::Object> button = UiManager::Current()->SceneCanvas->Owner()->Find("BattleButton");
  return button && button->IsActive() && button->Get<Lib::Ui::Comp::CButton>()->IsEnabled();
}

// Interrupts the lesson if the player opens one of these windows. The lesson can start again later.
void ResetOnOtherWindows(Part& lesson) {
  for (const char* window : {"ClanLockedWindow", "PlayerProfileWindow", "QuestsLandingWindow"})
    lesson.ResetTriggers.push_back({"WindowOpen", window});
}

// Invites the player to play the first mission, and highlights the button that starts the battle.
class FirstMissionLesson : public LessonScript {
public:
  using LessonScript::LessonScript;
  void Begin() { Invite({NaratorEmotion::HAPPY, "STR_TUT_MAP_FIRST_MISSION", NaratorType::DOWN_RIGHT}); }

protected:
  void Invite(const NarratorLine& line) {
    Narrate(line, [this] {
      if (IsFightButtonReady()) return HighlightFightButton();  // The player has already opened the mission.
      When({"WindowOpenFinished", "PrebattleAnimFinished"}, [this] {
        UnlockButtons();
        HighlightFightButton();
      });
      Ui::VersusWindowLauncher::LaunchForPveBattle(std::string(Db::Globals::FirstMissionId));
      LockButtons();
    });
  }

private:
  void HighlightFightButton() { Highlight({.Name = "BattleButton", .Glow = "TutorialVsButtonGlow"}); }
};

// Like FirstMissionLesson, but for players who start on the lobby's home page. Leads them to the map first.
class LandingMissionLesson final : public FirstMissionLesson {
public:
  using FirstMissionLesson::FirstMissionLesson;
  void Begin() {
    Narrate({NaratorEmotion::HAPPY, "STR_TUT_LANDING_WELCOME", NaratorType::DOWN_RIGHT}, [this] {
      Highlight({.Name = "BtnLanding_1"});
      Ref<Engine::Object> info = Target() ? Target()->Find("BtnInfo_1") : nullptr;
      if (info) info->Get<Lib::Ui::Comp::CButton>()->SetInteractable(false);
      When({"Click", "BtnLanding_1"}, [this] {
        RemoveHighlight();
        When({"MapRegionReady", "1", "1"}, [this] {
          Invite({NaratorEmotion::GOOD, "STR_TUT_MAP_FIRST_MISSION", NaratorType::DOWN_RIGHT});
        });
      });
    });
  }
};

// Introduces battles against other players on the map, once the player has won the first one. Then opens the next
// mission against another player.
class MapPvpLesson final : public LessonScript {
public:
  using LessonScript::LessonScript;
  void Begin() {
    CancelVersusWindow();
    constexpr bool hasMore = true;
    Narrate({NaratorEmotion::NEUTRAL, "STR_TUT_V4_ARENAa", NaratorType::DOWN_RIGHT, hasMore}, [this] {
      Narrate({NaratorEmotion::OOO, "STR_TUT_V4_ARENAb", NaratorType::DOWN_RIGHT, hasMore}, [this] {
        Narrate({NaratorEmotion::OOO, "STR_TUT_V4_ARENAc", NaratorType::DOWN_RIGHT, hasMore}, [this] {
          Narrate({NaratorEmotion::HAPPY, "STR_TUT_V4_ARENAd", NaratorType::DOWN_RIGHT}, [] {
            if (Ref<Map::MapHandler> map = World::Current().Get<Map::MapHandler>(Engine::Include::Inactive))
              map->StartMission("l01_t01_pvp05");
          });
        });
      });
    });
  }
};

// Explains the open portal to the next league. The narrator's last text stays visible until the portal is tapped.
class PortalLesson final : public LessonScript {
public:
  using LessonScript::LessonScript;
  void Begin() {
    constexpr bool hasMore = true;
    Narrate({NaratorEmotion::GOOD, "STR_TUT_V4_CHICKENa", NaratorType::DOWN_RIGHT, hasMore}, [this] {
      Narrate({.Emotion = NaratorEmotion::HAPPY,
               .Text = "STR_TUT_V4_ARENAd",
               .Position = NaratorType::DOWN_RIGHT,
               .IsCaption = true});
      Ref<Map::MapFinishButton> portal = World::Current().Get<Map::MapFinishButton>();
      Highlight({.Name = portal ? portal->Owner()->Name : "the portal", .IsUI = false, .Darkens = false});
      // This window opens if the player has to reach a higher arena league first.
      When({"WindowOpen", Ui::KvUiConfig::Window::ChapterLockedWindow}, [this] { Abort(); });
    });
    Ref<Map::MapRegionSwiper> swiper = World::Current().Get<Map::MapRegionSwiper>();
    if (!swiper) return;
    swiper->IsAllowed = false;
    lesson.AddCleanup([swiper] {
      if (swiper) swiper->IsAllowed = true;
    });
  }
};

// Leads the player to the arena and its fight button. On the way, asks them for a name, unless they already have one or
// have been asked before.
class ArenaLesson : public LessonScript {
public:
  using LessonScript::LessonScript;
  void Begin() {
    CancelVersusWindow();
    Explain([this] { HighlightEntrance({.Name = "QxArena", .Glow = "TutorialMenuArenaGlow"}); });
  }

protected:
  void Explain(Step next) {
    constexpr bool hasMore = true;
    const NarratorLine introduction{NaratorEmotion::NEUTRAL, "STR_TUT_V4_ARENAb", NaratorType::UP_LEFT, hasMore};
    Narrate(introduction, [this, next = std::move(next)] {
      Narrate({NaratorEmotion::OOO, "STR_TUT_V4_ARENAe"}, next);
    });
  }
  void HighlightEntrance(Spotlight::Options entrance) {
    Highlight(std::move(entrance));
    When({"MainFrameSectionLoaded", "QxArenaContent"}, [this] {
      RemoveHighlight();
      AskName();
    });
  }

private:
  void AskName() {
    UiManager& ui = *UiManager::Current();
    constexpr auto seenKey = Ui::KvUiConfig::DataKey::SeenChangeName;
    constexpr auto window = Ui::KvUiConfig::Window::PlayerNameWindow;
    if (ui.Context.DataSaver->HasKey(seenKey) || !Player().Profile.Name.empty()) return HighlightFightButton();
    When({"WindowCloseFinisihed", window}, [this] { HighlightFightButton(); });
    ui.WindowManager.OpenWindow(window);
    ui.Context.DataSaver->Save(seenKey, true);
  }
  void HighlightFightButton() { Highlight({.Name = "FightButton", .Glow = "TutorialArenaFightGlow"}); }
};

// Like ArenaLesson, but for players who are on the map of a chapter. Leads them back to the lobby's home page first.
class LandingArenaLesson final : public ArenaLesson {
public:
  using ArenaLesson::ArenaLesson;
  void Begin() {
    CancelVersusWindow();
    Narrate({NaratorEmotion::OOO, "STR_TUT_LANDING_ARENA", NaratorType::DOWN_RIGHT}, [this] {
      // The lesson can't continue if the player left the map or opened a mission while the narrator was speaking.
      // IsFightButtonReady wouldn't detect a mission's window that is still opening, because its button doesn't exist
      // yet.
      bool hasVersus = UiManager::Current()->WindowManager.IsOpen(Ui::KvUiConfig::Window::VersusWindow());
      if (!IsOnMap() || hasVersus) return Abort();
      Highlight({.Name = "BackToLanding"});
      When({"Click", "BackToLanding"}, [this] {
        RemoveHighlight();
        Explain([this] {
          LockButtons();
          When({"WindowCloseFinisihed", "TutorialNarrator"}, [this] {
            UnlockButtons();
            HighlightEntrance({.Name = "BtnLanding_arena", .Glow = "TutArenaLandingGlow"});
          });
        });
      });
    });
  }
};

}  // namespace

std::unique_ptr<Part> FirstMission(const Db::TutorialStep& step) {
  auto lesson = MakeLesson<FirstMissionLesson>(step.Id);
  lesson->StartTriggers = {{"MapRegionReady", /*league*/ "1", /*region*/ "1"}};
  // If the lobby has a home page, players get LandingFirstMission instead.
  lesson->FeatureConditions = {PassesExperimentCondition(std::string(Experimentation::LandingScreen), false)};
  lesson->EndTriggers = {{"Click", "BattleButton"}};
  return lesson;
}

std::unique_ptr<Part> LandingFirstMission(const Db::TutorialStep& step) {
  auto lesson = MakeLesson<LandingMissionLesson>(step.Id);
  lesson->StartTriggers = {{"MainFrameSectionLoaded", step.Trigger}};
  lesson->FeatureConditions = {PassesExperimentCondition(step.Condition2, true)};
  lesson->EndTriggers = {{"Click", "BattleButton"}};
  return lesson;
}

std::unique_ptr<Part> PvpMapIntroduction(const Db::TutorialStep& step) {
  auto lesson = MakeLesson<MapPvpLesson>(step.Id);
  lesson->StartTriggers = {{"SceneLoaded", step.Trigger}};
  lesson->Conditions = {FinishedMissionCondition(step.Condition1)};
  lesson->EndTriggers = {{"WindowClose", "TutorialNarratorDown"}};
  return lesson;
}

std::unique_ptr<Part> PortalIntroduction(const Db::TutorialStep& step) {
  auto lesson = MakeLesson<PortalLesson>(step.Id);
  lesson->StartTriggers = {{"MapPortalUnlocked", /*league*/ "1", /*region*/ step.Condition2}};
  lesson->ResetTriggers.push_back({"MainFrameSectionLoaded"});  // Other pages don't contain the portal.
  ResetOnOtherWindows(*lesson);
  ResetOnVersus(*lesson);
  lesson->Conditions = {FinishedMissionCondition(step.Condition1)};
  lesson->EndTriggers = {{"Click", "FinishLeagueButton"}};
  return lesson;
}

std::unique_ptr<Part> ArenaUnlocked(const Db::TutorialStep& step) {
  auto lesson = MakeLesson<ArenaLesson>(step.Id);
  lesson->StartTriggers = {{"SceneLoaded", step.Trigger}};
  // If the lobby has a home page, players get LandingArena instead.
  lesson->FeatureConditions = {PassesExperimentCondition(std::string(Experimentation::LandingScreen), false)};
  lesson->Conditions = {FinishedMissionCondition(step.Condition1), ArenaCondition()};
  lesson->EndTriggers = {{"Click", "FightButton"}};
  return lesson;
}

std::unique_ptr<Part> LandingArena(const Db::TutorialStep& step) {
  auto lesson = MakeLesson<LandingArenaLesson>(step.Id);
  lesson->StartTriggers = {{"MainFrameSectionLoaded", step.Trigger}, {"MainFrameSectionLoaded", "PveContentLanding"}};
  lesson->FeatureConditions = {PassesExperimentCondition(step.Condition2, true)};
  lesson->Conditions = {FinishedMissionCondition(step.Condition1), ArenaCondition()};
  ResetOnOtherWindows(*lesson);
  lesson->EndTriggers = {{"Click", "FightButton"}};
  return lesson;
}

}  // namespace App::Tut::Lessons
