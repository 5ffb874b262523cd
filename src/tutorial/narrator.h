#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/canvas/label.h"
#include "ui/button.h"
#include "ui/window.h"

namespace App::Tut {

enum class NaratorType { UP_LEFT, UP_RIGHT, DOWN_RIGHT };
enum class NaratorEmotion { HAPPY, NEUTRAL, OOO, GOOD, FEAR };

// Shows Wick, the tutorial's narrator, and her speech bubble.
class NarratorView final : public Lib::Ui::Window {
public:
  // The player taps it to continue. It has the same name as the window, because lessons wait for clicks with that name.
  RequiredRef<Lib::Ui::Comp::CButton> Button;
  RequiredRef<Engine::Object> Veil;  // Darkens the screen. A tap on it counts as a tap on the narrator.
  RequiredRef<Engine::Object> MainPanel;
  RequiredRef<Engine::Label> LblOrder;  // The first line of a multi-line text: an instruction.
  RequiredRef<Engine::Label> Text;      // The remaining lines, or a single-line text.
  RequiredRef<Engine::Label> LblTapToContinue;
  RequiredRef<Engine::Object> Wick, Bubble;
  RequiredRef<Engine::Object> Tail, LongTail;  // The bubble's tail, and a longer one for battles.
  std::vector<Ref<Engine::Object>> Emotions;   // Images indexed by NaratorEmotion, followed by one of her pointing.
  FIELDS_WITH_BASE(Window, Button, Veil, MainPanel, LblOrder, Text, LblTapToContinue, Wick, Bubble, Tail, LongTail,
                   Emotions)

  using Window::Init;
  void Init(NaratorType type, NaratorEmotion emotion, const std::string& text, bool tapToContinue);

protected:
  void OnOpen() override;

private:
  void MakeRoomInBattle();
};

// Controls two windows: "TutorialNarrator" at the top of the screen and "TutorialNarratorDown" at the bottom.
class NarratorController final : public Lib::Ui::WindowController {
public:
  struct Param {
    NaratorType Type = NaratorType::UP_LEFT;
    NaratorEmotion Emotion = NaratorEmotion::HAPPY;
    std::string Text;  // Already translated. If it has several lines, the first one is an instruction.
    bool TapToContinue = true;
    bool UseOkButton = true;  // Lets the player tap the window. If false, touches pass through it.
    bool HasVeil = true;      // Covers the rest of the screen, so that nothing else can be touched.
    bool CloseWindow = true;  // Closes the window when it is tapped.
    std::function<void()> OkAction;
  };
  using WindowController::Init;
  void Init(const std::any& param) override;

private:
  void OnTap();

  Param params;
};

}  // namespace App::Tut
