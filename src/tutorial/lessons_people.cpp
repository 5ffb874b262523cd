#include "data/globals.h"
#include "data/user.h"
#include "engine/system/device.h"
#include "engine/system/settings.h"
#include "kit/message_windows.h"
#include "services/analytics_manager.h"
#include "tutorial/conditions.h"
#include "tutorial/lessons.h"
#include "tutorial/script.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"

// Lessons about who the player is, and about others: clans, looks, a name, and what the makers would like to know.
namespace App::Tut::Lessons {

using Lib::Ui::UiManager;
namespace Windows = Ui::KvUiConfig::Window;

namespace {

class ToClans final : public Script {
public:
  using Script::Script;
  void Begin() {
    NoVersusWindow();
    Tell({NaratorEmotion::HAPPY, "STR_TUT_CLANa"}, [this] {
      Light({.Name = "Clans", .Glow = "TutorialMenuClanGlow"});
      When({"Click", "Clans"}, [this] { Dim(); });
      When({"ActionFinished", "SuggestedClans"}, [this] {
        AttributionLayer::TrackRichEvent("clan_unlock", Json::Object());
        Tell({NaratorEmotion::OOO, "STR_TUT_CLANb", NaratorType::DOWN_RIGHT});
      });
    });
  }
};

// From the player's portrait to their page, and on to the wardrobe.
class ToWardrobe final : public Script {
public:
  using Script::Script;
  void Begin() {
    NoVersusWindow();
    Lock();
    WhenCalm([this] {
      Unlock();
      ShowFace();
    });
  }

private:
  void ShowFace() {
    Light({.Name = "BtnHudXpIcon", .Glow = "TutorialHudXpGlow"});
    Comment("STR_TUT_CUSTOMISATION_FACE");
    When({"Click", "BtnHudXpIcon"}, [this] {
      Dim();
      Hush();
      When({"WindowClose", Windows::PlayerProfileWindow}, [this] { Abort(); });
      When({"WindowOpenFinished", Windows::PlayerProfileWindow}, [this] {
        Tell({NaratorEmotion::OOO, "STR_TUT_CUSTOMISATIONa", NaratorType::DOWN_RIGHT},
             [this] { Light({.Name = "BtnCustomize", .Glow = "TutorialVsButtonGlow"}); });
      });
    });
  }
};

// Whoever has no name yet, and was never asked.
class AskForName final : public Script {
public:
  using Script::Script;
  void Begin() {
    lesson.EndTriggers.clear();
    Lib::Ui::UiContext& context = Game();
    if (context.DataSaver->HasKey(Ui::KvUiConfig::DataKey::SeenChangeName) || !Player().Profile.Name.empty()) return;
    lesson.EndTriggers = {{"WindowCloseFinisihed", Windows::PlayerNameWindow}};
    NoVersusWindow();
    Tell({NaratorEmotion::GOOD, "STR_TUT_V4_PLAYER_NAME", NaratorType::DOWN_RIGHT}, [this] {
      When({"WindowCloseFinisihed", Windows::TutorialNarratorDown}, [] {
        UiManager& ui = *UiManager::Current();
        ui.WindowManager.OpenWindow(Windows::PlayerNameWindow);
        ui.Context.DataSaver->Save(Ui::KvUiConfig::DataKey::SeenChangeName, true);
      });
    });
  }
};

// What do they think of the game?
class AskForRating final : public Script {
public:
  using Script::Script;
  void Begin() {
    lesson.EndTriggers.clear();
    if (!IsPhone()) return;
    lesson.EndTriggers = {{"Click", "BtnRateQuestionCancel"}, {"Click", "BtnRateAppOK"}, {"Click", "BtnRateAppCancel"}};
    Ask(Windows::RateAppQuestionWindow, "STR_LIKE_GAME_QUESTION", true, OnLikeGame);
    NoVersusWindow();
  }

private:
  static void Ask(const char* window, const char* question, bool afterwards,
                  void (*answer)(const std::string& result)) {
    Ui::ConfirmationParams params{.OkAction = [=] { answer("yes"); },
                                  .CancelAction = [=] { answer("no"); },
                                  .Text = Lib::Ui::Translate(question),
                                  .ActionAfterCloseAnim = afterwards};
    UiManager::Current()->WindowManager.OpenWindow(window, params);
  }
  static void Track(AnalyticsManager::AnalyticsEvent event, const char* name, const std::string& result) {
    Json data = Json::Object();
    data.Set(name, Json(result));
    AnalyticsManager::Instance().Track(event, std::move(data));
  }
  static void OnLikeGame(const std::string& result) {
    Track(AnalyticsManager::AnalyticsEvent::like_game, "like", result);
    if (result == "yes") Ask(Windows::RateAppWindow, "STR_RATE_GAME_QUESTION", false, OnRateGame);
  }
  static void OnRateGame(const std::string& result) {
    Track(AnalyticsManager::AnalyticsEvent::rate_game, "rate", result);
    if (result == "yes") Engine::Device.OpenAddress(std::string(Db::Globals::StoreUrl));
  }
};

}  // namespace

std::unique_ptr<Part> ClanUnlocked(const Db::TutorialStep& step) {
  auto part = Scripted<ToClans>(step.Id);
  part->StartTriggers = {{"SceneLoaded", step.Trigger}, {"MainFrameSectionLoaded", step.Trigger}};
  part->Switches = {PassesExperimentCondition(step.Condition2, step.Condition3 == "1")};
  part->Conditions = {FinishedMissionCondition(step.Condition1), ClanCondition()};
  // The back key closes it without a click.
  part->EndTriggers = {{"Click", "TutorialNarratorDown"}, {"WindowClose", "TutorialNarratorDown"}};
  WaitForFights(*part);
  return part;
}

std::unique_ptr<Part> Customisation(const Db::TutorialStep& step) {
  auto part = Scripted<ToWardrobe>(step.Id);
  part->StartTriggers = {{"MainFrameSectionLoaded", step.Trigger}};
  part->Conditions = {PvpBattlesWonCondition(WholeNumber(step.Condition1))};
  part->EndTriggers = {{"Click", "BtnCustomize"}};
  part->EndActions = {[] {
    SayWhen({"WindowOpenFinished", Windows::CustomisationWindow},
            {NaratorEmotion::HAPPY, "STR_TUT_CUSTOMISATIONb", NaratorType::DOWN_RIGHT});
  }};
  WaitForFights(*part);
  return part;
}

std::unique_ptr<Part> PlayerName(const Db::TutorialStep& step) {
  auto part = Scripted<AskForName>(step.Id);
  part->StartTriggers = {{"MapRegionReady", "2", "1"}, {"SceneLoaded", "MapScene"}};
  part->Conditions = {FinishedMissionCondition(step.Condition1), TutorialPartFinishedCondition("PortalIntroduction")};
  return part;
}

std::unique_ptr<Part> PushNotifications(const Db::TutorialStep& step) {
  auto part = std::make_unique<Part>(step.Id);
  part->StartTriggers = {{"MainFrameSectionLoaded", step.Trigger}, {"MainFrameSectionLoaded", "PveContentLanding"}};
  part->Conditions = {FinishedMissionCondition(step.Condition1)};
  part->StartActions = {[] {
    if (!IsPhone()) return;
    UiManager::Current()->WindowManager.OpenWindow(Windows::PushNotificationWindow);
    NoVersusWindow();
  }};
  return part;
}

std::unique_ptr<Part> RateApp(const Db::TutorialStep& step) {
  auto part = Scripted<AskForRating>(step.Id);
  part->StartTriggers = {{"SceneLoaded", step.Trigger}};
  part->Conditions = {FinishedMissionCondition(step.Condition1)};
  return part;
}

}  // namespace App::Tut::Lessons
