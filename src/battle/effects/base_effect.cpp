#include "battle/effects/base_effect.h"

#include <algorithm>
#include <cmath>

#include "battle/effects/effect_manager.h"
#include "engine/core/world.h"
#include "engine/draw/particles.h"
#include "figure/placement.h"
#include "figure/props.h"
#include "figure/visual.h"

namespace App::Vis {

using namespace Engine;
using Engine::Object;

// ---------- Points

void PointFollower::UpdatePosition(const BaseEffect& effect) {
  auto pointOf = [&](std::string_view name) -> Ref<Object> {
    constexpr std::string_view others = "other:";
    bool isOthers = name.starts_with(others);
    if (isOthers) name.remove_prefix(others.size());
    Ref<Visual> body = isOthers ? effect.Other() : effect.AttachedBody();
    return body ? body->Poi(name) : nullptr;
  };
  Ref<Object> from = pointOf(Point), around = Owner()->Parent();
  if (!from) return;
  Vector3 at = around->ToLocal(from->Position());
  if (Ref<Object> to = To.empty() ? nullptr : pointOf(To)) {
    at = Lerp(at, around->ToLocal(to->Position()), Progress) + Vector3(0, 4 * Progress * (1 - Progress) * Arc);
  }
  at.z = 0;
  if (at != Owner()->LocalPosition()) Owner()->SetLocalPosition(at);
}

// ---------- Before it runs

void BaseEffect::Created() {
  Object& object = *Owner();
  for (const Ref<Renderer>& part : object.FindAllInChildren<Renderer>(Include::Inactive)) {
    auto* sprite = Cast<SpriteRenderer>(part.Get());
    auto* particles = Cast<ParticleSystem>(part.Get());
    Vector3 scale = part->Owner()->LocalScale();
    parts.push_back({part, part->Order, part->Layer, sprite ? sprite->Color : Color(),
                     particles && particles->IsEmitting, std::abs(scale.y) < 0.6f * std::abs(scale.x)});
  }
  clips = object.FindAllInChildren<ClipPlayer>(Include::Inactive);
  points = object.FindAllInChildren<PointFollower>(Include::Inactive);
  components = object.FindAllInChildren<EffectComponent>(Include::Inactive);
  size = object.LocalScale();
  initialRotation = object.LocalRotation();
  if (Ref<PoiList> own = Get<PoiList>()) Point = own->PoiName;
}

void BaseEffect::AttachTo(Visual& body, Ref<Visual> whom, bool withLife) {
  attachedBody = &body;
  attachedBodyId = body.Id;
  other = whom;
  shouldEndOnDeath = withLife;
}

void BaseEffect::PlaceOn(Object& point) {
  Owner()->SetParent(&point, KeepTransform::Local);
  Owner()->SetLocalPosition({});
  Owner()->SetLocalScale(size);
}

void BaseEffect::PlaceAt(Vector3 position, bool mirrored) {
  Owner()->SetParent(nullptr, KeepTransform::Local);
  Owner()->SetLocalScale({mirrored ? -size.x : size.x, size.y, size.z});
  Owner()->SetLocalPosition(position);
}

void BaseEffect::Scale(float x, float y) {
  Vector3 now = Owner()->LocalScale();
  Owner()->SetLocalScale({now.x * x, now.y * y, now.z});
}

// Relative to the world, because the body can have any size.
void BaseEffect::SetRange(float range) {
  if (range <= 0) return;
  for (const Ref<RangeEffectModificator>& ring : Owner()->FindAllInChildren<RangeEffectModificator>(Include::Inactive))
    ring->SetMultiplier(2 * range);
  if (Range <= 0) return;
  float factor = range / Range / std::abs(Owner()->Scale().x);
  Scale(factor, factor);
}

void BaseEffect::SetOrder(int behindThat, int beforeThat, SortingLayer onLayer) {
  backOrder = behindThat;
  frontOrder = beforeThat;
  layer = onLayer;
  for (const Part& part : parts) {
    if (!part.Renderer) continue;
    part.Renderer->Order = part.Order + (part.Order >= 0 ? frontOrder : part.IsFlat ? GroundOrder : backOrder);
    part.Renderer->Layer = part.Layer == SortingLayer::Default ? layer : part.Layer;
  }
}

void BaseEffect::SetTint(Color color) {
  for (const Part& part : parts) {
    if (auto* sprite = part.Renderer ? Cast<SpriteRenderer>(part.Renderer.Get()) : nullptr)
      sprite->Color = color * part.Tint;
  }
}

void BaseEffect::SetLevel(int level) {
  for (int i = 0; i < int(Levels.size()); i++) Levels[size_t(i)]->SetActive(level >= i + 2);
}

// ---------- While it runs

void BaseEffect::Run(EffectManager& by) {
  manager = &by;
  useCount++;
  isFinishing = false;
  Show();
}

void BaseEffect::Show() {
  seconds = 0;
  soundsPlayed = 0;
  for (const Part& part : parts) {  // A dead body stops all its particles, so restore them when the effect is reused.
    if (auto* particles = part.Renderer ? Cast<ParticleSystem>(part.Renderer.Get()) : nullptr)
      particles->IsEmitting = part.IsEmitting;
  }
  if (BeginPart) BeginPart->SetActive(true);
  if (LoopPart) LoopPart->SetActive(true);
  if (EndPart) EndPart->SetActive(false);
  Activate();
  for (const Ref<EffectComponent>& aspect : components) aspect->Run(*this);
}

void BaseEffect::Activate() {
  for (const Ref<PointFollower>& point : points) {
    point->Progress = 0;  // Reset in case the effect is reused.
    point->UpdatePosition(*this);
  }
  Owner()->SetActive(true);
}

bool BaseEffect::HasLostBody() const {
  return attachedBody.IsExpired() ||
         (attachedBody && (!attachedBody->IsActive() || attachedBody->Id != attachedBodyId));
}

void BaseEffect::Update(float step) {
  bool isNew = seconds == 0, isBlast = !isLooped && !LoopPart;
  // A death can start an explosion, which has to go on.
  if (isNew && isBlast && attachedBody && attachedBody->IsDead()) shouldEndOnDeath = false;
  if (isFinishing) {
    seconds += step * speed;
    return;
  }
  bool isDead = shouldEndOnDeath && attachedBody && attachedBody->IsDead();
  // Lasting effects only appear when the unit has arrived, and not at all if it is dead.
  bool isUnseen = isNew && LoopPart && attachedBody && (isDead || attachedBody->IsArriving());
  if (isUnseen) Owner()->SetActive(false);
  if (isDead || HasLostBody()) return Finish();
  if (isUnseen) return;
  if (!Owner()->IsActiveSelf()) Activate();
  seconds += step * speed;
  if (Duration > 0 && seconds >= Duration) {
    if (!isLooped) return Finish();
    Owner()->SetActive(false);
    Show();
  }
  for (; soundsPlayed < Sounds.size() && Sounds[soundsPlayed].Time <= seconds; soundsPlayed++) {
    manager->PlaySound(Sounds[soundsPlayed].Clips);
  }
  for (const Ref<PointFollower>& point : points) point->UpdatePosition(*this);
  for (const Ref<EffectComponent>& aspect : components) aspect->Update(*this, seconds);
}

void BaseEffect::Finish() {
  if (isFinishing) return;
  isFinishing = true;
  seconds = 0;
  if (BeginPart) BeginPart->SetActive(false);
  if (LoopPart) LoopPart->SetActive(false);
  if (EndPart) EndPart->SetActive(true);
  for (const Ref<EffectComponent>& aspect : components) aspect->Finish(*this);
}

bool BaseEffect::IsOver() const { return isFinishing && (!EndPart || seconds >= EndDuration || HasLostBody()); }

void BaseEffect::Deactivate() {
  Owner()->SetActive(false);
  Owner()->SetLocalRotation(initialRotation);
  SetTint({});
  SetSpeed(1);
  attachedBody = other = nullptr;
  shouldEndOnDeath = isLooped = false;
  id.clear();
}

void BaseEffect::SetSpeed(float to) {
  speed = to;
  for (const Ref<ClipPlayer>& clip : clips) clip->Speed = to;
  for (const Part& part : parts) {
    if (auto* particles = part.Renderer ? Cast<ParticleSystem>(part.Renderer.Get()) : nullptr)
      particles->TimeScale = to;
  }
}

}  // namespace App::Vis
