/*
 * Turns JSON animation files into Animation objects and answers the lookups that animators make on
 * them. RegisterAnimations adds a loader that merges a file with the files it is based on and
 * passes the result to Parse. Parse reads the clips, makes a state from each, applies the file's
 * own states and triggers, and then checks the state names they refer to. States point into
 * `Clips`, `Start` points into `States`, and tracks hold indices into `Channels`, so these vectors
 * must not change after Parse.
 */
#include "engine/core/animation.h"

#include <algorithm>

#include "engine/core/world.h"

namespace Engine {

namespace {

using PropertyType = Animation::PropertyType;

// Parses a channel name, such as "Body/Head.turn", ".x" for the animated object itself, or "Icon.Image.Color.a".
// Returns two channels for "scale", otherwise one.
std::vector<Animation::Channel> ReadChannels(std::string_view channelName) {
  size_t dot = channelName.find('.');
  if (dot == channelName.npos)
    throw JsonError("expected an object and what to animate, such as \"Body.turn\" or \".x\"");
  std::string target(channelName.substr(0, dot));
  std::string_view property = channelName.substr(dot + 1);
  // An uppercase first letter marks a component. Only the next dot splits, so "Icon.Image.Color.a"
  // gives the target "Icon", the component "Image" and the field "Color.a".
  if (!property.empty() && property[0] >= 'A' && property[0] <= 'Z') {
    size_t fieldDot = property.find('.');
    if (fieldDot == property.npos) throw JsonError("expected a component and its field, such as \".Image.Color\"");
    return {{target, PropertyType::Field, std::string(property.substr(0, fieldDot)),
             std::string(property.substr(fieldDot + 1))}};
  }
  static constexpr std::pair<std::string_view, PropertyType> propertyNames[] = {
      {"x", PropertyType::X},          {"y", PropertyType::Y},           {"z", PropertyType::Z},
      {"turn", PropertyType::Turn},    {"scaleX", PropertyType::ScaleX}, {"scaleY", PropertyType::ScaleY},
      {"active", PropertyType::Active}};
  for (auto [name, type] : propertyNames) {
    if (name == property) return {{target, type}};
  }
  if (property == "scale") return {{target, PropertyType::ScaleX}, {target, PropertyType::ScaleY}};
  throw JsonError("expected x, y, z, turn, scale, scaleX, scaleY, active or a component's field");
}

ClipEvent ReadEvent(JsonView text, float length) {
  ClipEvent event;
  JsonView time = text.IsList() ? text[0] : text["Time"];
  if (text.IsList()) {  // Short form: [time, operation, string or number].
    event.Call = text[1].Text();
    JsonView value = text[2];
    if (value.IsText()) event.Text = value.Text();
    if (value.IsNumber()) {
      event.Value = value.Float();
      event.Number = int(event.Value);
    }
  } else {
    Json fields(text);
    // The time can be the word "end" instead of a number, so it is kept out of the record and
    // handled below for both forms.
    fields.Remove("Time");
    event = ReadRecord<ClipEvent>(fields, {.ShouldRejectUnknown = true});
  }
  event.Time = time.IsText() && time.RawText() == "end" ? length : time.Float();
  if (event.Time < 0 || event.Time > length) throw JsonError("the event's time must be from 0 to the clip's length");
  return event;
}

// If `read` throws a JsonError, adds `step` to the path in its message.
void WithErrorPath(std::string_view step, const auto& read) {
  try {
    read();
  } catch (JsonError& error) {
    // Nested calls build the path from the inside out: first the channel name, then the clip's
    // name, then "clips". The bare `throw` passes on the same, extended exception.
    error.PrependPath(step);
    throw;
  }
}

Animation::Track ReadTrack(JsonView keys) {
  Animation::Track track;
  if (!keys.IsList() || keys.Size() == 0)
    throw JsonError("expected a list of keys, found " + keys.Write().substr(0, 60));
  // Only numbers can be interpolated. Other values, such as sprites, change in steps.
  bool hasNumbers = keys[size_t(0)][size_t(1)].IsNumber();
  if (hasNumbers) {
    TypeOf<Curve>().Read(&track.Values, keys, {});
  } else {
    // The first key alone decides the kind of track, so if it isn't a number, later numbers are
    // stored as steps too.
    for (auto [index, key] : keys) track.Steps.push_back({key[size_t(0)].Float(), Json(key[size_t(1)])});
  }
  return track;
}

// Returns the clip, and adds its channels to the animation.
Animation::Clip ReadClip(Animation& animation, std::string_view name, JsonView text) {
  Animation::Clip clip{.Name = std::string(name)};
  clip.IsLooping = !text["loop"].IsNull() && text["loop"].Bool();
  for (auto [channelName, keys] : text) {
    if (channelName == "loop" || channelName == "length" || channelName == "events") continue;
    // Older compilers can't capture structured bindings directly, so the lambda copies them.
    WithErrorPath(channelName, [&, channelName = channelName, keys = keys] {
      Animation::Track track = ReadTrack(keys);
      // Unless the file sets a length, the clip lasts as long as its longest track: lengths of 0.5
      // and 1.2 give 1.2. For steps, the last key in the list counts, not the latest one.
      clip.Length = std::max(clip.Length, track.Steps.empty() ? track.Values.Length() : track.Steps.back().first);
      for (const Animation::Channel& channel : ReadChannels(channelName)) {
        if (!track.Steps.empty() && channel.Property != PropertyType::Field)
          throw JsonError("expected numbers as values");
        auto existing = std::ranges::find(animation.Channels, channel);
        // Taken before push_back, which may invalidate `existing`. For a new channel, the index
        // equals the current size: with 3 channels it is 3, the place that push_back fills. Clips
        // that animate the same property share one channel.
        track.Channel = size_t(existing - animation.Channels.begin());
        if (existing == animation.Channels.end()) animation.Channels.push_back(channel);
        clip.Tracks.push_back(track);
      }
    });
  }
  // Replaces the length found from the tracks, even by a shorter one. This must come before the
  // events are read, because "end" and their range check use the final length.
  if (!text["length"].IsNull()) clip.Length = text["length"].Float();
  // ClipTime and SendEvents divide by the length of a looping clip, which has no usable result at
  // 0.
  if (clip.IsLooping && clip.Length <= 0) throw JsonError("a loop needs a length above 0");
  for (auto [index, event] : text["events"]) {
    WithErrorPath("events", [&, event = event] { clip.Events.push_back(ReadEvent(event, clip.Length)); });
    clip.Events.back().Clip = clip.Name;
  }
  // SendEvents walks the events in this order and remembers the time of the last one sent. The
  // stable sort keeps events with equal times in the order of the file.
  std::ranges::stable_sort(clip.Events, {}, &ClipEvent::Time);
  return clip;
}

// Adds a state to the animation, or changes the existing one if there is a clip with the same name.
void ReadState(Animation& animation, std::string_view name, JsonView text) {
  auto existing = std::ranges::find(animation.States, name, &Animation::State::Name);
  if (existing == animation.States.end())
    existing = animation.States.insert(existing, Animation::State{.Name = std::string(name)});
  Animation::State& state = *existing;
  // Only the keys that are present change the state, so one named after a clip keeps that clip if
  // the file just sets its speed.
  for (auto [property, value] : text) {
    if (property == "clip") {
      state.Clip = animation.FindClip(value.Text());
      if (!state.Clip && !value.Text().empty()) throw JsonError("there is no clip " + value.Write());
    } else if (property == "speed") {
      state.Speed = value.Float();
    } else if (property == "speedBy") {
      state.SpeedParameter = value.Text();
    } else if (property == "next") {
      state.Next = value.Text();
    } else if (property == "relay") {
      state.Relay = value.Text();
    } else if (property == "on") {
      TypeOf<Lib::DbDictionary<std::string, std::string>>().Read(&state.On, value, {});
    } else {
      throw JsonError("unknown key \"" + std::string(property) + "\"");
    }
  }
}

}  // namespace

std::unique_ptr<Animation> Animation::Parse(JsonView text) {
  auto animation = std::make_unique<Animation>();
  // All clips must be read before the first state is made, because states keep pointers into
  // `Clips`, and a later push_back could move its elements.
  for (auto [name, clip] : text["clips"]) {
    // Older compilers can't capture structured bindings directly, so the lambda copies them.
    WithErrorPath("clips", [&, name = name, clip = clip] {
      WithErrorPath(name, [&] { animation->Clips.push_back(ReadClip(*animation, name, clip)); });
    });
  }
  // Every clip is also a state, and the file can define more states.
  for (const Clip& clip : animation->Clips) animation->States.push_back({.Name = clip.Name, .Clip = &clip});
  for (auto [name, state] : text["states"])
    WithErrorPath(name, [&, name = name, state = state] { ReadState(*animation, name, state); });
  TypeOf<Lib::DbDictionary<std::string, std::string>>().Read(&animation->Triggers, text["triggers"], {});
  if (!text["blend"].IsNull()) animation->BlendSeconds = text["blend"].Float();

  // An empty name passes, since it stands for no following state or for a trigger that stays
  // pending.
  auto checkStateExists = [&](const std::string& name) {
    if (!name.empty() && !animation->FindState(name)) throw JsonError("there is no state \"" + name + "\"");
  };
  // Checked only after all states are read, so that a state can name one defined further down.
  // Animator::Advance dereferences the state found for `Next` without a null check and relies on
  // this.
  for (const State& state : animation->States) {
    checkStateExists(state.Next);
    for (const auto& [trigger, next] : state.On) checkStateExists(next);
  }
  for (const auto& [trigger, next] : animation->Triggers) checkStateExists(next);
  if (animation->States.empty()) throw JsonError("has neither clips nor states");
  // The states made from clips come first, so the default is the first clip if the file has any.
  std::string start = text["start"].IsNull() ? animation->States[0].Name : text["start"].Text();
  checkStateExists(start);
  animation->Start = animation->FindState(start);
  return animation;
}

const Animation::Clip* Animation::FindClip(std::string_view name) const {
  auto found = std::ranges::find(Clips, name, &Clip::Name);
  return found == Clips.end() ? nullptr : &*found;
}

const Animation::State* Animation::FindState(std::string_view name) const {
  auto found = std::ranges::find(States, name, &State::Name);
  return found == States.end() ? nullptr : &*found;
}

// The first table that contains the trigger decides, even if the result is null. If `On` maps
// "hit" to an empty name and `Triggers` maps it to "Hurt", the shared entry isn't used and "hit"
// stays pending.
const Animation::State* Animation::NextState(const State& state, std::string_view trigger) const {
  if (const std::string* stateTarget = state.On.Find(trigger)) return FindState(*stateTarget);
  if (const std::string* sharedTarget = Triggers.Find(trigger)) return FindState(*sharedTarget);
  return FindState(trigger);
}

// Looks at all states, not just the current one, because a trigger may wait for a later state.
// State names count too, as NextState falls back to them.
bool Animation::HasTrigger(std::string_view name) const {
  return FindState(name) || Triggers.Contains(name) ||
         std::ranges::any_of(States, [&](const State& state) { return state.On.Contains(name); });
}

// A file can be based on another one: {"is": "Animations/Window", "clips": {...}} is merged into that file's content.
static Json LoadMerged(const std::string& path, int depth = 0) {
  Json file = Json::Parse(World::Current().Assets.Read(path, ".json"), path);
  if (file["is"].IsNull()) return file;
  // Cycles are detected by depth alone: two files based on each other alternate until depth 21 and
  // then fail. A chain of 21 bases still loads if the last one has no "is".
  if (depth > 20) throw Error(path + " is based on itself");
  Json base = LoadMerged(file["is"].Text(), depth + 1);
  file.Remove("is");
  base.Merge(file);
  return base;
}

void RegisterAnimations(World& world) {
  world.Assets.AddLoader<Animation>([&world](const std::string& path) -> std::unique_ptr<Animation> {
    // Null makes Assets::Load return null without caching anything, so a later call tries again.
    if (!path.starts_with("Animations/") || !world.Assets.Has(path, ".json")) return nullptr;
    try {
      return Animation::Parse(LoadMerged(path));
    } catch (JsonError& error) {
      error.PrependPath(path);
      throw;
    }
  });
}

}  // namespace Engine
