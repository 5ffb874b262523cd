#pragma once

#include <vector>

#include "engine/core/animation.h"
#include "engine/core/object.h"

namespace Engine {

// How an animation's clips stand on one object. It finds the parts by name, and again when they were exchanged or
// renamed. What game code moves meanwhile stays moved.
class Pose {
public:
  void Bind(Object& on, const Animation& animation);
  void Write(const Animation::Clip& clip, float time);
  // Whatever this clip doesn't animate goes back to how it was. Slowly: it goes over into the clip from wherever it
  // stands, until Gone, which the caller counts, is 1.
  void Release(const Animation::Clip* keep, bool slowly = false);
  float BlendProgress = 1;

private:
  struct Slot {
    Ref<Object> target;
    Ref<Component> component;
    const ValueType* type = nullptr;  // Of the field; null when it is one number.
    void* field = nullptr;
    bool isAnimated = false;
    uint32_t lastChanges = 0;  // The object's Changes when it was last looked for.
    float rest = 0;            // How it stands by itself...
    float written = 0;         // ... and what the animation made of it.
    float before = 0;          // Where it goes over from...
    bool isLeaving = false;    // ... to how it stands by itself.
    Json restValue;
    int step = -1;
  };
  bool Find(const Animation::Channel& channel, Slot& slot);
  bool FindField(const Animation::Channel& channel, Slot& slot);
  float Get(const Animation::Channel& channel, const Slot& slot) const;
  void Set(const Animation::Channel& channel, Slot& slot, float value);
  void Leave();  // Takes those along that go back slowly.
  void WriteStep(const Animation::Track& track, Slot& slot, float time);
  void SetField(Slot& slot, JsonView value);

  Ref<Object> on;
  const Animation* animation = nullptr;
  std::vector<Slot> slots;  // One for each channel.
  bool isLeaving = false;   // At least one slot is.
};

}  // namespace Engine
