#pragma once

#include <functional>
#include <string>

#include "data/unit_records.h"
#include "engine/canvas/image.h"
#include "engine/core/coroutine.h"
#include "ui/ui_sprite.h"
#include "ui_common/small_widgets.h"

namespace App::Ui {

// Puts a hero on the stage of a window, alive as in a battle. A spell, which has no body, sends its portrait.
class CardSpriteLoader final : public Engine::Component {
public:
  RequiredRef<Lib::Ui::UiSprite> PortraitUi;
  Ref<Engine::Object> LoadingWheel;
  Ref<VisualFadeEffect> VisualFade;
  Ref<Engine::Image> Portrait;
  FIELDS(PortraitUi, LoadingWheel, VisualFade, Portrait)

  // Times in seconds. `order` lifts its pictures above the window.
  Engine::Coroutine LoadPortraitAnimation(const Db::UnitDefinition* unitDef, int stars, float delay,
                                          std::function<void()> onLoaded, int order);
  // It turns into what it is with these stars.
  Engine::Coroutine SwitchUnitsAnimation(const Db::UnitDefinition* unitDef, int toStars);
  bool IsPortraitAlreadyLoaded(const std::string& unitId, int stars) const;
  static std::string GetPortraitName(const std::string& unitId, int stars);
  void Reset();
  void Disabled() override;

private:
  Engine::Coroutine Make(const Db::UnitDefinition* unitDef, int stars);  // Into `arrived`.
  void ShowPortrait(const Db::UnitDefinition& unitDef, int stars);
  void InsertFigure(Ref<Engine::Object> figure, int order);
  void ShowLoadingWheel(bool show) {
    if (LoadingWheel) LoadingWheel->SetActive(show);
  }

  Ref<Engine::Object> loadedFigure;  // Until it has its place.
  std::string portraitName;          // Of the portrait that stands in for a body.
};

}  // namespace App::Ui
