#include "engine/core/animation.h"

#include <algorithm>

#include "engine/core/world.h"

namespace Engine {

namespace {

using PropertyType = Animation::PropertyType;

// Reads the name of a channel, such as "Body/Head.turn", ".x" for the animated object itself, or "Icon.Image.Color.a".
// "scale" results in two channels.
std::vector<Animation::Channel> ReadChannels(std::string_view text) {
  size_t dot = text.find('.');
  if (dot == text.npos) throw JsonError("expected an object and what moves of it, such as \"Body.turn\" or \".x\"");
  std::string target(text.substr(0, dot));
  std::string_view what = text.substr(dot + 1);
  if (!what.empty() && what[0] >= 'A' && what[0] <= 'Z') {
    size_t second = what.find('.');
    if (second == what.npos) throw JsonError("expected a component and its field");
    return {{target, PropertyType::Field, std::string(what.substr(0, second)), std::string(what.substr(second + 1))}};
  }
  static constexpr std::pair<std::string_view, PropertyType> names[] = {
      {"x", PropertyType::X},          {"y", PropertyType::Y},           {"z", PropertyType::Z},
      {"turn", PropertyType::Turn},    {"scaleX", PropertyType::ScaleX}, {"scaleY", PropertyType::ScaleY},
      {"active", PropertyType::Active}};
  for (auto [name, property] : names) {
    if (name == what) return {{target, property}};
  }
  if (what == "scale") return {{target, PropertyType::ScaleX}, {target, PropertyType::ScaleY}};
  throw JsonError("expected x, y, z, turn, scale, scaleX, scaleY, active or a component's field");
}

ClipEvent ReadEvent(JsonView text, float length) {
  ClipEvent event;
  JsonView time = text.IsList() ? text[0] : text["Time"];
  if (text.IsList()) {
    event.Call = text[1].Text();
    JsonView value = text[2];
    if (value.IsText()) event.Text = value.Text();
    if (value.IsNumber()) event.Value = value.Float(), event.Number = int(event.Value);
  } else {
    Json rest(text);
    rest.Remove("Time");
    event = ReadRecord<ClipEvent>(rest, {.ShouldRejectUnknown = true});
  }
  event.Time = time.IsText() && time.RawText() == "end" ? length : time.Float();
  if (event.Time < 0 || event.Time > length) throw JsonError("the clip is over when this event comes");
  return event;
}

}  // namespace

std::unique_ptr<Animation> Animation::Parse(JsonView text) {
  auto made = std::make_unique<Animation>();
  auto within = [](std::string_view place, const auto& read) {
    try {
      read();
    } catch (JsonError& error) {
      error.PrependPath(place);
      throw;
    }
  };

  auto readClip = [&](std::string_view name, JsonView clipText) {
    Clip clip{.Name = std::string(name)};
    clip.IsLooping = !clipText["loop"].IsNull() && clipText["loop"].Bool();
    JsonView length = clipText["length"];
    for (auto [channel, keys] : clipText) {
      if (channel == "loop" || channel == "length" || channel == "events") continue;
      within(channel, [&, channel = channel, keys = keys] {
        Track track;
        if (!keys.IsList() || keys.Size() == 0)
          throw JsonError("expected a list of keys, found " + keys.Write().substr(0, 60));
        if (!keys[size_t(0)][size_t(1)].IsNumber()) {
          for (auto [index, key] : keys) track.Steps.push_back({key[size_t(0)].Float(), Json(key[size_t(1)])});
          clip.Length = std::max(clip.Length, track.Steps.empty() ? 0 : track.Steps.back().first);
        } else {
          TypeOf<Curve>().Read(&track.Values, keys, {});
          clip.Length = std::max(clip.Length, track.Values.Length());
        }
        for (const Channel& wanted : ReadChannels(channel)) {
          if (!track.Steps.empty() && wanted.Property != PropertyType::Field) throw JsonError("expected numbers");
          auto known = std::ranges::find(made->Channels, wanted);
          track.Channel = size_t(known - made->Channels.begin());
          if (known == made->Channels.end()) made->Channels.push_back(wanted);
          clip.Tracks.push_back(track);
        }
      });
    }
    if (!length.IsNull()) clip.Length = length.Float();
    if (clip.IsLooping && clip.Length <= 0) throw JsonError("a loop needs a length above 0");
    for (auto [index, event] : clipText["events"]) {
      within("events", [&, event = event] { clip.Events.push_back(ReadEvent(event, clip.Length)); });
      clip.Events.back().Clip = clip.Name;
    }
    std::ranges::stable_sort(clip.Events, {}, &ClipEvent::Time);
    made->Clips.push_back(std::move(clip));
  };
  for (auto [name, clip] : text["clips"])
    within("clips", [&, name = name, clip = clip] { within(name, [&] { readClip(name, clip); }); });

  // Every clip is also a state, and the file can define more states.
  for (const Clip& clip : made->Clips) made->States.push_back({.Name = clip.Name, .Clip = &clip});
  for (auto [name, stateText] : text["states"]) {
    within(name, [&, name = name, stateText = stateText] {
      auto known = std::ranges::find(made->States, name, &State::Name);
      State& state = known != made->States.end() ? *known : made->States.emplace_back(State{.Name = std::string(name)});
      for (auto [word, value] : stateText) {
        if (word == "clip") {
          state.Clip = made->FindClip(value.Text());
          if (!state.Clip && !value.Text().empty()) throw JsonError("there is no clip " + value.Write());
        } else if (word == "speed") {
          state.Speed = value.Float();
        } else if (word == "speedBy") {
          state.SpeedParameter = value.Text();
        } else if (word == "next") {
          state.Next = value.Text();
        } else if (word == "relay") {
          state.Relay = value.Text();
        } else if (word == "on") {
          TypeOf<Lib::DbDictionary<std::string, std::string>>().Read(&state.On, value, {});
        } else {
          throw JsonError("unknown word \"" + std::string(word) + "\"");
        }
      }
    });
  }
  TypeOf<Lib::DbDictionary<std::string, std::string>>().Read(&made->Triggers, text["triggers"], {});

  if (!text["blend"].IsNull()) made->BlendSeconds = text["blend"].Float();

  auto mustBeState = [&](const std::string& name) {
    if (!name.empty() && !made->FindState(name)) throw JsonError("there is no state \"" + name + "\"");
  };
  for (const State& state : made->States) {
    mustBeState(state.Next);
    for (const auto& [trigger, next] : state.On) mustBeState(next);
  }
  for (const auto& [trigger, next] : made->Triggers) mustBeState(next);
  if (made->States.empty()) throw JsonError("has neither clips nor states");
  std::string start = text["start"].IsNull() ? made->States[0].Name : text["start"].Text();
  mustBeState(start);
  made->Start = made->FindState(start);
  return made;
}

const Animation::Clip* Animation::FindClip(std::string_view name) const {
  auto found = std::ranges::find(Clips, name, &Clip::Name);
  return found == Clips.end() ? nullptr : &*found;
}

const Animation::State* Animation::FindState(std::string_view name) const {
  auto found = std::ranges::find(States, name, &State::Name);
  return found == States.end() ? nullptr : &*found;
}

const Animation::State* Animation::NextState(const State& state, std::string_view trigger) const {
  if (const std::string* own = state.On.Find(trigger)) return FindState(*own);
  if (const std::string* shared = Triggers.Find(trigger)) return FindState(*shared);
  return FindState(trigger);
}

bool Animation::HasTrigger(std::string_view name) const {
  return FindState(name) || Triggers.Contains(name) ||
         std::ranges::any_of(States, [&](const State& state) { return state.On.Contains(name); });
}

// A file can be based on another one: {"is": "Animations/Window", "clips": {...}} is merged into that file's content.
static Json LoadMerged(const std::string& path, int depth = 0) {
  Json own = Json::Parse(World::Current().Assets.Read(path, ".json"), path);
  if (own["is"].IsNull()) return own;
  if (depth > 20) throw Error(path + " takes over from itself");
  Json full = LoadMerged(own["is"].Text(), depth + 1);
  own.Remove("is");
  full.Merge(own);
  return full;
}

void RegisterAnimations(World& world) {
  world.Assets.AddLoader<Animation>([&world](const std::string& path) -> std::unique_ptr<Animation> {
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
