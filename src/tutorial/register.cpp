/*
 * Registers the narrator's controller and view with the world, and fills the shared WindowSamples
 * with functions that build example parameters for four windows.
 */
#include "tutorial/register.h"

#include "tutorial/narrator.h"
#include "ui/text_ext.h"
#include "ui/window_samples.h"
#include "ui_common/message_windows.h"

namespace App {

void RegisterTutorial(Engine::World& world) {
  world.Classes.Add<Tut::NarratorController, Tut::NarratorView>();

  auto makeSample = [](const char* question) {
    // Translates when the sample is called, not at registration. Only the pointer is copied, so
    // `question` has to outlive the sample, as a string literal does.
    return [=] { return Ui::ConfirmationParams{.Text = Lib::Ui::Translate(question)}; };
  };
  Lib::Ui::WindowSamples["RateAppQuestionWindow"] = makeSample("STR_LIKE_GAME_QUESTION");
  Lib::Ui::WindowSamples["RateAppWindow"] = makeSample("STR_RATE_GAME_QUESTION");
  for (bool isBelow : {false, true}) {
    Lib::Ui::WindowSamples[isBelow ? "TutorialNarratorDown" : "TutorialNarrator"] = [isBelow] {
      return Tut::NarratorController::Param{
          .Type = isBelow ? Tut::NaratorType::DOWN_RIGHT : Tut::NaratorType::UP_LEFT,
          .Emotion = isBelow ? Tut::NaratorEmotion::OOO : Tut::NaratorEmotion::NEUTRAL,
          .Text = Lib::Ui::Translate("STR_TUT_BATTLE_FIRST")};
    };
  }
}

}  // namespace App
