#include "battle/effects/base_effect.h"

#include <fmt/format.h>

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

// ---------- Attachment points

void PointFollower::UpdatePosition(const BaseEffect& effect) {
  auto findPoint = [&](std::string_view name) -> Ref<Object> {
    constexpr std::string_view prefix = "other:";
    bool isOther = name.starts_with(prefix);
    if (isOther) name.remove_prefix(prefix.size());
    Ref<Visual> body = isOther ? effect.Other() : effect.AttachedBody();
    return body ? body->Poi(name) : nullptr;
  };
  Ref<Object> startPoint = findPoint(Point), parent = Owner()->Parent();
  if (!startPoint) return;
  Vector3 position = parent->ToLocal(startPoint->Position());
  if (Ref<Object> endPoint = To.empty() ? nullptr : findPoint(To)) {
    float height = 4 * Progress * (1 - Progress) * Arc;  // A parabola that peaks in the middle of the flight.
    position = Lerp(position, parent->ToLocal(endPoint->Position()), Progress) + Vector3(0, height);
  }
  position.z = 0;
  if (position != Owner()->LocalPosition()) Owner()->SetLocalPosition(position);
}

// ---------- Preparing the effect

void BaseEffect::Created() {
  Object& object = *Owner();
  for (const Ref<Renderer>& part : object.FindAllInChildren<Renderer>(Include::Inactive)) {
    auto* sprite = Cast<SpriteRenderer>(part.Get());
    auto* particles = Cast<ParticleSystem>(part.Get());
    Vector3 scale = part->Owner()->LocalScale();
    bool isFlat = std::abs(scale.y) < 0.6f * std::abs(scale.x);  // For example, a ring or a puddle on the ground.
    parts.push_back(
        {part, part->Order, part->Layer, sprite ? sprite->Color : Color(), particles && particles->IsEmitting, isFlat});
  }
  clips = object.FindAllInChildren<ClipPlayer>(Include::Inactive);
  points = object.FindAllInChildren<PointFollower>(Include::Inactive);
  components = object.FindAllInChildren<EffectComponent>(Include::Inactive);
  size = object.LocalScale();
  initialRotation = object.LocalRotation();
  if (Ref<PoiList> poiList = Get<PoiList>()) Point = poiList->PoiName;
}

