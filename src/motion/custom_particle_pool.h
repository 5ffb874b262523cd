#pragma once

#include <memory>
#include <string>

#include "base/event.h"
#include "engine/core/coroutine.h"
#include "engine/core/curve.h"
#include "engine/core/object.h"
#include "engine/draw/renderer.h"

namespace App::Vis {

// A coin, star or spark that flies to a target such as a counter. The template defines how it flies.
class CustomParticle final : public Engine::Component {
public:
  // Maps the time in seconds to the fraction of the distance covered. The particle arrives at the time of the last key.
  Engine::Curve DistanceCurve;
  // The sideways deviation in world units. Like ScaleCurve, uses normalised time, from 0 to 1.
  Engine::Curve DeviationCurve;
  Engine::Curve ScaleCurve;
  bool UseScaleCurve = false;
  FIELDS(DistanceCurve, DeviationCurve, ScaleCurve, UseScaleCurve)

  ::Event<> Arrived;
  void Fire(Vector3 destination);  // Destroys the object on arrival.
  void Disabled() override;

private:
  Engine::Coroutine Fly(Vector3 destination);
};

// Emits several CustomParticles, one after the other.
//
//   Ref<CustomParticlePool> coins = HudHelper::CreateCoinsParticles(...);
//   coins->OnParticleFinish.Add(...);  // Called for each coin that arrives.
//   coins->Emit(true);
class CustomParticlePool final : public Engine::Component {
  std::shared_ptr<::Event<>> finishEvent = std::make_shared<::Event<>>();

public:
  // The name of the default destination object.
  std::string DestinationTransformName;
  std::string ParticleParentName;  // The name of the particles' parent object. If empty, the destination is the parent.
  int ParticleCount = 0;
  float Radius = 1;  // The particles start at random positions within this distance of the pool's object.
  Engine::SortingLayer SortingLayer = Engine::SortingLayer::UI_fg;
  int SortingOrder = 32200;
  RequiredRef<Engine::Object> ParticleContainerPrefab;  // The template with the CustomParticle component.
  RequiredRef<Engine::Object> ParticlePrefab;           // The template with the image of a particle.
  float EmitDelay = 0;                                  // Seconds between particles.
  float ContainerScale = 1;
  bool RandomContainerRotation = false;
  std::string EmitSfx;  // Played when the first particle starts.
  FIELDS(DestinationTransformName, ParticleParentName, ParticleCount, Radius, SortingLayer, SortingOrder,
         ParticleContainerPrefab, ParticlePrefab, EmitDelay, ContainerScale, RandomContainerRotation, EmitSfx)

  ::Event<>& OnParticleFinish = *finishEvent;  // Sent even after this component has been destroyed.
  void Emit(bool destroyAfterEmit, Ref<Engine::Object> destination = nullptr);

private:
  Engine::Coroutine EmitAll(bool destroyAfterEmit, Ref<Engine::Object> destination);
  void EmitParticle(const Ref<Engine::Object>& parent, const Engine::Object& destination);
};

}  // namespace App::Vis
