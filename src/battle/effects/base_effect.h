#pragma once

#include <string>
#include <vector>

#include "engine/core/animator.h"
#include "engine/core/reference.h"
#include "engine/draw/sprite_renderer.h"
#include "engine/sound/audio_clip.h"
#include "figure/effects.h"

namespace App::Vis {

class BaseEffect;
class EffectManager;

// Base class for components that add behaviour to an effect, such as colouring a body, shaking the camera or starting
// other effects. Belongs to the same object as the BaseEffect.
class EffectComponent : public Engine::Component {
public:
  virtual void Run([[maybe_unused]] BaseEffect& effect) {}
  // Called every frame while the effect is running, but not while it waits for its unit to arrive. `elapsed` is the
  // time in seconds since the effect started or, if it is looped, since the current loop started.
  virtual void Update([[maybe_unused]] BaseEffect& effect, [[maybe_unused]] float elapsed) {}
  virtual void Finish([[maybe_unused]] BaseEffect& effect) {}
};

// Keeps its object at an attachment point of the effect's body. The prefix "other:", as in "other:center", selects the
// other body involved. Without a body, the object stays where it is.
class PointFollower final : public Engine::Component {
public:
  std::string Point;
  std::string To;      // If set, the object flies from Point to this point.
  float Progress = 0;  // How far it has flown, from 0 to 1. Set by animation clips.
  float Arc = 0;       // The height of the flight path.
  FIELDS(Point, To, Progress, Arc)

  void UpdatePosition(const BaseEffect& effect);
};

// A visible effect such as sparks, a spell or an icon above a head. BeginPart and LoopPart are both shown from the
// start, and EndPart when the effect ends. Effects that accompany a status or an aura usually have a LoopPart.
class BaseEffect final : public Engine::Component, public IEffect {
public:
  struct Sound {
    float Time = 0;
    std::vector<Ref<const Engine::AudioClip>> Clips;  // One of them is chosen at random.
    FIELDS(Time, Clips)
  };
  std::vector<Sound> Sounds;
  float Duration = 0;  // In seconds. 0 means no time limit.
  float EndDuration = 0;
  float Range = 0;  // The range the effect was drawn for. If not 0, the effect is scaled to the actual range.
  // For spells that don't affect summoners. If a summoner is within range, the effect's area ends in front of them.
  bool EndsAtSummoners = false;
  std::string PerkEvent;  // The event that triggers the effect, if it belongs to a perk.
  // The name of the attachment point on the body. If empty, most effects appear on the ground below the body. A PoiList
  // on the same object overrides this.
  std::string Point;
  bool WorldSpace = false;   // Stays where it started, even if the body moves.
  bool UseEnvColor = false;  // Tints effects such as dust with the colour of the ground.
  bool IgnoreFlip = false;   // Never mirrored, for example because it contains letters.
  bool FrontLayer = false;   // Draws the whole effect in front of all units and summoners.
  bool IsImpact = false;     // Attached to the unit that was hit, and faces in the direction of the hit.
  Ref<Engine::Object> BeginPart, LoopPart, EndPart;
  std::vector<Ref<Engine::Object>> Levels;  // Additional parts of a spell. Each level above 1 adds one.
  FIELDS(Sounds, Duration, EndDuration, Range, EndsAtSummoners, PerkEvent, Point, WorldSpace, UseEnvColor, IgnoreFlip,
         FrontLayer, IsImpact, BeginPart, LoopPart, EndPart, Levels)

  const std::string& Name() const override { return Owner()->Name; }
  const std::string& Id() const override { return id; }
  Ref<Visual> AttachedBody() const override { return attachedBody; }
  Ref<Engine::Object> Go() const override { return Owner(); }
  void SetPositionX(float x) override { Owner()->SetX(x); }
  void SetRange(float range) override;
  void SetLooped(bool looped) override { isLooped = looped; }

  // Call these before the effect runs.
  void SetId(std::string_view newId) { id = newId; }
  void AttachTo(Visual& body, Ref<Visual> otherBody, bool endsOnDeath);
  void PlaceOn(Engine::Object& point);
  void PlaceAt(Vector3 position, bool mirrored);
  void Scale(float factorX, float factorY);
  // Parts with a negative order are drawn behind the body, and others in front of it. Flat parts behind the body are
  // drawn on the ground, below all shadows and rings.
  static constexpr int GroundOrder = -30100, AboveUnitsOrder = 232100;
  void SetOrder(int back, int front, Engine::SortingLayer sortingLayer);
  void CopyOrder(const BaseEffect& other) { SetOrder(other.backOrder, other.frontOrder, other.layer); }
  void SetTint(Color color);
  void SetLevel(int level);

  // Used by the manager and the effect's components.
  void Run(EffectManager& effectManager);
  void Update(float step);
  void Finish();  // Ends the effect, but shows its EndPart first.
  bool IsRunning() const { return !isFinishing; }
  bool IsOver() const;
  void Deactivate();  // Call this before the effect returns to the pool.
  void SetSpeed(float newSpeed);

  EffectManager& Manager() const { return *manager; }
  Ref<Visual> Other() const { return other; }
  // Changes whenever the effect is reused, so that callers can check whether the effect they started is still running.
  int UseCount() const { return useCount; }
  void Created() override;

  // Called by the effect's own animation clips to start and end other effects. The event's text names the child that
  // the other effect is attached to.
  void OnStartEffectEvent(const Engine::ClipEvent& event);
  void OnEndEffectEvent(const Engine::ClipEvent& event);
  void OnTrailEffectStart(const Engine::ClipEvent& event);
  void OnTrailEffectEnd(const Engine::ClipEvent& event);
  CALLABLE(OnStartEffectEvent, OnEndEffectEvent, OnTrailEffectStart, OnTrailEffectEnd)

private:
  void RestoreParticles();
  void Show();
  void Activate();
  bool HasLostParent() const;
  void StartSubEffect(const Engine::ClipEvent& event, std::string_view subEffectId, bool worldSpace);

  struct Part {
    Ref<Engine::Renderer> Renderer;
    int Order;
    Engine::SortingLayer Layer;
    Color Tint;       // For sprites only.
    bool IsEmitting;  // For particle systems only.
    bool IsFlat;      // Much wider than tall, such as a ring or a puddle on the ground.
  };
  std::vector<Part> parts;
  std::vector<Ref<Engine::ClipPlayer>> clips;
  std::vector<Ref<PointFollower>> points;
  std::vector<Ref<EffectComponent>> components;
  Vector3 size;
  float initialRotation = 0;

  Ref<EffectManager> manager;
  std::string id;
  Ref<Visual> attachedBody, other;
  // The ID that the body had when the effect was attached. A different ID means that the body has been reused.
  int attachedBodyId = 0;
  // The effect whose animation started this one, and its UseCount at that time. Null if this effect stays where it
  // started.
  Ref<BaseEffect> parentEffect;
  int parentUseCount = 0;
  int useCount = 0;
  int backOrder = 0, frontOrder = 0;
  Engine::SortingLayer layer = Engine::SortingLayer::Default;
  bool shouldEndOnDeath = false, isLooped = false, isFinishing = false;
  float speed = 1;
  // Seconds since the effect or its current loop started or, if the effect is ending, since Finish was called.
  float elapsed = 0;
  size_t soundsPlayed = 0;
};

}  // namespace App::Vis
