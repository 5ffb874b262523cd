/*
 * Emits particles at intervals and flies them along curves to a destination. Emit starts a
 * coroutine that finds the destination and parent, creates a container with an image for each
 * particle, and calls Fire. Fire starts the particle's own coroutine, Fly, which moves the
 * container, raises Arrived and then destroys the container. Arrived is forwarded to the event
 * that the pool shares with its particles.
 */
#include "motion/custom_particle_pool.h"

#include "engine/canvas/canvas.h"
#include "engine/core/frame_time.h"
#include "engine/core/random.h"
#include "engine/core/world.h"
#include "framework/rect_extensions.h"
#include "res/sound_manager.h"
#include "ui/ui_manager.h"

namespace App::Vis {

using Engine::Object;

void CustomParticle::Fire(Vector3 destination) { Engine::Run(this, Fly(destination)); }

Engine::Coroutine CustomParticle::Fly(Vector3 destination) {
  Vector3 start = Owner()->Position();
  Vector2 route = (destination - start).xy();
  // `sideways` is the direction turned by 90 degrees. For a route of (3, 4), the direction is
  // (0.6, 0.8) and `sideways` is (-0.8, 0.6).
  Vector2 direction = route.Normalized(), sideways(-direction.y, direction.x);
  double startTime = Engine::Time.Now;
  float duration = DistanceCurve.Length();  // This curve uses seconds. The others use normalised time.
  for (float elapsed = 0; elapsed <= duration; elapsed = float(Engine::Time.Now - startTime)) {
    // With a duration of 0, the loop body still runs once, and this avoids dividing 0 by 0.
    float progress = duration > 0 ? elapsed / duration : 1;
    Vector2 deviation = sideways * DeviationCurve.At(progress);
    Owner()->SetPosition(start + Vector3(route * DistanceCurve.At(elapsed) + deviation));
    if (UseScaleCurve) Owner()->SetLocalScale(ScaleCurve.At(progress));
    co_await Engine::NextFrame();
  }
  // The last pass usually comes before the end of the curve, and the deviation may not be 0 there,
  // so set the exact position.
  Owner()->SetPosition(destination);
  Arrived();
  Owner()->Destroy();
}

// Destroys the particle if its parent is hidden. Otherwise it would stop in mid-air and reappear there later.
void CustomParticle::Disabled() {
  if (!Owner()->IsDying()) Owner()->Destroy();
}

void CustomParticlePool::Emit(bool destroyAfterEmit, Ref<Object> destination) {
  Engine::Run(this, EmitAll(destroyAfterEmit, destination));
}

Engine::Coroutine CustomParticlePool::EmitAll(bool destroyAfterEmit, Ref<Object> destination) {
  if (!EmitSfx.empty()) Lib::Snd::SoundManager::Current()->PlaySfx(EmitSfx);
  for (int i = 0; i < ParticleCount; i++) {
    const Engine::World& world = Engine::World::Current();
    // A destination that has been found is kept for the following particles. A named parent is
    // looked up again for each one.
    if (!destination) destination = world.Find(DestinationTransformName);
    Ref<Object> parent = ParticleParentName.empty() ? destination : world.Find(ParticleParentName);
    // The particles wouldn't be visible, but their arrival still has to be reported.
    if (!destination || !parent || !parent->IsActive()) {
      // Particles emitted earlier report their own arrival. With 10 particles and i = 4, this
      // reports the other 6.
      for (int remaining = ParticleCount - i; remaining > 0; remaining--) (*finishEvent)();
      break;
    }
    EmitParticle(parent, *destination);
    co_await Engine::Seconds(EmitDelay);
  }
  if (destroyAfterEmit) Owner()->Destroy();
}

void CustomParticlePool::EmitParticle(const Ref<Object>& parent, const Object& destination) {
  Ref<Object> container = Engine::Instantiate(ParticleContainerPrefab, parent);
  Vector2 offset = Engine::Random.InDisc() * Radius;
  Vector3 position = Owner()->Position();
  container->SetLocalScale(ContainerScale);
  // The random offset affects only x and y. The depth is that of the pool's object.
  container->SetPosition({position.x + offset.x, position.y + offset.y, position.z});
  if (RandomContainerRotation) container->SetLocalRotation(float(Engine::Random.Int(360)));

  Ref<Object> image = Engine::Instantiate(ParticlePrefab, container);
  // Position and scale belong to the container, which Fly animates, so the image is reset to sit
  // unscaled at its origin. If UseScaleCurve is set, the curve replaces ContainerScale during the
  // flight.
  image->SetLocalPosition({});
  image->SetLocalScale({1, 1, 1});
  Ref<Engine::Canvas> canvas = Lib::Ui::UiManager::InsertCanvas(*image);
  canvas->Layer = SortingLayer;
  canvas->Order = SortingOrder;

  Ref<CustomParticle> particle = container->Get<CustomParticle>();
  // Share the event with the particle, because the pool may be destroyed before the particle arrives.
  particle->Arrived.Add([finishEvent = finishEvent] { (*finishEvent)(); });
  particle->Fire(Kelvar::CenterOf(destination));
}

}  // namespace App::Vis
