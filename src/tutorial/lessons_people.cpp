#include "data/globals.h"
#include "data/user.h"
#include "engine/system/device.h"
#include "engine/system/settings.h"
#include "services/analytics_manager.h"
#include "tutorial/conditions.h"
#include "tutorial/lessons.h"
#include "tutorial/script.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"
#include "ui_common/message_windows.h"

// Tutorial lessons about clans, clothes, the player's name, notifications and ratings.
namespace App::Tut::Lessons {

using Lib::Ui::UiManager;
namespace Windows = Ui::KvUiConfig::Window;

namespace {

// Leads the player to the "Clans" section of the lobby, and explains it once the suggested clans have been loaded.
class ClansLesson final : public LessonScript {
public:
  using LessonScript::LessonScript;
  void Begin() {
    CancelVersusWindow();
    Narrate({NaratorEmotion::HAPPY, "STR_TUT_CLANa"}, [this] {
      Highlight({.Name = "Clans", .Glow = "TutorialMenuClanGlow"});
      When({"Click", "Clans"}, [this] { RemoveHighlight(); });
      When({"ActionFinished", "SuggestedClans"}, [this] {
        AttributionLayer::TrackRichEvent("clan_unlock", Json::Object());
        Narrate({NaratorEmotion::OOO, "STR_TUT_CLANb", NaratorType::DOWN_RIGHT});
      });
    });
  }
};

// Leads the player from their portrait to their profile, and on to the wardrobe.
class WardrobeLesson final : public LessonScript {
public:
  using LessonScript::LessonScript;
  void Begin() {
    CancelVersusWindow();
    LockButtons();
    RunWhenIdle([this] {
      UnlockButtons();
      HighlightPortrait();
    });
  }

private:
  void HighlightPortrait() {
    Highlight({.Name = "BtnHudXpIcon", .Glow = "TutorialHudXpGlow"});
    ShowCaption("STR_TUT_CUSTOMISATION_FACE");
    When({"Click", "BtnHudXpIcon"}, [this] {
      RemoveHighlight();
      CloseCaption();
      When({"WindowClose", Windows::PlayerProfileWindow}, [this] { Abort(); });
      When({"WindowOpenFinished", Windows::PlayerProfileWindow}, [this] {
        Narrate({NaratorEmotion::OOO, "STR_TUT_CUSTOMISATIONa", NaratorType::DOWN_RIGHT},
                [this] { Highlight({.Name = "BtnCustomize", .Glow = "TutorialVsButtonGlow"}); });
      });
    });
  }
};

// Asks the player for a name, unless they already have one or have been asked before.
class PlayerNameLesson final : public LessonScript {
public:
  using LessonScript::LessonScript;
  void Begin() {
    // Without end triggers, the next event ends the lesson. They are set only if the player is asked.
    lesson.EndTriggers.clear();
    Lib::Ui::UiContext& context = Game();
    if (context.DataSaver->HasKey(Ui::KvUiConfig::DataKey::SeenChangeName) || !Player().Profile.Name.empty()) return;
    lesson.EndTriggers = {{"WindowCloseFinisihed", Windows::PlayerNameWindow}};
    CancelVersusWindow();
    Narrate({NaratorEmotion::GOOD, "STR_TUT_V4_PLAYER_NAME", NaratorType::DOWN_RIGHT}, [this] {
      When({"WindowCloseFinisihed", Windows::TutorialNarratorDown}, [] {
        UiManager& ui = *UiManager::Current();
        ui.WindowManager.OpenWindow(Windows::PlayerNameWindow);
        ui.Context.DataSaver->Save(Ui::KvUiConfig::DataKey::SeenChangeName, true);
      });
    });
  }
};

// Asks whether the player likes the game and, if so, for a rating in the store.
class RatingLesson final : public LessonScript {
public:
  using LessonScript::LessonScript;
  void Begin() {
    // Without end triggers, the next event ends the lesson. They are set only if the player is asked.
    lesson.EndTriggers.clear();
    if (!IsMobile()) return;
    lesson.EndTriggers = {{"Click", "BtnRateQuestionCancel"}, {"Click", "BtnRateAppOK"}, {"Click", "BtnRateAppCancel"}};
    OpenQuestion(Windows::RateAppQuestionWindow, "STR_LIKE_GAME_QUESTION", true, OnLikeGame);
    CancelVersusWindow();
  }

private:
  static void OpenQuestion(const char* window, const char* question, bool answerAfterClosing,
                           void (*onAnswer)(const std::string& answer)) {
    Ui::ConfirmationParams params{.OkAction = [=] { onAnswer("yes"); },
                                  .CancelAction = [=] { onAnswer("no"); },
                                  .Text = Lib::Ui::Translate(question),
                                  .ActionAfterCloseAnim = answerAfterClosing};
    UiManager::Current()->WindowManager.OpenWindow(window, params);
  }
  static void TrackAnswer(AnalyticsManager::AnalyticsEvent event, const char* fieldName, const std::string& answer) {
    Json data = Json::Object();
    data.Set(fieldName, Json(answer));
    AnalyticsManager::Instance().Track(event, std::move(data));
  }
  static void OnLikeGame(const std::string& answer) {
    TrackAnswer(AnalyticsManager::AnalyticsEvent::like_game, "like", answer);
    if (answer == "yes") OpenQuestion(Windows::RateAppWindow, "STR_RATE_GAME_QUESTION", false, OnRateGame);
  }
  static void OnRateGame(const std::string& answer) {
    TrackAnswer(AnalyticsManager::AnalyticsEvent::rate_game, "rate", answer);
    if (answer == "yes") Engine::Device.OpenUrl(std::string(Db::Globals::StoreUrl));
  }
};

}  // namespace

std::unique_ptr<Part> ClanUnlocked(const Db::TutorialStep& step) {
  auto lesson = MakeLesson<ClansLesson>(step.Id);
  lesson->StartTriggers = {{"SceneLoaded", step.Trigger}, {"MainFrameSectionLoaded", step.Trigger}};
  bool mustBeEnabled = step.Condition3 == "1";  // Otherwise, the experiment must be disabled.
  lesson->FeatureConditions = {PassesExperimentCondition(step.Condition2, mustBeEnabled)};
  lesson->Conditions = {FinishedMissionCondition(step.Condition1), ClanCondition()};
  // The back key closes the window without a click.
  lesson->EndTriggers = {{"Click", "TutorialNarratorDown"}, {"WindowClose", "TutorialNarratorDown"}};
  ResetOnVersus(*lesson);
  return lesson;
}

std::unique_ptr<Part> Customisation(const Db::TutorialStep& step) {
  auto lesson = MakeLesson<WardrobeLesson>(step.Id);
  lesson->StartTriggers = {{"MainFrameSectionLoaded", step.Trigger}};
  lesson->Conditions = {PvpBattlesWonCondition(ParseWholeNumber(step.Condition1))};
  lesson->EndTriggers = {{"Click", "BtnCustomize"}};
  lesson->EndActions = {[] {
    SayOnEvent({"WindowOpenFinished", Windows::CustomisationWindow},
               {NaratorEmotion::HAPPY, "STR_TUT_CUSTOMISATIONb", NaratorType::DOWN_RIGHT});
  }};
  ResetOnVersus(*lesson);
  return lesson;
}

std::unique_ptr<Part> PlayerName(const Db::TutorialStep& step) {
  auto lesson = MakeLesson<PlayerNameLesson>(step.Id);
  lesson->StartTriggers = {{"MapRegionReady", /*league*/ "2", /*region*/ "1"}, {"SceneLoaded", "MapScene"}};
  lesson->Conditions = {FinishedMissionCondition(step.Condition1), TutorialPartFinishedCondition("PortalIntroduction")};
  return lesson;
}

std::unique_ptr<Part> PushNotifications(const Db::TutorialStep& step) {
  auto lesson = std::make_unique<Part>(step.Id);
  lesson->StartTriggers = {{"MainFrameSectionLoaded", step.Trigger}, {"MainFrameSectionLoaded", "PveContentLanding"}};
  lesson->Conditions = {FinishedMissionCondition(step.Condition1)};
  lesson->StartActions = {[] {
    if (!IsMobile()) return;
    UiManager::Current()->WindowManager.OpenWindow(Windows::PushNotificationWindow);
    CancelVersusWindow();  // Otherwise, the map could open the next mission on top of the window.
  }};
  return lesson;
}

std::unique_ptr<Part> RateApp(const Db::TutorialStep& step) {
  auto lesson = MakeLesson<RatingLesson>(step.Id);
  lesson->StartTriggers = {{"SceneLoaded", step.Trigger}};
  lesson->Conditions = {FinishedMissionCondition(step.Condition1)};
  return lesson;
}

}  // namespace App::Tut::Lessons
