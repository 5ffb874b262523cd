#include "battle/effects/blast_effect.h"

#include <algorithm>
#include <cmath>

#include "battle/effects/effect_manager.h"
#include "battle/view/battle_env.h"
#include "battle/view/speech_bubble.h"
#include "engine/core/frame_time.h"
#include "engine/core/world.h"
#include "engine/draw/world_text.h"
#include "figure/defs.h"
#include "figure/visual.h"
#include "ui/text_ext.h"

namespace App::Vis {

// Keeps looking for damaged bodies for a moment, because units can lose health slightly before or after the visible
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
    // A body can be drawn at an offset from its position in the simulation. Use whichever position is closer.
    float distance =
        std::min(std::abs(body->Position - centerX), std::abs(body->Position + body->LaneOffset() - centerX));
    bool wasThrown = std::ranges::find(thrownBodyIds, body->Id) != thrownBodyIds.end();
    if (!isAffected || distance > maxDistance || wasThrown) continue;
    thrownBodyIds.push_back(body->Id);
    body->Throw(Height, centerX);
  }
}

// Returns whether the body has just run past an opponent.
static bool HasPassedOpponent(const BaseEffect& effect) {
  constexpr float maxDistance = 0.9f;
  Ref<Visual> runner = effect.AttachedBody();
  if (!runner || runner->AnimatorTrigger != Defs::Triggers::Move) return false;
  float direction = runner->ColorSide() == Battle::CombatSide::Player ? 1 : -1;
  return std::ranges::any_of(effect.Manager().Fighters(), [&](const Ref<Visual>& body) {
    float distance = (runner->Position - body->Position) * direction;
    return body->Type == VisType::Unit && body->ColorSide() != runner->ColorSide() && !body->IsDead() && distance > 0 &&
           distance < maxDistance;
  });
}

void WordEffect::Run(BaseEffect& effect) {
  Hide();
  isWaiting = ShouldWaitForPass;
  if (!isWaiting) Show(effect, 0);
}

void WordEffect::Hide() {
  isShown = false;
  Owner()->FindInChildren<Engine::WorldText>(Engine::Include::Inactive)->Owner()->SetActive(false);
}

void WordEffect::Show(BaseEffect& effect, float elapsed) {
  isWaiting = false;
  startTime = elapsed;
  // Always show what a summoner shouts, because it explains why the attackers are thrown back. Hide all other words, so
  // that players notice it.
  Ref<Visual> speaker = effect.AttachedBody();
  isSummonerShouting = Bubble && speaker && speaker->Type == VisType::Character;
  if (isSummonerShouting) {
    for (const Ref<WordEffect>& word : Engine::World::Current().GetAll<WordEffect>()) word->Hide();
  }
  isShown = effect.Manager().TryStartWordEffect(/*isImportant*/ isSummonerShouting);
  if (!isShown) return;
  Ref<Engine::WorldText> label = Owner()->FindInChildren<Engine::WorldText>(Engine::Include::Inactive);
  label->Owner()->SetActive(true);
  label->Value = Lib::Ui::Translate(Text);
  if (!Bubble) return;
  constexpr float margin = 0.5f;
  Bubble->Size = {label->TextSize().x + margin, Bubble->Sprite->Size().y};
}

