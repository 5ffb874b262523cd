/*
 * Tests a template's object tree against the needs its components declare, and hands a sentence to
 * `report` for each need that isn't met. The checks change nothing in the tree, so a component can
 * make several in a row and each adds its own messages. The animation checks stop early when there
 * is no animator or no animation, because the later steps read from it.
 */
#include "engine/core/template_requirements.h"

#include <algorithm>

#include "engine/core/layers.h"

namespace Engine {

namespace {

// Counts matches at every depth but not `root` itself, and keeps searching below a match: a
// "Panel" inside a "Panel" gives 2.
int CountNamed(const Object& root, std::string_view name) {
  int count = 0;
  for (const Ref<Object>& child : root.Children()) {
    if (child->Name == name) count++;
    count += CountNamed(*child, name);
  }
  return count;
}

}  // namespace

void TemplateRequirements::Child(std::string_view name) {
  int count = CountNamed(object, name);
  if (count == 0) report("there is no child \"" + std::string(name) + "\"");
  if (count > 1) report("there are " + std::to_string(count) + " children \"" + std::string(name) + "\", expected one");
}

void TemplateRequirements::Layer(std::string_view name) {
  if (std::ranges::find(LayerNames(), name) == LayerNames().end())
    report("there is no render layer \"" + std::string(name) + "\"");
}

void TemplateRequirements::State(const Ref<Animator>& animator, std::string_view name) {
  if (!animator || !animator->Animation) report("there is no animation for the state \"" + std::string(name) + "\"");
  else if (!animator->Animation->FindState(name))
    report(animator->Animation->Path + " has no state \"" + std::string(name) + "\"");
}

void TemplateRequirements::Trigger(const Ref<Animator>& animator, std::string_view name, std::string_view event,
                                   std::string_view text) {
  std::string trigger = "the trigger \"" + std::string(name) + "\"";
  if (!animator || !animator->Animation) return report("there is no animation for " + trigger);
  const Animation& animation = *animator->Animation;
  if (!animation.HasTrigger(name)) return report(animation.Path + " doesn't define " + trigger);
  if (event.empty()) return;
  auto isExpectedEvent = [&](const ClipEvent& clipEvent) {
    return clipEvent.Call == event && (text.empty() || clipEvent.Text == text);
  };
  // The trigger may fire in whichever state is current, so each state is tested and gets at most
  // one message. The clip is checked for null before its loop flag and events are read.
  for (const Animation::State& state : animation.States) {
    const Animation::State* nextState = animation.NextState(state, name);
    std::string description = animation.Path + ": " + trigger + " leads from " + state.Name + " ";
    if (!nextState || !nextState->Clip) {
      report(description + "to no clip");
    } else if (nextState->Clip->IsLooping) {
      report(description + "to a clip that loops");
    } else if (std::ranges::none_of(nextState->Clip->Events, isExpectedEvent)) {
      report(description + "to a clip without the event " + std::string(event) + " " + std::string(text));
    }
  }
}

}  // namespace Engine
