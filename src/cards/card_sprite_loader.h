#pragma once

#include <functional>
#include <string>

#include "data/unit_records.h"
#include "engine/canvas/image.h"
#include "engine/core/routine.h"
#include "kit/small_widgets.h"
#include "ui/ui_sprite.h"

namespace App::Ui {

// Puts a hero on the stage of a window, alive as in a battle. A spell, which has no body, sends its portrait.
class CardSpriteLoader final : public Engine::Component {
public:
  Must<Lib::Ui::UiSprite> PortraitUi;
  Ref<Engine::Object> LoadingWheel;
  Ref<VisualFadeEffect> VisualFade;
  Ref<Engine::Image> Portrait;
  FIELDS(PortraitUi, LoadingWheel, VisualFade, Portrait)

  // Times in seconds. `order` lifts its pictures above the window.
  Engine::Routine LoadPortraitAnimation(const Db::UnitDefinition* unitDef, int stars, float delay,
                                        std::function<void()> onLoaded, int order);
  // It turns into what it is with these stars.
  Engine::Routine SwitchUnitsAnimation(const Db::UnitDefinition* unitDef, int toStars);
  bool IsPortraitAlreadyLoaded(const std::string& unitId, int stars) const;
  static std::string GetPortraitName(const std::string& unitId, int stars);
  void Reset();
  void Disabled() override;

private:
  Engine::Routine Make(const Db::UnitDefinition* unitDef, int stars);  // Into `arrived`.
  void ShowPortrait(const Db::UnitDefinition& unitDef, int stars);
  void Place(Ref<Engine::Object> figure, int order);
  void ShowLoadingWheel(bool show) {
    if (LoadingWheel) LoadingWheel->SetActive(show);
  }

  Ref<Engine::Object> arrived;  // Until it has its place.
  std::string portraitName;     // Of the portrait that stands in for a body.
};

}  // namespace App::Ui
