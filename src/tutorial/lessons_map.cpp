#include "app/experimentation.h"
#include "battle/screens/versus_launcher.h"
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

// Lessons that lead through the lobby: to the first mission, to other players, to the arena and out of the first
// league.
namespace App::Tut::Lessons {

using Engine::World;
using Lib::Ui::UiManager;

namespace {

bool IsOnMap() {
  Ref<Lib::Ui::MainFrameController> frame = UiManager::Current()->GetController<Lib::Ui::MainFrameController>();
  return frame && frame->GetMiddleContent() && frame->GetMiddleContent()->Name().starts_with("PveContent");
}

bool IsBeforeFight() {
  Ref<Engine::Object> button = UiManager::Current()->SceneCanvas->Owner()->Find("BattleButton");
  return button && button->IsActive() && button->Get<Lib::Ui::Comp::CButton>()->IsEnabled();
}

// Who is faster than Wick reads what they have opened, and learns another time.
void GiveWay(Part& lesson) {
  for (const char* window : {"ClanLockedWindow", "PlayerProfileWindow", "QuestsLandingWindow"})
    lesson.ResetTriggers.push_back({"WindowOpen", window});
}

// From Wick's invitation to the button that begins the fight.
class ToFirstMission : public Script {
public:
  using Script::Script;
  void Begin() { Invite({NaratorEmotion::HAPPY, "STR_TUT_MAP_FIRST_MISSION", NaratorType::DOWN_RIGHT}); }

protected:
  void Invite(const Words& words) {
    Tell(words, [this] {
      if (IsBeforeFight()) return ShowFight();  // They have tapped on the map before Wick spoke.
      When({"WindowOpenFinished", "PrebattleAnimFinished"}, [this] {
        Unlock();
        ShowFight();
      });
      Ui::VersusWindowLauncher::LaunchForPveBattle(std::string(Db::Globals::FirstMissionId));
      Lock();
    });
  }

private:
  void ShowFight() { Light({.Name = "BattleButton", .Glow = "TutorialVsButtonGlow"}); }
};

// The same, from the lobby's first page. Whoever comes from a fight stands on the map already.
class ToFirstChapter final : public ToFirstMission {
public:
  using ToFirstMission::ToFirstMission;
  void Begin() {
    if (IsOnMap()) {
      When({"MapRegionReady", "1", "1"}, [this] {
        Tell({NaratorEmotion::HAPPY, "STR_TUT_LANDING_WELCOME", NaratorType::DOWN_RIGHT, true}, [this] {
          Invite({NaratorEmotion::GOOD, "STR_TUT_MAP_FIRST_MISSION", NaratorType::DOWN_RIGHT});
        });
      });
      return;
    }
    Tell({NaratorEmotion::HAPPY, "STR_TUT_LANDING_WELCOME", NaratorType::DOWN_RIGHT}, [this] {
      Light({.Name = "BtnLanding_1"});
      Ref<Engine::Object> info = Target() ? Target()->Find("BtnInfo_1") : nullptr;
      if (info) info->Get<Lib::Ui::Comp::CButton>()->SetInteractable(false);
      When({"Click", "BtnLanding_1"}, [this] {
        Dim();
        When({"MapRegionReady", "1", "1"}, [this] {
          Invite({NaratorEmotion::GOOD, "STR_TUT_MAP_FIRST_MISSION", NaratorType::DOWN_RIGHT});
        });
      });
    });
  }
};

// Somebody else stands on the map. Wick takes the player along to them.
class OthersOnMap final : public Script {
public:
  using Script::Script;
  void Begin() {
    NoVersusWindow();
    Tell({NaratorEmotion::NEUTRAL, "STR_TUT_V4_ARENAa", NaratorType::DOWN_RIGHT, true}, [this] {
      Tell({NaratorEmotion::OOO, "STR_TUT_V4_ARENAb", NaratorType::DOWN_RIGHT, true}, [this] {
        Tell({NaratorEmotion::OOO, "STR_TUT_V4_ARENAc", NaratorType::DOWN_RIGHT, true}, [this] {
          Tell({NaratorEmotion::HAPPY, "STR_TUT_V4_ARENAd", NaratorType::DOWN_RIGHT}, [] {
            const Usr::User& player = Player();
            bool hasMetOne = player.IsMissionFinished("l01_t01_pvp04");
            if (Ref<Map::MapHandler> map = World::Current().Get<Map::MapHandler>(Engine::Look::AtAll))
              map->StartMission(hasMetOne ? "l01_t01_pvp05" : "l01_t01_pvp04");
          });
        });
      });
    });
  }
};

// The portal out of the league is open. Wick's last words stay until it is tapped.
class ThroughPortal final : public Script {
public:
  using Script::Script;
  void Begin() {
    Tell({NaratorEmotion::GOOD, "STR_TUT_V4_CHICKENa", NaratorType::DOWN_RIGHT, true}, [this] {
      Tell({.Emotion = NaratorEmotion::HAPPY,
            .Text = "STR_TUT_V4_ARENAd",
            .Place = NaratorType::DOWN_RIGHT,
            .IsCaption = true});
      Ref<Map::MapFinishButton> portal = World::Current().Get<Map::MapFinishButton>();
      Light({.Name = portal ? portal->Owner()->Name : "the portal", .IsUI = false, .Darkens = false});
      // They need a better league in the arena first.
      When({"WindowOpen", Ui::KvUiConfig::Window::ChapterLockedWindow}, [this] { Abort(); });
    });
    Ref<Map::MapRegionSwiper> swiper = World::Current().Get<Map::MapRegionSwiper>();
    if (!swiper) return;
    swiper->IsAllowed = false;
    lesson.WhenOver([swiper] {
      if (swiper) swiper->IsAllowed = true;
    });
  }
};

// Into the arena and to its button, by way of a name for whoever has none.
class ToArena : public Script {
public:
  using Script::Script;
  void Begin() {
    NoVersusWindow();
    Explain([this] { ShowWay({.Name = "QxArena", .Glow = "TutorialMenuArenaGlow"}); });
  }

protected:
  void Explain(Step next) {
    Tell({NaratorEmotion::NEUTRAL, "STR_TUT_V4_ARENAb", NaratorType::UP_LEFT, true}, [this, next = std::move(next)] {
      Tell({NaratorEmotion::OOO, "STR_TUT_V4_ARENAe"}, next);
    });
  }
  void ShowWay(Spotlight::On way) {
    Light(std::move(way));
    When({"MainFrameSectionLoaded", "QxArenaContent"}, [this] {
      Dim();
      AskName();
    });
  }

private:
  void AskName() {
    UiManager& ui = *UiManager::Current();
    constexpr auto seen = Ui::KvUiConfig::DataKey::SeenChangeName;
    constexpr auto window = Ui::KvUiConfig::Window::PlayerNameWindow;
    if (ui.Context.DataSaver->HasKey(seen) || !Player().Profile.Name.empty()) return ShowFight();
    When({"WindowCloseFinisihed", window}, [this] { ShowFight(); });
    ui.WindowManager.OpenWindow(window);
    ui.Context.DataSaver->Save(seen, true);
  }
  void ShowFight() { Light({.Name = "FightButton", .Glow = "TutorialArenaFightGlow"}); }
};

// The same, from a chapter back to the lobby's first page and on from there.
class BackToArena final : public ToArena {
public:
  using ToArena::ToArena;
  void Begin() {
    NoVersusWindow();
    Tell({NaratorEmotion::OOO, "STR_TUT_LANDING_ARENA", NaratorType::DOWN_RIGHT}, [this] {
      // They were faster than Wick. The page before a fight may still be opening, without its button.
      bool hasVersus = UiManager::Current()->WindowManager.IsOpen(Ui::KvUiConfig::Window::VersusWindow());
      if (!IsOnMap() || hasVersus) return Abort();
      Light({.Name = "BackToLanding"});
      When({"Click", "BackToLanding"}, [this] {
        Dim();
        Explain([this] {
          Lock();
          When({"WindowCloseFinisihed", "TutorialNarrator"}, [this] {
            Unlock();
            ShowWay({.Name = "BtnLanding_arena", .Glow = "TutArenaLandingGlow"});
          });
        });
      });
    });
  }
};

}  // namespace

std::unique_ptr<Part> FirstMission(const Db::TutorialStep& step) {
  auto part = Scripted<ToFirstMission>(step.Id);
  part->StartTriggers = {{"MapRegionReady", "1", "1"}};
  part->Switches = {PassesExperimentCondition(std::string(Experimentation::LandingScreen), false)};
  part->EndTriggers = {{"Click", "BattleButton"}};
  return part;
}

std::unique_ptr<Part> LandingFirstMission(const Db::TutorialStep& step) {
  auto part = Scripted<ToFirstChapter>(step.Id);
  // A link may lead to another page, from where there is no way to the first chapter.
  part->StartTriggers = {{"MainFrameSectionLoaded", "LandingContent"}, {"MainFrameSectionLoaded", "PveContentLanding"}};
  part->Switches = {PassesExperimentCondition(step.Condition2, true)};
  part->EndTriggers = {{"Click", "BattleButton"}};
  return part;
}

std::unique_ptr<Part> PvpMapIntroduction(const Db::TutorialStep& step) {
  auto part = Scripted<OthersOnMap>(step.Id);
  part->StartTriggers = {{"SceneLoaded", step.Trigger}};
  part->Conditions = {FinishedMissionCondition(step.Condition1)};
  part->EndTriggers = {{"WindowClose", "TutorialNarratorDown"}};
  return part;
}

std::unique_ptr<Part> PortalIntroduction(const Db::TutorialStep& step) {
  auto part = Scripted<ThroughPortal>(step.Id);
  part->StartTriggers = {{"MapPortalUnlocked", "1", step.Condition2}};
  part->ResetTriggers.push_back({"MainFrameSectionLoaded"});  // Another page: nobody could tap on the portal there.
  GiveWay(*part);
  WaitForFights(*part);
  part->Conditions = {FinishedMissionCondition(step.Condition1)};
  part->EndTriggers = {{"Click", "FinishLeagueButton"}};
  return part;
}

std::unique_ptr<Part> ArenaUnlocked(const Db::TutorialStep& step) {
  auto part = Scripted<ToArena>(step.Id);
  part->StartTriggers = {{"SceneLoaded", step.Trigger}};
  part->Switches = {PassesExperimentCondition(std::string(Experimentation::LandingScreen), false)};
  part->Conditions = {FinishedMissionCondition(step.Condition1), ArenaCondition()};
  part->EndTriggers = {{"Click", "FightButton"}};
  return part;
}

std::unique_ptr<Part> LandingArena(const Db::TutorialStep& step) {
  auto part = Scripted<BackToArena>(step.Id);
  part->StartTriggers = {{"MainFrameSectionLoaded", step.Trigger}, {"MainFrameSectionLoaded", "PveContentLanding"}};
  part->Switches = {PassesExperimentCondition(step.Condition2, true)};
  part->Conditions = {FinishedMissionCondition(step.Condition1), ArenaCondition()};
  GiveWay(*part);
  part->EndTriggers = {{"Click", "FightButton"}};
  return part;
}

}  // namespace App::Tut::Lessons
