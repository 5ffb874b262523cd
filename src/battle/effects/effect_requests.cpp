// The part of EffectManager that decides which effect is shown, on which body, where and at what size.
#include <algorithm>
#include <climits>
#include <utility>

#include <fmt/format.h>

#include "base/text.h"
#include "battle/effects/effect_manager.h"
#include "battle/sim/stats.h"
#include "battle/view/battle_env.h"
#include "engine/core/coroutine.h"
#include "engine/core/frame_time.h"
#include "engine/core/random.h"
#include "engine/core/world.h"
#include "engine/draw/world_text.h"
#include "figure/defs.h"
#include "figure/projectile_visual.h"
#include "figure/prototype.h"
#include "motion/visual_utils.h"
#include "res/text_manager.h"
#include "ui/ui_manager.h"

namespace App::Vis {

using Battle::CombatSide;
using Engine::Object;
using Lib::Vis::Utils;

namespace {

// Spells on the lane are drawn in front of all units and summoners. Only their parts with a negative order are on the
// ground.
constexpr int groundOrder = BaseEffect::GroundOrder, aboveUnitsOrder = BaseEffect::AboveUnitsOrder;

// Casts the interface to the class that implements it. This is safe, because during a visible battle, every IVisualUnit
// is a Visual.
Ref<Visual> ToVisual(IEffectManager::Body unit) { return static_cast<Visual*>(unit); }

// Returns true if an effect on the lane has to be mirrored. In their template files, effects face left, like the
// enemy's units.
bool IsMirroredFor(CombatSide side) { return side == CombatSide::Player; }
// Returns true if the attacker faces right.
bool IsMirroredFor(const Visual& attacker) { return attacker.Owner()->LocalScale().x > 0; }

Vector3 GetPointPosition(Visual& body, std::string_view name) {
  Ref<Object> point = body.Poi(name);
  return point ? point->Position() : body.Owner()->Position();
}

// Returns the body's attachment point with this name, or null. Logs a problem if the body doesn't have it.
Ref<Object> FindPoint(const BaseEffect& effect, Visual& body, std::string_view name) {
  Ref<Object> point = name.empty() ? nullptr : body.Poi(name);
  if (!point && !name.empty())
    Engine::World::Current().ReportProblem(fmt::format("The effect {} needs the point \"{}\", but {} doesn't have it",
                                                       effect.Name(), name, body.Owner()->Name));
  return point;
}

// Draws the effect's parts directly behind and directly in front of the body. The body's shadow is ignored, because it
// is on the ground.
void SetOrderAround(BaseEffect& effect, const Visual& body) {
  // SetOrder adds `backOrder` to the parts' negative orders, and `frontOrder` to all others.
  int backOrder = INT_MAX, frontOrder = INT_MIN;
  Engine::SortingLayer layer = Engine::SortingLayer::Default;
  for (const CommonSpriteData::SpriteState& sprite : body.CommonReset.Sprites) {
    if (!sprite.Renderer || Utils::WithoutShadows.IsFilteredOut(sprite.Renderer->Order)) continue;
    backOrder = std::min(backOrder, sprite.Renderer->Order);
    frontOrder = std::max(frontOrder, sprite.Renderer->Order + 1);
    layer = sprite.Renderer->Layer;
  }
  bool hasSprites = backOrder < frontOrder;
  if (hasSprites) effect.SetOrder(backOrder, frontOrder, layer);
}

// Projectiles without an impact effect of their own use the shooter's.
Ref<Object> FindImpactEffect(const Ref<Visual>& attacker) {
  if (!attacker) return nullptr;
  Ref<Object> ownEffect = attacker->Prototype ? attacker->Prototype->ImpactEffect : nullptr;
  if (ownEffect || attacker->Type != VisType::Projectile) return ownEffect;
  return FindImpactEffect(static_cast<ProjectileVisual&>(*attacker).Shooter);
}

// Returns the height at which an attack hits the receiver.
float GetImpactY(Visual& attacker, Visual& receiver) {
  if (attacker.Type != VisType::Projectile) {
    Ref<Object> point = attacker.Poi(Defs::Poi::Impact);
    // How much further back on the lane the receiver is.
    float depthDifference = receiver.Owner()->Position().y - attacker.Owner()->Position().y;
    return (point ? point->Position().y : attacker.Box().Center().y) + depthDifference;
  }
  auto& projectile = static_cast<ProjectileVisual&>(attacker);
  if (projectile.Trajectory == TrajectoryType::Beam) return projectile.PositionY();  // Beams are horizontal.
  std::string_view point = Defs::Poi::Pivot;
  if (projectile.Trajectory == TrajectoryType::Straight) point = Defs::Poi::Center;
  else if (!projectile.ImpactPoi.empty()) point = projectile.ImpactPoi;
  return GetPointPosition(receiver, point).y;
}

// A part of the lane.
struct LaneArea {
  float Center, Range;
};

// Clips the area to the space between the summoners.
LaneArea EndAtSummoners(LaneArea area, const std::vector<Ref<Visual>>& fighters) {
  constexpr float gap = 0.2f;  // Effects are drawn a little larger than their range.
  float left = area.Center - area.Range, right = area.Center + area.Range;
  for (const Ref<Visual>& body : fighters) {
    if (body->Type != VisType::Character) continue;
    float distance = (body->BoxDef.x / 2) + gap;
    if (body->Side == CombatSide::Player) left = std::max(left, body->Position + distance);
    else right = std::min(right, body->Position - distance);
  }
  bool isBehindSummoner = left >= right;
  return isBehindSummoner ? area : LaneArea{(left + right) / 2, (right - left) / 2};
}

const Engine::Animation::Clip* FindDeathClip(const Visual& body) {
  Ref<Engine::Animator> animator = body.Get<Engine::Animator>();
  if (!animator || !animator->Animation) return nullptr;
  for (const Engine::Animation::Clip& clip : animator->Animation->Clips) {
    if (Extensions::Contains(clip.Name, "death", /*anyCase*/ true)) return &clip;
  }
  return nullptr;
}

}  // namespace

// Creates an effect at an attachment point of the body. If `point` is empty, the effect's template defines the point.
// If the point has a direction, the effect is rotated to match.
Ref<BaseEffect> EffectManager::AttachEffect(Visual& body, const Ref<Object>& effectTemplate, std::string_view point,
                                            bool worldSpace, float scale) {
  Ref<BaseEffect> effect = body.IsActive() ? Take(effectTemplate) : nullptr;
  if (!effect) return nullptr;
  if (point.empty()) point = effect->Point;
  Ref<Object> parent = FindPoint(*effect, body, point);
  if (!parent) parent = body.Poi(Defs::Poi::Ground);
  if (!parent) parent = body.Owner();
  effect->PlaceOn(*parent);
  effect->Scale(effect->IsImpact ? -scale : scale, 1);  // Bodies face their attacker, so impacts have to be mirrored.
  if (const PoiVec2* directionPoints = body.PoiVec(point)) {
    Vector2 direction = (directionPoints->PoiTo->Position() - directionPoints->PoiFrom->Position()).xy();
    bool isMirrored = effect->Owner()->LocalScale().x < 0;
    effect->Owner()->LookAlong(isMirrored ? -direction : direction);
  }
  // Without a parent, the effect stays in place when the body moves.
  if (worldSpace || effect->WorldSpace) effect->Owner()->SetParent(nullptr);
  SetOrderAround(*effect, body);
  return effect;
}

// ---------- Hits

void EffectManager::StartAttackEffect(Body unit, Body) {
  Ref<Visual> attacker = ToVisual(unit);
  Ref<BaseEffect> effect = attacker && attacker->Prototype ? Take(attacker->Prototype->AttackEffect) : nullptr;
  if (!effect) return;
  effect->PlaceAt(GetPointPosition(*attacker, Defs::Poi::Attack), IsMirroredFor(*attacker));
  SetOrderAround(*effect, *attacker);
  Run(*effect);
}

void EffectManager::StartImpactEffect(Body attackerUnit, Body receiverUnit) {
  Ref<Visual> attacker = ToVisual(attackerUnit), receiver = ToVisual(receiverUnit);
  Ref<BaseEffect> effect = receiver ? Take(FindImpactEffect(attacker)) : nullptr;
  if (!effect) return;  // FindImpactEffect returns null if there is no attacker.
  if (attacker->IsGiant()) {
    receiver->Throw(0.8f, attacker->Position);  // Just a small hop.
    if (attacker->Context->Sounds) attacker->Context->Sounds->PlayClip("Audio/Sfx/Battle/Wallop");
  }
  Vector3 position = receiver->Box().Center();
  position.y = GetImpactY(*attacker, *receiver);
  effect->PlaceAt(position, IsMirroredFor(*attacker));
  SetOrderAround(*effect, *receiver);
  Run(*effect);
}

void EffectManager::StartSplashEffect(Body unit, float position) {
  Ref<Visual> attacker = ToVisual(unit);
  Ref<BaseEffect> effect = Take(FindImpactEffect(attacker));
  if (!effect) return;         // FindImpactEffect returns null if there is no attacker.
  attacker->UpdatePosition();  // The simulation may have moved it since the last frame.
  Vector3 effectPosition = attacker->Owner()->Position();
  if (attacker->Type != VisType::Projectile)
    effectPosition.x = position;  // Projectiles explode where they are visible.
  effect->PlaceAt({effectPosition.x, effectPosition.y}, IsMirroredFor(*attacker));
  SetOrderAround(*effect, *attacker);
  Run(*effect);
}

void EffectManager::StartFlashEffect(Body unit, Color color, float duration) {
  Ref<Visual> body = ToVisual(unit);
  Ref<BaseEffect> effect = body ? Take("Flash") : nullptr;
  if (!effect) return;
  effect->Duration = duration;
  // With a single key, the colour is constant.
  effect->Owner()->Get<BodyModifierEffect>()->Color.Keys.assign(1, {0.f, color});
  effect->AttachTo(*body, nullptr, /*endsOnDeath*/ true);
  Run(*effect);
}

// ---------- Arrival and death

void EffectManager::StartSummonEffect(Body unit, Body owner) {
  Ref<Visual> unitVisual = ToVisual(unit), summoner = ToVisual(owner);
  if (!unitVisual || !summoner) return;
  Ref<Object> summoningCircle = summoner->Prototype ? summoner->Prototype->SummonEffect : nullptr;
  if (!summoningCircle)
    summoningCircle = FindTemplate(summoner->Side == CombatSide::Player ? "SummonPlayer" : "SummonOpponent");
  if (Ref<BaseEffect> effect = Take(summoningCircle)) {
    effect->PlaceAt(GetPointPosition(*unitVisual, Defs::Poi::Pivot), IsMirroredFor(summoner->Side));
    // The unit hasn't been moved to its visible position yet. Attach the circle to the unit, so that both move
    // together.
    effect->Owner()->SetParent(unitVisual->Poi(Defs::Poi::Ground));
    effect->AttachTo(*unitVisual, summoner, /*endsOnDeath*/ false);
    SetOrderAround(*effect, *unitVisual);
    Run(*effect);
  }
  ShowAbility(*summoner);
  // Hides the unit during the summoner's gesture.
  StartTransparencyEffect(unit, /*valueFrom*/ 0, /*valueTo*/ 1, Visual::SummonDelay, /*dontInterpolate*/ true);
  StartIntroEffect(*unitVisual);
  unitVisual->OnSummoned();
  if (!unitVisual->IsGiant()) return;
  constexpr float fallTime = 0.2f;
  // The visual may have been reused by then.
  Schedule(Visual::SummonDelay + fallTime, [this, unitVisual, id = unitVisual->Id] {
    if (unitVisual && unitVisual->IsActive() && unitVisual->Id == id)
      StartStatusEffect(unitVisual.Get(), "GiantLands", /*id*/ "", /*stopOnVisualDamage*/ false, nullptr);
  });
}

void EffectManager::StartIntroEffect(Visual& unit) {
  if (!unit.Prototype || !unit.Prototype->GetCustomData("intro")) return;
  Ref<Object> ownEffect = unit.Prototype->IntroEffect;
  Ref<BaseEffect> effect = AttachEffect(unit, ownEffect ? ownEffect : FindTemplate("UnitIntro"));
  if (!effect) return;
  effect->AttachTo(unit, nullptr, /*endsOnDeath*/ true);
  Run(*effect);
}

// Shows that a summoner is using its power, for example with a flashing staff.
void EffectManager::ShowAbility(Visual& caster) {
  Ref<Object> ownEffect = caster.Prototype ? caster.Prototype->AbilityEffect : nullptr;
  Ref<BaseEffect> effect = AttachEffect(caster, ownEffect ? ownEffect : FindTemplate("Ability"));
  if (!effect) return;
  effect->AttachTo(caster, nullptr, /*endsOnDeath*/ false);
  Run(*effect);
}

// Changes the alpha value of the body from `valueFrom` to `valueTo`. If `valueTo` isn't 1, the body keeps this value
// until the effect is cancelled or replaced, or the unit dies.
void EffectManager::StartTransparencyEffect(Body unit, float valueFrom, float valueTo, float duration,
                                            bool dontInterpolate) {
  Ref<Visual> body = ToVisual(unit);
  Ref<BaseEffect> effect = body ? Take("Transparency") : nullptr;
  if (!effect) return;
  std::string id = "TransparencyEffect" + std::to_string(body->Id);
  Cancel(id);
  float slope = duration > 0 ? (valueTo - valueFrom) / duration : 0;
  if (dontInterpolate) slope = Engine::Curve::Step;
  effect->Owner()->Get<BodyModifierEffect>()->Alpha.Keys = {{0, valueFrom, 0, slope}, {duration, valueTo, slope, 0}};
  effect->Duration = valueTo == 1 ? duration : 0;  // 0 means no time limit.
  effect->SetId(id);
  effect->AttachTo(*body, nullptr, /*endsOnDeath*/ true);
  Run(*effect);
}

// Fades out the body of a dead unit. With a `delay`, waits for the unit's death animation first, if there is one:
// OnDeathFadeStart then calls this function again, without a delay.
void EffectManager::StartDyingEffect(Body unit, float delay) {
  Ref<Visual> body = ToVisual(unit);
  if (!body) return;
  if (const Engine::Animation::Clip* clip = delay > 0 ? FindDeathClip(*body) : nullptr) {
    bool hasFadeEvent = std::ranges::any_of(
        clip->Events, [](const Engine::ClipEvent& event) { return event.Call == "OnDeathFadeStart"; });
    if (hasFadeEvent) return;                // The animation calls OnDeathFadeStart itself.
    Schedule(delay, [body, id = body->Id] {  // The body may have been reused by then.
      if (body && body->IsActive() && body->Id == id) body->OnDeathFadeStart();
    });
    return;
  }
  if (Ref<BaseEffect> effect = AttachEffect(*body, FindTemplate("Death"))) {
    // AttachEffect has only placed the effect. This sets the body that it fades out.
    effect->AttachTo(*body, nullptr, /*endsOnDeath*/ false);
    Run(*effect);
  }
}

// ---------- Effects on bodies

IEffectManager::Effect EffectManager::StartStatusEffect(Body target, std::string_view name, std::string_view id,
                                                        bool stopOnVisualDamage, Body other) {
  Ref<Visual> body = ToVisual(target);
  Ref<BaseEffect> effect = body ? AttachEffect(*body, FindTemplate(name)) : nullptr;
  if (!effect) return nullptr;
  effect->SetId(id);
  bool endsOnDeath = stopOnVisualDamage;  // Despite its name, the parameter refers to death, not to damage.
  effect->AttachTo(*body, ToVisual(other), endsOnDeath);
  return Run(*effect);
}

// Shows the effects of a new unit's perks once it has landed: all lasting ones together, and the others one by one.
void EffectManager::StartArrivalEffects(Body unit, std::span<const std::string> perks) {
  constexpr float arrivalTime = 0.86f, interval = 0.85f;
  float nextTime = arrivalTime;
  for (const std::string& perk : perks) {
    Ref<BaseEffect> effect = FindPerkEffect(perk);  // The effect's template, which defines the event.
    bool isLasting = effect && effect->PerkEvent == "always";
    bool isForArrival = effect && effect->PerkEvent == "arrival";
    if (!isLasting && !isForArrival) continue;
    Schedule(isLasting ? arrivalTime : nextTime, [this, body = ToVisual(unit), unitId = unit->Id, perk] {
      if (body && body->IsActive() && body->Id == unitId && !body->IsDead())
        StartStatusEffect(body.Get(), perk, perk + std::to_string(unitId), /*stopOnVisualDamage*/ true, nullptr);
    });
    if (isForArrival) nextTime += interval;
  }
}

Ref<BaseEffect> EffectManager::FindPerkEffect(const std::string& perk) {
  Ref<Object> effectTemplate = FindTemplate(perk, /*isRequired*/ false);
  return effectTemplate ? effectTemplate->Get<BaseEffect>() : nullptr;
}

void EffectManager::StartPerkEffects(Body unit, std::span<const std::string> perks, std::string_view event,
                                     Body other) {
  if (event == "arrival") return StartArrivalEffects(unit, perks);
  // Minimum time in seconds between any two of these effects, and between two effects of the same unit and perk.
  constexpr double minInterval = 0.4, minIntervalForSame = 2.5;
  for (const std::string& perk : perks) {
    Ref<BaseEffect> effect = FindPerkEffect(perk);  // The effect's template, which defines the event.
    if (!effect || effect->PerkEvent != event) continue;
    Body target = effect->IsImpact ? other : unit;
    if (!target) continue;
    std::string id = perk + std::to_string(target->Id);
    double now = Engine::Time.Now;
    std::pair<int, int64_t> unitPerk = {unit->Id, effect->Owner()->Id};
    auto lastTime = lastUnitPerkTimes.find(unitPerk);
    bool isTooSoon = now - lastPerkTime < minInterval ||
                     (lastTime != lastUnitPerkTimes.end() && now - lastTime->second < minIntervalForSame);
    if (isTooSoon || GetEffect(id)) continue;
    lastPerkTime = lastUnitPerkTimes[unitPerk] = now;
    StartStatusEffect(target, perk, id, /*stopOnVisualDamage*/ false, target == unit ? other : unit);
  }
}

void EffectManager::StartUnitCastEffect(std::string_view name, Body caster,
                                        std::span<Battle::IVisualUnit* const> targets, std::string_view id) {
  for (Body target : targets) StartStatusEffect(target, name, id, /*stopOnVisualDamage*/ false, caster);
}

void EffectManager::OnAnimStartEffect(const VisualEffectParam& param) {
  Ref<BaseEffect> effect =
      param.Body ? AttachEffect(*param.Body, param.Template, param.Container, param.WorldSpace, param.Scale) : nullptr;
  if (!effect) return;
  effect->SetId(param.Id);
  if (param.Tint != Color()) effect->SetTint(param.Tint);  // Otherwise, keep the tint that UseEnvColor may have set.
  effect->AttachTo(*param.Body, nullptr, /*endsOnDeath*/ false);
  Run(*effect);
}

void EffectManager::OnAnimEndEffect(const VisualEffectParam& param) { Cancel(param.Id); }

// ---------- Effects on the lane

IEffectManager::Effect EffectManager::StartWorldPositionEffect(Vector3 position, std::string_view name,
                                                               bool randomYOnPath, std::string_view id) {
  Ref<BaseEffect> effect = Take(name);
  if (!effect) return nullptr;
  Ref<BattleEnv> env = randomYOnPath ? CurrentEnv() : nullptr;
  if (env) position.y = env->Offset01ToPosY(Engine::Random.Float(0, 1));
  effect->SetId(id);
  effect->PlaceAt(position, IsMirroredFor(CombatSide::Player));
  effect->SetOrder(groundOrder, aboveUnitsOrder, Engine::SortingLayer::Default);
  return Run(*effect);
}

void EffectManager::StartSpell(Ref<Visual> source, Ref<Visual> target, float position,
                               const Battle::EffectStats& stats) {
  Ref<BaseEffect> effect = Take(stats.Type);
  if (!effect) return;
  Ref<BattleEnv> env = CurrentEnv();
  float x = target ? target->Position + target->LaneOffset() : position;
  float y = env ? env->Offset01ToPosY(0.5f) : 0;  // Halfway between the near and far edges of the lane.
  LaneArea area{x, stats.Range};
  if (effect->EndsAtSummoners) area = EndAtSummoners(area, Fighters());
  effect->PlaceAt({area.Center, y}, IsMirroredFor(source ? source->Side : CombatSide::Player));
  effect->SetRange(area.Range);
  effect->SetLevel(stats.VisualLevel);
  effect->SetOrder(groundOrder, aboveUnitsOrder, Engine::SortingLayer::Default);
  if (source) effect->AttachTo(*source, target, /*endsOnDeath*/ false);
  Run(*effect);
}

void EffectManager::StartCastEffect(Body source, Body target, const Battle::EffectStats& stats, float position) {
  if (Ref<Visual> caster = ToVisual(source)) {
    ShowAbility(*caster);
    caster->TriggerAnimState(Defs::Triggers::Cast);
  }
  StartSpell(ToVisual(source), ToVisual(target), position, stats);
}

void EffectManager::StartAimedPositionalCastEffect(float position, const Battle::EffectStats& stats) {
  StartSpell(nullptr, nullptr, position, stats);
}

// ---------- Text, numbers and darkness

// Shows the text, above `body` if it isn't null. The text doesn't follow the body, and is never mirrored.
void EffectManager::ShowText(std::string_view name, const std::string& text, Ref<Visual> body) {
  Ref<BaseEffect> effect = !body || body->IsActive() ? Take(name) : nullptr;
  if (!effect) return;
  if (Ref<Engine::WorldText> label = effect->Owner()->FindInChildren<Engine::WorldText>(Engine::Include::Inactive))
    label->Value = text;
  Vector3 position;
  if (body) {
    Ref<Object> point = FindPoint(*effect, *body, effect->Point);
    position = point ? point->Position() : GetPointPosition(*body, Defs::Poi::TopCenter);
  }
  effect->PlaceAt(position, /*mirrored*/ false);
  effect->SetOrder(groundOrder, aboveUnitsOrder, Engine::SortingLayer::Default);
  Run(*effect);
}

void EffectManager::StartHPEffect(Body target, int hpDecrease) {
  if (target) ShowText("HPEffect", std::to_string(hpDecrease), ToVisual(target));
}

void EffectManager::StartScoreEffect(Body target, int points) {
  Ref<Lib::Ui::UiManager> uiManager = Lib::Ui::UiManager::Current();
  std::string text = "+" + std::to_string(points);
  if (uiManager && uiManager->Context.TextManager)
    text += " " + uiManager->Context.TextManager->GetText(points == 1 ? "STR_PT" : "STR_PTS");
  if (target) ShowText("HPEffect", text, ToVisual(target));
}

void EffectManager::StartCollectibleEffect(Vector3 position) {
  Ref<BaseEffect> effect = Take("CollectibleEffect");
  if (!effect) return;
  effect->PlaceAt(position, /*mirrored*/ false);
  effect->SetOrder(groundOrder, aboveUnitsOrder, Engine::SortingLayer::Default);
  Run(*effect);
}

void EffectManager::StartTextualEffect(const std::string& text) { ShowText("EndlessWave", text, nullptr); }

void EffectManager::StartFadeOutEffect(std::string_view id) {
  Ref<BaseEffect> effect = Take("Fade");
  if (!effect) return;
  effect->SetId(id);
  Run(*effect);
}

}  // namespace App::Vis
