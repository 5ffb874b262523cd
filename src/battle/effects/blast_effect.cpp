#include "battle/effects/blast_effect.h"

#include <algorithm>
#include <cmath>

#include "battle/effects/effect_manager.h"
#include "engine/core/frame_time.h"
#include "engine/draw/world_text.h"
#include "figure/visual.h"
#include "ui/text_ext.h"

namespace App::Vis {

// Looks for damaged bodies for a moment, because units can lose their health a little before or after the visible
// explosion.
void BlastEffect::Update(BaseEffect& effect, float elapsed) {
  constexpr float maxTimeBefore = 0.05f, maxTimeAfter = 0.15f;
  float sinceExplosion = elapsed - Start;
  if (sinceExplosion < 0 || sinceExplosion > maxTimeAfter) return;
  float centerX = Owner()->Position().x, maxDistance = Reach * std::abs(Owner()->Scale().x);
  for (const Ref<Visual>& body : effect.Manager().Fighters()) {
    bool wasHurt = body->TimeSinceHurt() <= sinceExplosion + maxTimeBefore;
    bool isOtherFighter = !body->IsDead() && body != effect.AttachedBody();
    bool isAffected = IsForAll ? isOtherFighter : wasHurt;
    // Bodies can be drawn beside their position in the simulation. It is enough if one of the two is in range.
    float distance =
        std::min(std::abs(body->Position - centerX), std::abs(body->Position + body->LaneOffset() - centerX));
    bool wasThrown = std::ranges::find(thrownBodyIds, body->Id) != thrownBodyIds.end();
    if (!isAffected || distance > maxDistance || wasThrown) continue;
    thrownBodyIds.push_back(body->Id);
    body->Throw(Height, centerX);
  }
}

void WordEffect::Run(BaseEffect& effect) {
  Ref<Engine::WorldText> label = Owner()->FindInChildren<Engine::WorldText>(Engine::Include::Inactive);
  isShown = effect.Manager().TryStartWordEffect();
  label->Owner()->SetActive(isShown);
  if (isShown) label->Value = Lib::Ui::Translate(Text);
}

// The word is never mirrored or scaled together with the effect, and doesn't leave the view at the sides.
void WordEffect::Update(BaseEffect& effect, float elapsed) {
  constexpr float popTime = 0.15f, visibleTime = 0.65f, fadeTime = 0.2f;
  constexpr float popScale = 1.4f, tilt = 6;
  if (!isShown) return;
  Ref<Engine::WorldText> label = Owner()->FindInChildren<Engine::WorldText>(Engine::Include::Inactive);
  Vector3 parentScale = label->Owner()->Parent()->Scale();
  if (parentScale.x == 0 || parentScale.y == 0) return;
  float scale = elapsed < popTime ? Lerp(popScale, 1.f, elapsed / popTime) : 1;
  label->Owner()->SetLocalScale({scale / parentScale.x, scale / parentScale.y, 1});
  label->Owner()->SetRotation(tilt);
  Ref<Engine::Camera> camera = ScreenEffects::FindCamera(effect.Manager().CurrentEnv());
  if (camera) {
    Rect view = camera->View();
    float halfWidth = 0.75f * label->TextSize().x;  // Enough even while the word is enlarged by popScale.
    float minX = view.x + halfWidth;
    float maxX = std::max(minX, view.x + view.width - halfWidth);
    label->Owner()->SetX(std::clamp(label->Owner()->Parent()->Position().x, minX, maxX));
  }
  label->Color.a = std::clamp(1 - ((elapsed - visibleTime) / fadeTime), 0.f, 1.f);
}

}  // namespace App::Vis
