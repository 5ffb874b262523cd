#include "player/summoner_stage.h"

#include <algorithm>

#include "data/user.h"
#include "engine/canvas/canvas.h"
#include "engine/core/random.h"
#include "engine/core/tween.h"
#include "figure/customisation.h"
#include "framework/scene_objects.h"
#include "res/async_resource_factory.h"
#include "ui/game.h"
#include "ui/ui_manager.h"

namespace App::Ui {

using Engine::Object;

void SummonerStage::Created() {
  if (!FigureSlot) FigureSlot = Get<Lib::Ui::UiSprite>();
}

void SummonerStage::Show(const std::string& body, float delay) {
  bodyId = body;
  otherPlayersLook.reset();
  isLoaded = false;
  FigureSlot->Owner()->SetActive(false);
  if (LoadingWheel) LoadingWheel->SetActive(true);
  // The stage may be inactive, so another object has to run the coroutine.
  Engine::Run(Lib::Ui::UiManager::Current(), LoadFigure(body, delay, ++lastRequest));
}

void SummonerStage::ShowPlayer(float delay) {
  Usr::User& player = Player();
  player.Events.OnVisualChanged.Remove<&SummonerStage::OnVisualChanged>(this);
  player.Events.OnVisualChanged.Add<&SummonerStage::OnVisualChanged>(this);
  RefreshPlayer(delay);
}

void SummonerStage::RefreshPlayer(float delay) {
  const std::string& body = Player().Profile.Customization.BodyId;
  if (Figure() && !otherPlayersLook && bodyId == body) ApplyCustomisation();
  else Show(body, delay);
}

void SummonerStage::ShowOtherPlayer(const Usr::Data::CustomizationConfig& look) {
  Show(look.BodyId);
  otherPlayersLook = look;  // Has to be set after Show, which resets it.
}

Engine::Coroutine SummonerStage::LoadFigure(std::string body, float delay, int request) {
  Ref<SummonerStage> self = this;
  co_await Engine::Seconds(delay);
  if (!self || request != lastRequest) co_return;
  auto onLoaded = [=](Ref<Object> figure) {
    if (self && request == self->lastRequest) self->InsertFigure(figure);
    else if (figure) figure->Destroy();
  };
  co_await Game().AsyncFactory->CreateCharacter(body, onLoaded);
}

// Moves figures with large weapons to the side, and shrinks them if necessary, so that they don't cover anything beside
// the stage.
static void FitWidth(const Object& slot, Object& figure) {
  Rect bounds = Lib::Ui::UiSprite::BoundsRelativeToFeet(slot, figure);
  float left = bounds.Min().x;
  float right = bounds.Max().x;
  float slotWidth = slot.Get<Engine::Rectangle>()->Size().x;
  float widerSide = std::max(-left, right);  // The feet are in the middle of the slot.
  if (slotWidth <= 0 || widerSide <= slotWidth / 2) return;
  float scale = std::min(1.0f, slotWidth / (right - left));
  figure.SetLocalScale(figure.LocalScale().y * scale);
  figure.SetLocalX(-(left + right) / 2 * scale);  // Centres the figure in the slot.
}

void SummonerStage::InsertFigure(Ref<Object> figure) {
  if (LoadingWheel) LoadingWheel->SetActive(false);
  // Listeners are waiting for this event, even if the figure couldn't be loaded.
  if (!figure) return Arrived();
  FigureSlot->Owner()->SetActive(true);
  // Undress the figure first. If it was last used in a battle, it may still be wearing a hat, which would affect the
  // size it is shown at.
  if (auto clothes = figure->Get<Vis::CustomVisualDataContainer>()) clothes->ClearVisuals();
  Ref<Engine::Canvas> canvas = Owner()->FindInParents<Engine::Canvas>();
  Ref<Engine::Canvas> sortingCanvas = canvas ? canvas->SortingCanvas() : nullptr;
  constexpr bool destroyOld = true;
  FigureSlot->InsertSprite(figure, destroyOld, (sortingCanvas ? sortingCanvas->Order : 0) + WindowOrderOffset,
                           /*uiMaskName*/ "UI", sortingCanvas ? NameOf(sortingCanvas->Layer) : "UI");
  FitWidth(*FigureSlot->Owner(), *figure);
  FigureSlot->OnSpriteClick.Add(this, [this](Lib::Ui::UiSprite&) { PlayCast(); });
  isLoaded = true;
  ApplyCustomisation();
  FadeIn();
  Arrived();
}

void SummonerStage::ApplyCustomisation() {
  Ref<Vis::CustomVisualDataContainer> clothes = Figure() ? Figure()->Get<Vis::CustomVisualDataContainer>() : nullptr;
  if (!clothes) return;
  // Don't use bodyId: if that body doesn't exist, another one was loaded, which has its own default clothes.
  const std::string& body = Figure()->Name;
  const Usr::User* player = Game().User.Get();
  constexpr bool isEnemy = true;  // Selects the default clothes.
  if (otherPlayersLook) clothes->SetCustomisations(otherPlayersLook->SpriteOptions, body, isEnemy);
  else if (player) clothes->SetCustomisations(player->Profile.Customization.SpriteOptions, body, !isEnemy);
}

void SummonerStage::FadeIn() {
  Ref<Object> figure = FigureSlot->SpriteObj();
  if (!figure) return;
  Kelvar::SetAlpha(figure, 0, /*includeInactive*/ true);  // The animation doesn't start until the next frame.
  Engine::Animate(figure.Get(), 0.25f,
                  [figure](float progress) { Kelvar::SetAlpha(figure, progress, /*includeInactive*/ true); });
}

void SummonerStage::PlayCast() {
  Ref<Engine::Animator> animator = FigureSlot->SpriteAnimator();
  if (animator && animator->IsInState("Idle")) animator->Trigger(Engine::Random.Int(2) ? "Cast" : "Summon");
}

}  // namespace App::Ui
