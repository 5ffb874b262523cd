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

// Wick and her speech bubble, who leads through the lessons.
class NarratorView final : public Lib::Ui::Window {
public:
  RequiredRef<Lib::Ui::Comp::CButton> Button;  // The window itself, for whose name lessons wait.
  RequiredRef<Engine::Object> Veil;            // The dark behind her. With it a tap anywhere is one on her.
  RequiredRef<Engine::Object> MainPanel;
  RequiredRef<Engine::Label> LblOrder;  // What to do...
  RequiredRef<Engine::Label> Text;      // ... and why.
  RequiredRef<Engine::Label> LblTapToContinue;
  RequiredRef<Engine::Object> Wick, Bubble;
  RequiredRef<Engine::Object> Tail, LongTail;  // The bubble's pointer to Wick, and the one for battles.
  std::vector<Ref<Engine::Object>> Emotions;   // In the order of NaratorEmotion, and one who points.
  FIELDS_WITH_BASE(Window, Button, Veil, MainPanel, LblOrder, Text, LblTapToContinue, Wick, Bubble, Tail, LongTail,
                   Emotions)

  using Window::Init;
  void Init(NaratorType type, NaratorEmotion emotion, const std::string& text, bool tapToContinue);

protected:
  void OnOpen() override;

private:
  void StepAside();
};

// "TutorialNarrator" speaks at the top of the screen, "TutorialNarratorDown" at the bottom.
class NarratorController final : public Lib::Ui::WindowController {
public:
  struct Param {
    NaratorType Type = NaratorType::UP_LEFT;
    NaratorEmotion Emotion = NaratorEmotion::HAPPY;
    std::string Text;  // In the player's language. Its first line is the order.
    bool TapToContinue = true;
    bool UseOkButton = true;  // Else all touches go through to what lies behind...
    bool HasVeil = true;      // ... and without this those beside her and her bubble.
    bool CloseWindow = true;  // When it is tapped.
    std::function<void()> OkAction;
  };
  using WindowController::Init;
  void Init(const std::any& param) override;

private:
  void OnTap();

  Param shown;
};

}  // namespace App::Tut