// Animates the word. The word isn't mirrored or scaled with the effect, and stays between the left and right edges of
// the view.
void WordEffect::Update(BaseEffect& effect, float elapsed) {
  constexpr float popTime = 0.15f, fadeTime = 0.2f;
  const float visibleTime = isSummonerShouting ? 1.8f : Bubble ? 1.2f : 0.65f;
  constexpr float popScale = 1.4f, tilt = 6;
  if (isWaiting && HasPassedOpponent(effect)) {
    // The summoners' speech bubbles are at the same height, so don't cover them.
    bool isSummonerTalking = bool(Engine::World::Current().Get<BattleSpeechBubble>());
    if (!isSummonerTalking) Show(effect, elapsed);
  }
  if (!isShown) return;
  elapsed -= startTime;
  Ref<Engine::WorldText> label = Owner()->FindInChildren<Engine::WorldText>(Engine::Include::Inactive);
  Vector3 parentScale = label->Owner()->Parent()->Scale();
  if (parentScale.x == 0 || parentScale.y == 0) return;
  float scale = elapsed < popTime ? Lerp(popScale, 1.f, elapsed / popTime) : 1;
  label->Owner()->SetLocalScale({scale / parentScale.x, scale / parentScale.y, 1});
  label->Owner()->SetRotation(Bubble ? 0 : tilt);
  Ref<Engine::Camera> camera = ScreenEffects::FindCamera(effect.Manager().CurrentEnv());
  if (camera) {
    Rect view = camera->View();
    float halfWidth = 0.75f * label->TextSize().x;  // Wide enough even while the word is enlarged by popScale.
    float minX = view.x + halfWidth;
    const float pauseButton = Bubble ? 0.07f * view.width : 0;  // The button covers the upper right corner.
    float maxX = std::max(minX, view.x + view.width - pauseButton - halfWidth);
    label->Owner()->SetX(std::clamp(label->Owner()->Parent()->Position().x, minX, maxX));
    if (Bubble) PlaceBubble(effect, view);
  }
  label->Color.a = std::clamp(1 - ((elapsed - visibleTime) / fadeTime), 0.f, 1.f);
  for (const Ref<Engine::SpriteRenderer>& part : label->Owner()->FindAllInChildren<Engine::SpriteRenderer>())
    part->Color.a = label->Color.a;
  if (label->Color.a == 0) label->Owner()->SetActive(false);
}

// Puts the bubble above the heads of all normal-sized units, so that it doesn't cover them, but below the summoners'
// health bars at the top of the screen. Its tail reaches down to the speaker.
void WordEffect::PlaceBubble(const BaseEffect& effect, const Rect& view) {
  constexpr float unitHeight = 1.7f, minTailLength = 0.3f;
  constexpr float topBarHeight = 0.12f;  // As a fraction of the screen height.
  Engine::Object& text = *Bubble->Owner()->Parent();
  float headY = text.Parent()->Position().y, bottomY = headY + minTailLength;
  if (Ref<BattleEnv> env = effect.Manager().CurrentEnv()) {
    float farEdgeY = env->Offset01ToPosY(0);
    bottomY = std::max(bottomY, farEdgeY + unitHeight);
  }
  bottomY = std::min(bottomY, view.Max().y - (topBarHeight * view.height) - Bubble->Size.y);
  text.SetY(bottomY + Bubble->Size.y / 2);

  constexpr float border = 0.08f;  // The tail overlaps the bubble by this much, to hide the border between them.
  float tipY = std::min(headY, bottomY - minTailLength), tailLength = bottomY + border - tipY;
  Tail->Size = {Tail->Sprite->Size().x, tailLength};
  constexpr float corner = 0.4f;  // Keeps the tail away from the bubble's rounded corners.
  float maxOffset = std::max(0.f, Bubble->Size.x / 2 - corner), bubbleX = text.Position().x;
  float tailX = std::clamp(text.Parent()->Position().x, bubbleX - maxOffset, bubbleX + maxOffset);
  Tail->Owner()->SetPosition({tailX, tipY + tailLength / 2, 0});
}

void WalkEffect::Created() {
  particles = Owner()->FindAllInChildren<Engine::ParticleSystem>(Engine::Include::Inactive);
}

void WalkEffect::Update(BaseEffect& effect, float) {
  Ref<Visual> body = effect.AttachedBody();
  bool isWalking = body && !body->IsFrozen() && body->AnimatorTrigger == Defs::Triggers::Move;
  for (const Ref<Engine::ParticleSystem>& part : particles) part->IsEmitting = isWalking;
}

}  // namespace App::Vis
