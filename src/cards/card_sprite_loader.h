#pragma once

#include <functional>
#include <string>

#include "data/unit_records.h"
#include "engine/canvas/image.h"
#include "engine/core/coroutine.h"
#include "ui/ui_sprite.h"
#include "ui_common/small_widgets.h"

namespace App::Ui {

// Shows a hero in a window, animated as in battle. Spells have no body, so their portrait is shown instead.
class CardSpriteLoader final : public Engine::Component {
public:
  RequiredRef<Lib::Ui::UiSprite> PortraitUi;
  Ref<Engine::Object> LoadingWheel;
  Ref<VisualFadeEffect> VisualFade;
  Ref<Engine::Image> Portrait;
  FIELDS(PortraitUi, LoadingWheel, VisualFade, Portrait)

  // Loads the hero after `delay` seconds and fades it in. `order` is the hero's sorting order, which has to be higher
  // than the window's.
  Engine::Coroutine LoadPortraitAnimation(const Db::UnitDefinition* unitDef, int stars, float delay,
                                          std::function<void()> onLoaded, int order);
  // Transforms the hero into its form with `toStars` stars.
  Engine::Coroutine SwitchUnitsAnimation(const Db::UnitDefinition* unitDef, int toStars);
  bool IsPortraitAlreadyLoaded(const std::string& unitId, int stars) const;
  static std::string GetPortraitName(const std::string& unitId, int stars);
  void Reset();
  void Disabled() override;

private:
  // Stores the new figure in `loadedFigure`.
  Engine::Coroutine LoadFigure(const Db::UnitDefinition* unitDef, int stars);
  void ShowPortrait(const Db::UnitDefinition& unitDef, int stars);
  void InsertFigure(Ref<Engine::Object> figure, int order);
  void ShowLoadingWheel(bool show) {
    if (LoadingWheel) LoadingWheel->SetActive(show);
  }

  Ref<Engine::Object> loadedFigure;  // The new figure, until it is shown in PortraitUi.
  std::string portraitName;          // The portrait that is shown instead of a figure.
};

}  // namespace App::Ui
