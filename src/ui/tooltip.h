#pragma once

#include <string>

#include "base/vector.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/label.h"
#include "engine/canvas/pointer.h"
#include "ui/controller.h"
#include "ui/instance_tracker.h"

namespace Lib::Ui {

// The small bubble of a tooltip. It never reaches beyond the screen.
class TooltipPopUp final : public Controller {
public:
  static constexpr float MaxTextWidth = 300;  // As wide as long texts get.

  int MaxCharsInRow = 25;  // Longer lines are broken.
  Ref<Engine::Label> Text;
  FIELDS(MaxCharsInRow, Text)

  void Show(const std::string& text, int sortOrder);

  void Created() override { Owner()->SetActive(false); }

private:
  void ClampToScreen();
};

// Explains what it is on to whoever taps or holds it.
class TooltipController final : public Controller,
                                public Engine::PressTarget,
                                public InstanceTracker<TooltipController> {
public:
  enum class Placement { TOP, BOTTOM, LEFT, RIGHT };

  std::string TextId;       // The key of its text.
  Ref<TooltipPopUp> PopUp;  // Else one is made when it is needed.
  Placement TooltipPlacement = Placement::TOP;
  Vector2 PositionOffset;         // More distance.
  float DisplayDelaySeconds = 0;  // How long it has to be held.
  float CloseDelaySeconds = 10;   // Then it goes by itself.
  FIELDS(TextId, PopUp, TooltipPlacement, PositionOffset, DisplayDelaySeconds, CloseDelaySeconds)

  void SetText(const std::string& text) { shownText = text; }
  void ShowLanguage();  // The text of its key anew.

  void OnPointerDown(const Engine::PointerEvent& event) override;
  void OnPointerUp(const Engine::PointerEvent& event) override;
  void Created() override { RegisterInstance(); }
  void Started() override { ShowLanguage(); }
  void Destroyed() override { UnregisterInstance(); }
  void Disabled() override;

private:
  void Show();
  void UpdatePosition();
  void Hide();

  std::string shownText;
  bool isOwnPopUp = false;
};
ENUM_NAMES(TooltipController::Placement, TOP, BOTTOM, LEFT, RIGHT)

}  // namespace Lib::Ui
