#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "engine/core/animator.h"
#include "engine/core/object.h"

namespace Engine {

// Checks whether a template meets a component's requirements. Components declare them in DeclareRequirements, which is
// called whenever a template is loaded. For example:
//
//   void Window::DeclareRequirements(TemplateRequirements& needs) const {
//     needs.Child("Panel");
//     needs.Trigger(Animator, "Open", "OnEvent", "OpenFinished");  // A coroutine waits for this event.
//   }
class TemplateRequirements {
public:
  TemplateRequirements(const Object& object, std::function<void(const std::string&)> report)
      : object(object), report(std::move(report)) {}

  void Child(std::string_view name);  // Requires exactly one descendant with this name.
  // Requires that the object, or its descendant `childName`, has a component of class T. A missing descendant isn't
  // reported: call Child to require it.
  template <class T>
  void Component(std::string_view childName = {}) {
    Ref<Object> target = childName.empty() ? Ref<Object>(const_cast<Object*>(&object)) : object.Find(childName);
    if (target && !target->Get<T>()) report(target->Name + " needs a " + ClassOf<T>().Name);
  }
  void Layer(std::string_view name);  // Requires that this render layer exists.

  // Requires that the animation defines this trigger. If `event` is given, the trigger also has to lead from every
  // state to a non-looping clip that contains this event.
  void Trigger(const Ref<Animator>& animator, std::string_view name, std::string_view event = {},
               std::string_view text = {});
  void State(const Ref<Animator>& animator, std::string_view name);

private:
  const Object& object;
  std::function<void(const std::string&)> report;
};

}  // namespace Engine
