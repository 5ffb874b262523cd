#pragma once

#include <optional>
#include <string>

#include "base/event.h"
#include "data/user_info.h"
#include "engine/core/coroutine.h"
#include "ui/ui_sprite.h"

namespace App::Ui {

// Shows a summoner in a window, with the same body as in a battle. The summoner can be the player's own or another
// player's, and waves its staff when tapped.
class SummonerStage final : public Engine::Component {
public:
  // Added to the sorting order of the canvas. Anything in front of the summoner needs a higher order.
  static constexpr int WindowOrderOffset = 60;

  Ref<Lib::Ui::UiSprite> FigureSlot;  // Defaults to the UiSprite on the same object.
  Ref<Engine::Object> LoadingWheel;   // Visible until the summoner has loaded.
  FIELDS(FigureSlot, LoadingWheel)
  ::Event<> Arrived;

  // Loads and shows the summoner with this body after `delay` seconds. A new call cancels the previous one.
  void Show(const std::string& bodyId, float delay = 0);
  void ShowPlayer(float delay = 0);  // Also follows later changes to the player's look.
  void ShowOtherPlayer(const Usr::Data::CustomizationConfig& look);
  void ApplyCustomisation();  // Shows the latest clothes. After ShowPlayer, this happens automatically.
  const std::string& BodyId() const { return bodyId; }
  Ref<Engine::Object> Figure() const { return isLoaded ? FigureSlot->SpriteObj() : nullptr; }
  void PlayCast();
  void FadeIn();

  void Created() override;

private:
  void OnVisualChanged() { RefreshPlayer(0); }
  void RefreshPlayer(float delay);
  Engine::Coroutine LoadFigure(std::string body, float delay, int request);
  void InsertFigure(Ref<Engine::Object> figure);

  std::string bodyId;
  std::optional<Usr::Data::CustomizationConfig> otherPlayersLook;  // Unset if the player's own look is shown.
  int lastRequest = 0;
  bool isLoaded = false;
};

}  // namespace App::Ui
