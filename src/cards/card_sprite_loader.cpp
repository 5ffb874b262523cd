/*
 * Shows a card's hero as a figure if one can be created, and otherwise as a flat portrait.
 * LoadFigure leaves a new, hidden figure in loadedFigure, and InsertFigure hands it over to
 * PortraitUi. LoadPortraitAnimation uses this path for the first display, and SwitchUnitsAnimation
 * for a change of stars. Both skip the loading if the picture for that unit and star count is
 * already there.
 */
#include "cards/card_sprite_loader.h"

#include <fmt/format.h>

#include <utility>

#include "cards/card_info_utils.h"
#include "engine/canvas/canvas.h"
#include "engine/core/tween.h"
#include "framework/scene_objects.h"
#include "res/async_resource_factory.h"
#include "ui/game.h"

namespace App::Ui {

using Engine::Object;

constexpr int CanvasOrderOffset = 60;
constexpr float FadeToWhiteTime = 0.1f, FadeToNormalTime = 0.4f, FadeInTime = 0.25f;

static Ref<AsyncResourceFactory> Factory() { return Game().AsyncFactory; }

// The stars are part of the name, so "knight_1" and "knight_2" count as different pictures and a
// new star triggers loading.
std::string CardSpriteLoader::GetPortraitName(const std::string& unitId, int stars) {
  return fmt::format("{}_{}", unitId, stars);
}

bool CardSpriteLoader::IsPortraitAlreadyLoaded(const std::string& unitId, int stars) const {
  Ref<Object> figure = PortraitUi->SpriteObj();
  // A figure takes precedence, because portraitName may still hold the name of an earlier
  // portrait.
  return (figure ? figure->Name : portraitName) == GetPortraitName(unitId, stars);
}

Engine::Coroutine CardSpriteLoader::LoadFigure(const Db::UnitDefinition* unitDef, int stars) {
  // Cleared first, so that null afterwards tells the callers to fall back to a portrait.
  loadedFigure = nullptr;
  if (StatsUtils::IsSpell(*unitDef)) co_return;  // Spells have no body.
  auto onCreated = [name = GetPortraitName(unitDef->Id, stars), self = Ref(this)](Ref<Object> figure) {
    if (!figure) return;  // The caller will show a portrait instead.
    // The window may have closed while the figure was being created. Nobody would take the figure
    // then, so it is destroyed at once.
    bool isWindowOpen = self && self->IsEnabledInScene();
    if (!isWindowOpen) return figure->Destroy();
    figure->Name = name;       // IsPortraitAlreadyLoaded recognises the figure by this name.
    figure->SetActive(false);  // Hide it until it has been inserted into the window.
    self->loadedFigure = figure;
  };
  co_await Factory()->CreateUnit(unitDef->PrototypeId, stars, onCreated);
}

void CardSpriteLoader::ShowPortrait(const Db::UnitDefinition& unitDef, int stars) {
  // Set even if there is no Portrait image, so that the same card isn't loaded again.
  portraitName = GetPortraitName(unitDef.Id, stars);
  if (!Portrait) return;
  Portrait->Owner()->SetActive(true);
  auto showPortrait = [image = Portrait](Ref<const Engine::Sprite> portrait) { image->SetSprite(portrait); };
  Engine::Run(Factory(), Factory()->GetCardPortrait(unitDef.PrototypeId, stars, showPortrait, Portrait));
}

void CardSpriteLoader::InsertFigure(Ref<Object> figure, int order) {
  loadedFigure = nullptr;  // From now on, the figure belongs to PortraitUi.
  figure->SetActive(true);
  constexpr bool destroyOld = true;
  PortraitUi->InsertSprite(figure, destroyOld, order);
}

// Destroys a figure that was loaded but not yet inserted. An inserted one is no longer in
// loadedFigure and is left alone.
void CardSpriteLoader::Disabled() {
  if (Ref<Object> figure = std::exchange(loadedFigure, nullptr)) figure->Destroy();
}

Engine::Coroutine CardSpriteLoader::LoadPortraitAnimation(const Db::UnitDefinition* unitDef, int stars, float delay,
                                                          std::function<void()> onLoaded, int order) {
  if (IsPortraitAlreadyLoaded(unitDef->Id, stars)) {
    if (Ref<Object> currentFigure = PortraitUi->SpriteObj()) currentFigure->SetActive(true);
  } else {
    ShowLoadingWheel(true);
    if (delay > 0) co_await Engine::Seconds(delay);
    co_await LoadFigure(unitDef, stars);
    // Keeps its own reference, because InsertFigure clears loadedFigure and the fade below still
    // needs the figure.
    if (Ref<Object> figure = loadedFigure) {
      if (Portrait) Portrait->Owner()->SetActive(false);
      InsertFigure(figure, order);
      // Hide the hero now, because the animation only starts next frame.
      Kelvar::SetAlpha(figure, 0);
      Engine::Animate(figure.Get(), FadeInTime, [figure](float alpha) { Kelvar::SetAlpha(figure, alpha); });
    } else {
      ShowPortrait(*unitDef, stars);
    }
    ShowLoadingWheel(false);
  }
  // Also called if nothing had to be loaded, because a level-up waits for this callback.
  if (onLoaded) onLoaded();
}

Engine::Coroutine CardSpriteLoader::SwitchUnitsAnimation(const Db::UnitDefinition* unitDef, int toStars) {
  Ref<Object> oldFigure = PortraitUi->SpriteObj();
  // If the right picture is already shown, both stay the same figure, and the fade runs without a
  // replacement.
  Ref<Object> newFigure = oldFigure;
  if (!IsPortraitAlreadyLoaded(unitDef->Id, toStars)) {
    co_await LoadFigure(unitDef, toStars);
    newFigure = loadedFigure;
  }
  if (!newFigure) {  // There is only a portrait, which can't be transformed.
    ShowPortrait(*unitDef, toStars);
    // Takes as long as the fade of a figure, 0.1 + 0.4 = 0.5 seconds, so that the caller's timing
    // stays the same.
    co_await Engine::Seconds(FadeToWhiteTime + FadeToNormalTime);
    co_return;
  }
  auto insertNewFigure = [this, oldFigure, newFigure] {
    // Inserting the current figure again would ask PortraitUi to destroy the very figure that it
    // is given.
    if (oldFigure != newFigure)
      InsertFigure(newFigure, Owner()->FindInParents<Engine::Canvas>()->SortingCanvas()->Order + CanvasOrderOffset);
  };
  // Without an old figure, for example after a portrait, the fade starts from the new one.
  co_await VisualFade->Run(oldFigure ? oldFigure : newFigure, newFigure, FadeToWhiteTime, FadeToNormalTime,
                           insertNewFigure);
}

// The name must be cleared along with the figure. Otherwise, reopening the same card could count
// as already loaded and leave the window without a hero.
void CardSpriteLoader::Reset() {
  PortraitUi->Clear(true);
  portraitName.clear();
  if (Portrait) Portrait->Owner()->SetActive(false);
}

}  // namespace App::Ui
