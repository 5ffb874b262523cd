#pragma once

#include <vector>

#include "engine/core/animation.h"
#include "engine/core/object.h"

namespace Engine {

// How an animation's clips stand on one object. It finds the parts by name, and again when they were exchanged or
// renamed. What game code moves meanwhile stays moved.
class Pose {
public:
  void Begin(Object& on, const Animation& animation);
  void Write(const Animation::Clip& clip, float time);
  void Release(const Animation::Clip* keep);  // Whatever this clip doesn't animate goes back to how it was.

private:
  struct Slot {
    Ref<Object> target;
    Ref<Component> component;
    const ValueType* type = nullptr;  // Of the field; null when it is one number.
    void* field = nullptr;
    bool isDriven = false;
    uint32_t missedAt = 0;  // World::Changes of the last search in vain.
    float rest = 0;         // How it stands by itself...
    float written = 0;      // ... and what the animation made of it.
    Json restValue;
    int step = -1;
  };
  bool Find(const Animation::Channel& channel, Slot& slot);
  bool FindField(const Animation::Channel& channel, Slot& slot);
  float Get(const Animation::Channel& channel, const Slot& slot) const;
  void Set(const Animation::Channel& channel, Slot& slot, float value);
  void WriteStep(const Animation::Track& track, Slot& slot, float time);
  void SetField(Slot& slot, JsonView value);

  Ref<Object> on;
  const Animation* animation = nullptr;
  std::vector<Slot> slots;  // One for each channel.
};

}  // namespace Engine
