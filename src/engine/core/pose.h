#pragma once

#include <vector>

#include "engine/core/animation.h"
#include "engine/core/object.h"

namespace Engine {

// Applies an animation's clips to an object. The animated parts are found by name. When the tree changes, parts that
// were replaced or renamed are looked up again. If game code moves an animated part, the animation continues relative
// to the new position.
class Pose {
public:
  void Bind(Object& object, const Animation& animation);
  void Write(const Animation::Clip& clip, float time);
  // Resets everything that `keptClip` doesn't animate. If `isGradual` is set, positions, rotations and scales change
  // smoothly while the caller increases BlendProgress from 0 to 1.
  void Release(const Animation::Clip* keptClip, bool isGradual = false);
  float BlendProgress = 1;

private:
  struct Slot {
    Ref<Object> target;
    Ref<Component> component;
    // The field's type, or float for one component of a vector. Null if the object itself is animated, not a field.
    const ValueType* type = nullptr;
    void* field = nullptr;
    bool isAnimated = false;
    uint32_t lastChangeCount = 0;  // The animated object's ChangeCount() at the last search.
    float rest = 0;                // The unanimated value.
    float lastWritten = 0;         // The value that was last set by the animation.
    float transitionStart = 0;     // The value at the start of a transition.
    bool isReturning = false;      // The value isn't animated by the current clip and is returning to `rest`.
    Json restValue;
    int step = -1;
  };
  bool FindTarget(const Animation::Channel& channel, Slot& slot);
  bool FindField(const Animation::Channel& channel, Slot& slot);
  float GetValue(const Animation::Channel& channel, const Slot& slot) const;
  void SetValue(const Animation::Channel& channel, Slot& slot, float value);
  void UpdateReturningSlots();  // Updates the slots that are returning to `rest`.
  void ApplyStep(const Animation::Track& track, Slot& slot, float time);
  void SetField(Slot& slot, JsonView value);

  Ref<Object> object;
  const Animation* animation = nullptr;
  std::vector<Slot> slots;   // One for each channel of the animation.
  bool isReturning = false;  // True if any slot is returning.
};

}  // namespace Engine