void BaseEffect::AttachTo(Visual& body, Ref<Visual> otherBody, bool endsOnDeath) {
  attachedBody = &body;
  attachedBodyId = body.Id;
  other = otherBody;
  shouldEndOnDeath = endsOnDeath;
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

void BaseEffect::Scale(float factorX, float factorY) {
  Vector3 scale = Owner()->LocalScale();
  Owner()->SetLocalScale({scale.x * factorX, scale.y * factorY, scale.z});
}

// Scales the effect to this range, in world units, regardless of the size of the body it's attached to.
void BaseEffect::SetRange(float range) {
  if (range <= 0) return;
  float diameter = 2 * range;
  for (const Ref<RangeEffectModificator>& part : Owner()->FindAllInChildren<RangeEffectModificator>(Include::Inactive))
    part->SetMultiplier(diameter);
  float drawnRange = Range;
  if (drawnRange <= 0) return;  // Only the rings above depend on the range.
  float factor = range / drawnRange / std::abs(Owner()->Scale().x);
  Scale(factor, factor);
}

void BaseEffect::SetOrder(int back, int front, SortingLayer sortingLayer) {
  backOrder = back;
  frontOrder = front;
  layer = sortingLayer;
  for (const Part& part : parts) {
    if (!part.Renderer) continue;
    // Parts with a negative order are behind the body, and others in front of it.
    int orderOffset = frontOrder;
    if (FrontLayer) orderOffset = AboveUnitsOrder;
    else if (part.Order < 0) orderOffset = part.IsFlat ? GroundOrder : backOrder;
    part.Renderer->Order = part.Order + orderOffset;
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
  constexpr int firstLevelWithPart = 2;
  for (int i = 0; i < int(Levels.size()); i++) Levels[size_t(i)]->SetActive(level >= firstLevelWithPart + i);
}

// ---------- Running the effect

void BaseEffect::Run(EffectManager& effectManager) {
  manager = &effectManager;
  useCount++;
  isFinishing = false;
  if (IgnoreFlip && Owner()->Scale().x < 0) Scale(-1, 1);
  Show();
}

// Restores the effect's particle systems, because a dying body stops all particle systems attached to it.
void BaseEffect::RestoreParticles() {
  for (const Part& part : parts) {
    if (auto* particles = part.Renderer ? Cast<ParticleSystem>(part.Renderer.Get()) : nullptr)
      particles->IsEmitting = part.IsEmitting;
  }
}

void BaseEffect::Show() {
  elapsed = 0;
  soundsPlayed = 0;
  RestoreParticles();  // If the effect is reused, its previous body may have stopped the particles.
  if (BeginPart) BeginPart->SetActive(true);
  if (LoopPart) LoopPart->SetActive(true);
  if (EndPart) EndPart->SetActive(false);
  Activate();
  for (const Ref<EffectComponent>& component : components) component->Run(*this);
}

void BaseEffect::Activate() {
  for (const Ref<PointFollower>& point : points) {
    point->Progress = 0;  // Reset in case the effect is reused.
    point->UpdatePosition(*this);
  }
  Owner()->SetActive(true);
}

// Returns true if the body or effect that this effect belongs to has been destroyed, or has returned to its pool and
// may be in use again.
bool BaseEffect::HasLostParent() const {
  bool hasLostBody =
      attachedBody.IsExpired() || (attachedBody && (!attachedBody->IsActive() || attachedBody->Id != attachedBodyId));
  bool hasLostEffect =
      parentEffect.IsExpired() ||
      (parentEffect && (!parentEffect->Owner()->IsActiveSelf() || parentEffect->useCount != parentUseCount));
  return hasLostBody || hasLostEffect;
}

void BaseEffect::Update(float step) {
  if (isFinishing) {  // Finish() has already replaced BeginPart and LoopPart with EndPart.
    elapsed += step * speed;
    return;
  }
  bool isNew = elapsed == 0, isTimed = !isLooped && !LoopPart;
  // Effects that start when the unit dies, such as explosions, have to continue after its death.
  if (isNew && isTimed && attachedBody && attachedBody->IsDead()) {
    shouldEndOnDeath = false;
    RestoreParticles();
  }
  bool isDead = shouldEndOnDeath && attachedBody && attachedBody->IsDead();
  // Effects with a LoopPart don't appear until the unit has arrived. If they end when the unit dies and it's already
  // dead, they don't appear at all.
  bool isTooEarly = isNew && LoopPart && attachedBody && (isDead || attachedBody->IsArriving());
  if (isTooEarly) Owner()->SetActive(false);
  if (isDead || HasLostParent()) return Finish();
  if (isTooEarly) return;
  if (!Owner()->IsActiveSelf()) Activate();
  elapsed += step * speed;
  if (Duration > 0 && elapsed >= Duration) {
    if (!isLooped) return Finish();
    // Start the next loop. Animation clips start over when their object is activated again.
    Owner()->SetActive(false);
    Show();
  }
  while (soundsPlayed < Sounds.size() && Sounds[soundsPlayed].Time <= elapsed) {
    manager->PlaySound(Sounds[soundsPlayed].Clips);
    soundsPlayed++;
  }
  for (const Ref<PointFollower>& point : points) point->UpdatePosition(*this);
  for (const Ref<EffectComponent>& component : components) component->Update(*this, elapsed);
}

void BaseEffect::Finish() {
  if (isFinishing) return;
  isFinishing = true;
  elapsed = 0;
  if (BeginPart) BeginPart->SetActive(false);
  if (LoopPart) LoopPart->SetActive(false);
  if (EndPart) EndPart->SetActive(true);
  for (const Ref<EffectComponent>& component : components) component->Finish(*this);
}

bool BaseEffect::IsOver() const { return isFinishing && (!EndPart || elapsed >= EndDuration || HasLostParent()); }

void BaseEffect::Deactivate() {
  Owner()->SetActive(false);
  Owner()->SetLocalRotation(initialRotation);
  SetTint({});
  SetSpeed(1);
  attachedBody = other = nullptr;
  parentEffect = nullptr;
  shouldEndOnDeath = isLooped = false;
  id.clear();
}

void BaseEffect::SetSpeed(float newSpeed) {
  speed = newSpeed;
  for (const Ref<ClipPlayer>& clip : clips) clip->Speed = newSpeed;
  for (const Part& part : parts) {
    if (auto* particles = part.Renderer ? Cast<ParticleSystem>(part.Renderer.Get()) : nullptr)
      particles->TimeScale = newSpeed;
  }
}

// ---------- Events from the effect's animation clips

namespace {

// Derives the ID of an effect from its cause, so that the event that ends the effect uses the same ID as the event that
// started it.
std::string SubEffectId(std::string_view reason, const ClipEvent& event, const BaseEffect& parent) {
  return fmt::format("{}{}{}", reason, event.Asset, parent.Owner()->Id);
}
std::string TrailId(const ClipEvent& event, const BaseEffect& parent) {
  return SubEffectId("TrailEffect" + event.Text, event, parent);
}

}  // namespace

void BaseEffect::OnStartEffectEvent(const ClipEvent& event) {
  StartSubEffect(event, SubEffectId(event.Clip, event, *this), /*worldSpace*/ event.Number == 1);
}
void BaseEffect::OnEndEffectEvent(const ClipEvent& event) { manager->Cancel(SubEffectId(event.Clip, event, *this)); }
void BaseEffect::OnTrailEffectStart(const ClipEvent& event) {
  StartSubEffect(event, TrailId(event, *this), /*worldSpace*/ false);
}
void BaseEffect::OnTrailEffectEnd(const ClipEvent& event) { manager->Cancel(TrailId(event, *this)); }

void BaseEffect::StartSubEffect(const ClipEvent& event, std::string_view subEffectId, bool worldSpace) {
  Ref<BaseEffect> effect = manager->Take(World::Current().Templates.Load(event.Asset));
  if (!effect) return;
  Ref<Object> point = event.Text.empty() ? Owner() : Owner()->Find(event.Text);
  if (!point) World::Current().ReportProblem(fmt::format("The effect {} has no child \"{}\"", Name(), event.Text));
  effect->PlaceOn(point ? *point : *Owner());
  effect->Scale(event.Value != 0 ? event.Value : 1, 1);
  effect->CopyOrder(*this);
  effect->SetId(subEffectId);
  if (attachedBody) effect->AttachTo(*attachedBody, other, /*endsOnDeath*/ false);
  if (worldSpace || effect->WorldSpace) {
    effect->Owner()->SetParent(nullptr);
  } else {
    effect->parentEffect = this;
    effect->parentUseCount = useCount;
  }
  manager->Run(*effect);
}

}  // namespace App::Vis
