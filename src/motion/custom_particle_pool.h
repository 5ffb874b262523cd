#pragma once

#include <memory>
#include <string>

#include "base/event.h"
#include "engine/core/coroutine.h"
#include "engine/core/curve.h"
#include "engine/core/object.h"
#include "engine/draw/renderer.h"

namespace App::Vis {

// A coin, gem or star on its way to its counter. The template says how it flies.
class CustomParticle final : public Engine::Component {
public:
  Engine::Curve DistanceCurve;   // How much of the way lies behind it, by seconds. Its last key is the arrival.
  Engine::Curve DeviationCurve;  // How far it strays to the side, in world units; this and the next from 0 to 1.
  Engine::Curve ScaleCurve;
  bool UseScaleCurve = false;
  FIELDS(DistanceCurve, DeviationCurve, ScaleCurve, UseScaleCurve)

  ::Event<> Arrived;
  void Fire(Vector3 destination);  // It goes by itself in the end.
  void Disabled() override;

private:
  Engine::Coroutine Fly(Vector3 destination);
};

// A burst of things that were won, which fly one after the other to where they are counted.
//
//   Ref<CustomParticlePool> coins = HudHelper::CreateCoinsParticles(...);
//   coins->OnParticleFinish.Add(...);  // Once for each.
//   coins->Emit(true);
class CustomParticlePool final : public Engine::Component {
  std::shared_ptr<::Event<>> finish = std::make_shared<::Event<>>();

public:
  std::string DestinationTransformName;  // Where to, when Emit isn't told.
  std::string ParticleParentName;        // On what they lie; empty is the destination itself.
  int ParticleCount = 0;
  float Radius = 1;  // Of the circle in which they start.
  Engine::SortingLayer SortingLayer = Engine::SortingLayer::UI_fg;
  int SortingOrder = 32200;
  RequiredRef<Engine::Object> ParticleContainerPrefab;  // With the CustomParticle...
  RequiredRef<Engine::Object> ParticlePrefab;           // ... and what it looks like.
  float EmitDelay = 0;                                  // Seconds from one to the next.
  float ContainerScale = 1;
  bool RandomContainerRotation = false;
  std::string EmitSfx;  // How a burst sounds as it sets off.
  FIELDS(DestinationTransformName, ParticleParentName, ParticleCount, Radius, SortingLayer, SortingOrder,
         ParticleContainerPrefab, ParticlePrefab, EmitDelay, ContainerScale, RandomContainerRotation, EmitSfx)

  ::Event<>& OnParticleFinish = *finish;  // Also after the pool has gone.
  void Emit(bool destroyAfterEmit, Ref<Engine::Object> destination = nullptr);

private:
  Engine::Coroutine EmitAll(bool destroyAfterEmit, Ref<Engine::Object> destination);
};

}  // namespace App::Vis
