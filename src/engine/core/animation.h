#pragma once

#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/core/asset.h"
#include "engine/core/component_class.h"
#include "engine/core/curve.h"

namespace Engine {

// Defines how a kind of object is animated: the clips, and the states an Animator switches between. Loaded from a file
// in "Animations/". The format is described in docs/templates.md.
class Animation final : public Asset {
public:
  // What can be animated: the position, rotation, scale or active state of the object or a descendant, or a component's
  // field. Positions and rotations are added to the object's unanimated values, and scales are multiplied by them.
  enum class PropertyType { X, Y, Z, Turn, ScaleX, ScaleY, Active, Field };
  struct Channel {
    std::string Target;  // Path relative to the animated object. Empty for the object itself.
    PropertyType Property = PropertyType::X;
    std::string Component;  // The component that contains `Field`.
    std::string Field;      // Can also name a part of a field: "Color.a".
    bool operator==(const Channel&) const = default;
  };
  struct Track {
    size_t Channel = 0;
    Curve Values;
    // Used instead of `Values` for fields that aren't numbers, such as sprites and strings.
    std::vector<std::pair<float, Json>> Steps;
  };
  struct Clip {
    std::string Name;
    float Length = 0;
    bool IsLooping = false;
    std::vector<Track> Tracks;
    std::vector<ClipEvent> Events;  // Sorted by time.
  };
  struct State {
    std::string Name;
    const Engine::Animation::Clip* Clip = nullptr;  // Null if nothing moves in this state.
    float Speed = 1;
    std::string SpeedParameter;  // If set, the speed is multiplied by this animator parameter.
    std::string Next;            // The state that follows when the clip ends.
    std::string Relay;           // If set, the StateRelay with this name reports when the state is entered or left.
    // Maps triggers to the states they lead to from this state. Takes precedence over Triggers. A trigger mapped to an
    // empty name stays pending while the animator is in this state.
    Lib::DbDictionary<std::string, std::string> On;
  };

  static std::unique_ptr<Animation> Parse(JsonView text);

  const Clip* FindClip(std::string_view name) const;
  const State* FindState(std::string_view name) const;
  // Returns the state that a trigger leads to from `state`, as defined by State::On or, failing that, by Triggers. If
  // neither contains the trigger, returns the state with the trigger's name. Returns null if the trigger has no effect
  // in `state`.
  const State* NextState(const State& state, std::string_view trigger) const;
  bool HasTrigger(std::string_view name) const;

  std::vector<Channel> Channels;
  std::vector<Clip> Clips;
  std::vector<State> States;
  Lib::DbDictionary<std::string, std::string> Triggers;
  const State* Start = nullptr;
  float BlendSeconds = 0;  // Duration of the transition from one state to the next at normal speed.
};

void RegisterAnimations(class World& world);

}  // namespace Engine
