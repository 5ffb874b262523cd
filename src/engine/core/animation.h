#pragma once

#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/core/asset.h"
#include "engine/core/component_class.h"
#include "engine/core/curve.h"

namespace Engine {

// Moving pictures for a kind of object, from a file below "Animations/": clips, and the states between which an
// Animator goes. docs/templates.md says how they are written.
class Animation final : public Asset {
public:
  // What can be animated: the place, turn, scale or activity of the object or one below it, or a component's field.
  // The first ones are relative to how the object stands by itself.
  enum class PropertyType { X, Y, Z, Turn, ScaleX, ScaleY, Active, Field };
  struct Channel {
    std::string Target;  // Path below the animated object; empty for itself.
    PropertyType Property = PropertyType::X;
    std::string Component;  // Of a field, which may go on into it: "Color.a".
    std::string Field;
    bool operator==(const Channel&) const = default;
  };
  struct Track {
    size_t Channel = 0;
    Curve Values;
    std::vector<std::pair<float, Json>> Steps;  // Instead, for what isn't a number: sprites, texts.
  };
  struct Clip {
    std::string Name;
    float Length = 0;
    bool IsLooping = false;
    std::vector<Track> Tracks;
    std::vector<ClipEvent> Events;  // By time.
  };
  struct State {
    std::string Name;
    const Engine::Animation::Clip* Clip = nullptr;  // None for a state in which nothing moves.
    float Speed = 1;
    std::string SpeedParameter;                      // A float of the animator that it is multiplied with.
    std::string Next;                                // The state after the clip's end.
    std::string Relay;                               // By which name it reports coming and going.
    Lib::DbDictionary<std::string, std::string> On;  // Triggers that mean another state here; "" for none.
  };

  static std::unique_ptr<Animation> Parse(JsonView text);

  const Clip* FindClip(std::string_view name) const;
  const State* FindState(std::string_view name) const;
  // Where a trigger leads: by the state's own list, by everybody's, or to the state with its name. Null for nowhere.
  const State* NextState(const State& state, std::string_view trigger) const;
  bool HasTrigger(std::string_view name) const;

  std::vector<Channel> Channels;
  std::vector<Clip> Clips;
  std::vector<State> States;
  Lib::DbDictionary<std::string, std::string> Triggers;
  const State* Start = nullptr;
  float BlendSeconds = 0;  // How long it goes over from one state into the next, in seconds.
};

void RegisterAnimations(class World& world);

}  // namespace Engine
