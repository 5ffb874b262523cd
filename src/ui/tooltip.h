#pragma once

#include <string>

#include "base/vector.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/label.h"
#include "engine/canvas/pointer.h"
#include "ui/controller.h"
#include "ui/instance_tracker.h"

namespace Lib::Ui {

// A tooltip bubble. Always stays within the screen.
class TooltipPopUp final : public Controller {
public:
  static constexpr float MaxTextWidth = 300;  // The width at which text with long lines is wrapped.

  int MaxCharsInRow = 25;  // Text is wrapped if any of its lines is at least this long.
  Ref<Engine::Label> Text;
  FIELDS(MaxCharsInRow, Text)

  void Show(const std::string& text, int sortOrder);

  void Created() override { Owner()->SetActive(false); }

private:
  void ClampToScreen();
};

// Shows a tooltip when the player taps or holds its object.
class TooltipController final : public Controller,
                                public Engine::PressTarget,
                                public InstanceTracker<TooltipController> {
public:
  enum class Placement { TOP, BOTTOM, LEFT, RIGHT };

  std::string TextId;       // The tooltip's text key, such as "STR_RARITY".
  Ref<TooltipPopUp> PopUp;  // Created on demand if the template contains none.
  Placement TooltipPlacement = Placement::TOP;
  Vector2 PositionOffset;         // Additional distance from the object.
  float DisplayDelaySeconds = 0;  // How long the player has to hold the object.
  float CloseDelaySeconds = 10;   // The maximum time that the tooltip stays open, even if the object is still held.
  FIELDS(TextId, PopUp, TooltipPlacement, PositionOffset, DisplayDelaySeconds, CloseDelaySeconds)

  void SetText(const std::string& text) { shownText = text; }
  void ShowLanguage();  // Translates TextId again.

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
