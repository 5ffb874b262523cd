#pragma once

#include <optional>
#include <string>

#include "base/event.h"
#include "data/user_info.h"
#include "engine/core/coroutine.h"
#include "ui/ui_sprite.h"

namespace App::Ui {

// Where a summoner stands in a window as in a battle: the player as they are dressed, or somebody else. A tap makes
// them wave their staff.
class SummonerStage final : public Engine::Component {
public:
  static constexpr int WindowOrderOffset = 60;  // The figure's order. What has to lie on it needs more.

  Ref<Lib::Ui::UiSprite> FigureSlot;  // Its own, unless the template says otherwise.
  Ref<Engine::Object> LoadingWheel;   // Seen until they come.
  FIELDS(FigureSlot, LoadingWheel)
  ::Event<> Arrived;

  void Show(const std::string& bodyId, float delay = 0);  // In seconds. Whoever was asked for last comes.
  void ShowPlayer(float delay = 0);                       // Now and after each change of their look.
  void ShowOtherPlayer(const Usr::Data::CustomizationConfig& look);
  void ApplyCustomisation();  // After the player's look has changed.
  const std::string& BodyId() const { return bodyId; }
  Ref<Engine::Object> Figure() const { return isLoaded ? FigureSlot->SpriteObj() : nullptr; }
  void PlayCast();
  void FadeIn();

  void Created() override;

private:
  void OnVisualChanged() { RefreshPlayer(0); }
  void RefreshPlayer(float delay);
  Engine::Coroutine Load(std::string body, float delay, int number);
  void Insert(Ref<Engine::Object> figure);

  std::string bodyId;
  std::optional<Usr::Data::CustomizationConfig> other;  // None is the player.
  int lastRequest = 0;
  bool isLoaded = false;
};

}  // namespace App::Ui
