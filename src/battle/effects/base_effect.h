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

// What an effect does besides being seen: it colours a body, shakes the camera, starts others. It stands beside the
// BaseEffect in the template.
class EffectComponent : public Engine::Component {
public:
  virtual void Run([[maybe_unused]] BaseEffect& effect) {}
  // Every frame, so long after it began.
  virtual void Update([[maybe_unused]] BaseEffect& effect, [[maybe_unused]] float seconds) {}
  virtual void Finish([[maybe_unused]] BaseEffect& effect) {}
};

// Takes what hangs on it to a point of the body that wears the effect, or of the other one that is meant:
// "other:center". Without a body it stays where the template has it.
class PointFollower final : public Engine::Component {
public:
  std::string Point;
  std::string To;      // Where it flies.
  float Progress = 0;  // How far it has come, from 0 to 1; clips say so.
  float Arc = 0;       // And so high.
  FIELDS(Point, To, Progress, Arc)

  void UpdatePosition(const BaseEffect& effect);
};

// Something that is seen for a while: sparks, a spell, a sign above a head. One that lasts as long as something else
// does has a LoopPart and mostly a BeginPart, both there from the start, and an EndPart, which is shown when it is
// over.
class BaseEffect final : public Engine::Component, public IEffect {
public:
  struct Sound {
    float Time = 0;
    std::vector<Ref<const Engine::AudioClip>> Clips;  // One of them, by chance.
    FIELDS(Time, Clips)
  };
  std::vector<Sound> Sounds;
  float Duration = 0;  // Seconds; 0 lasts until it is cancelled.
  float EndDuration = 0;
  float Range = 0;           // The reach for which it was drawn: it grows for others. 0 doesn't.
  std::string PerkEvent;     // The moment at which a perk shows it.
  std::string Point;         // Of the body: it hangs there, else on the body itself. A PoiList says the same.
  bool WorldSpace = false;   // It stays where it began.
  bool UseEnvColor = false;  // Dust has the colour of the ground.
  bool FrontLayer = false;   // In front of all units.
  bool IsImpact = false;     // Whoever is struck wears it, and it goes on in the blow's direction.
  Ref<Engine::Object> BeginPart, LoopPart, EndPart;
  std::vector<Ref<Engine::Object>> Levels;  // What a spell shows besides from its second level on, from its third...
  FIELDS(Sounds, Duration, EndDuration, Range, PerkEvent, Point, WorldSpace, UseEnvColor, FrontLayer, IsImpact,
         BeginPart, LoopPart, EndPart, Levels)

  const std::string& Name() const override { return Owner()->Name; }
  const std::string& Id() const override { return id; }
  Ref<Visual> AttachedBody() const override { return attachedBody; }
  Ref<Engine::Object> Go() const override { return Owner(); }
  void SetPositionX(float x) override { Owner()->SetX(x); }
  void SetRange(float range) override;
  void SetLooped(bool looped) override { isLooped = looped; }

  // By who starts it, before it runs.
  void SetId(std::string_view to) { id = to; }
  void AttachTo(Visual& body, Ref<Visual> other, bool endsWithLife);
  void PlaceOn(Engine::Object& point);
  void PlaceAt(Vector3 position, bool mirrored);
  void Scale(float x, float y);
  // Parts with an order below 0 are behind, others before. Flat ones behind lie on the ground, below everybody's shadow
  // and ring.
  static constexpr int GroundOrder = -30100;
  void SetOrder(int behind, int before, Engine::SortingLayer layer);
  void CopyOrder(const BaseEffect& other) { SetOrder(other.backOrder, other.frontOrder, other.layer); }
  void SetTint(Color color);
  void SetLevel(int level);

  // By the manager.
  void Run(EffectManager& by);
  void Update(float step);
  void Finish();  // It begins to end.
  bool IsRunning() const { return !isFinishing; }
  bool IsOver() const;
  void Deactivate();  // Until it is used again.
  void SetSpeed(float speed);

  EffectManager& Manager() const { return *manager; }
  Ref<Visual> Other() const { return other; }
  int UseCount() const { return useCount; }  // It comes back from the pool as another one.
  void Created() override;

private:
  void Show();
  void Activate();
  bool HasLostBody() const;

  struct Part {
    Ref<Engine::Renderer> Renderer;
    int Order;
    Engine::SortingLayer Layer;
    Color Tint;       // Of sprites.
    bool IsEmitting;  // Of particles.
    bool IsFlat;      // A ring on the ground, a puddle.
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
  int attachedBodyId = 0;  // The same body can be back as somebody else.
  int useCount = 0;
  int backOrder = 0, frontOrder = 0;
  Engine::SortingLayer layer = Engine::SortingLayer::Default;
  bool shouldEndOnDeath = false, isLooped = false, isFinishing = false;
  float speed = 1;
  float seconds = 0;  // Since it began, or began to end.
  size_t soundsPlayed = 0;
};

}  // namespace App::Vis
