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

// Shows Wick, the narrator of the tutorial, and her speech bubble.
class NarratorView final : public Lib::Ui::Window {
public:
  // Tapped to continue. Has the same name as the window, because lessons wait for clicks with this name.
  RequiredRef<Lib::Ui::Comp::CButton> Button;
  RequiredRef<Engine::Object> Veil;  // Darkens the screen. A tap on it counts as a tap on the narrator.
  RequiredRef<Engine::Object> MainPanel;
  RequiredRef<Engine::Label> LblOrder;  // If the text has several lines, the first one: an instruction.
  RequiredRef<Engine::Label> Text;      // The other lines, or a single line.
  RequiredRef<Engine::Label> LblTapToContinue;
  RequiredRef<Engine::Object> Wick, Bubble;
  RequiredRef<Engine::Object> Tail, LongTail;  // The bubble's tail, and a longer one for battles.
  std::vector<Ref<Engine::Object>> Emotions;   // In the order of NaratorEmotion. In the last one, the narrator points.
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
    bool UseOkButton = true;  // Lets the player tap the window. If false, all touches reach what is behind it.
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
