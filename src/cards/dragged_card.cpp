#include "cards/dragged_card.h"

#include <algorithm>

#include "engine/core/frame_time.h"
#include "engine/core/templates.h"
#include "engine/core/tween.h"
#include "engine/core/world.h"

namespace App::Ui {

constexpr float Width = 300;  // The card grows to this width.
constexpr float GrowTime = 0.12f;
constexpr float MaxTilt = 9;          // In degrees.
constexpr float TiltPerSpeed = 1.2f;  // Degrees for each world unit per second.
constexpr float TiltRate = 12;        // Higher values make the card reach its tilt faster.

void DraggedCard::Created() {
  face = Get<CardView>()->CardButton->Owner();
  Get<CardController>()->ShowCardCounter(false);
  float currentWidth = CardView::Size.x * Owner()->LocalScale().x;
  Engine::ScaleTo(face, Vector3(1, 1, 1) * (Width / currentWidth), GrowTime)->With(Engine::Ease::OutBack);
  lastX = Owner()->Position().x;
  trail = Engine::Instantiate(
      Engine::World::Current().Templates.Load("Prefabs/Ui/Components/Menu/MainFrame/Components/CardTrail"), Owner());
}

void DraggedCard::Frame() {
  float x = Owner()->Position().x;
  float frameTime = std::max(Engine::Time.Step, 0.001f);  // Avoids a division by 0.
  float targetTilt = std::clamp((lastX - x) / frameTime * TiltPerSpeed, -MaxTilt, MaxTilt);
  float tilt = face->LocalRotation();
  face->SetLocalRotation(tilt + (targetTilt - tilt) * std::min(1.f, frameTime * TiltRate));
  lastX = x;
}

void DraggedCard::Destroyed() {
  if (trail) trail->Destroy();
}

}  // namespace App::Ui
