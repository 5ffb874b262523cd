#pragma once

#include <string>

#include "data/unit_records.h"
#include "engine/canvas/label.h"
#include "engine/canvas/pointer.h"
#include "engine/core/object.h"

namespace App::Ui {

// The info button in the card window. The hero's description is visible while the button is being touched, and for a
// few seconds after a tap. The button has a badge until the player has read the description once. A spell's description
// is always visible, without a button.
class UnitDescription final : public Engine::Component, public Engine::PressTarget {
public:
  Ref<Engine::Label> Description;
  Ref<Engine::Label> SpellDescription;
  Ref<Engine::Object> SpellBox;
  Ref<Engine::Object> DescriptionPanel;
  Ref<Engine::Object> InfoGlow;
  FIELDS(Description, SpellDescription, SpellBox, DescriptionPanel, InfoGlow)

  void Init(const Db::UnitDefinition& def, const std::string& desc);
  void OpenDescription();
  void CloseDescription() { DescriptionPanel->SetActive(false); }

  void OnPointerDown(const Engine::PointerEvent&) override { OpenDescription(); }
  void OnPointerUp(const Engine::PointerEvent&) override;

private:
  std::string id;
};

}  // namespace App::Ui
