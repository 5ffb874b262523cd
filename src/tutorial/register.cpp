#include "tutorial/register.h"

#include "tutorial/narrator.h"
#include "ui/window_samples.h"

namespace App {

void RegisterTutorial(Engine::World& world) {
  world.Classes.Add<Tut::NarratorController>("NarratorController");
  world.Classes.Add<Tut::NarratorView>("NarratorView");

  for (bool isBelow : {false, true}) {
    Lib::Ui::WindowSamples[isBelow ? "TutorialNarratorDown" : "TutorialNarrator"] = [isBelow] {
      return Tut::NarratorController::Param{.Type = isBelow ? Tut::NaratorType::DOWN_RIGHT : Tut::NaratorType::UP_LEFT,
                                            .Emotion = isBelow ? Tut::NaratorEmotion::OOO : Tut::NaratorEmotion::NEUTRAL,
                                            .Text = "Hello, I'm Wick!\nYou see the field, I know the books."};
    };
  }
}

}  // namespace App
