#include "engine/core/component.h"

#include <cxxabi.h>

#include <cstdlib>

#include "engine/core/lifecycle.h"

namespace Engine {

void Component::SetEnabled(bool enabled) {
  isEnabled = enabled;
  if (owner && !isGone) Lifecycle::The().UpdateOn(*this);
}

void Component::Destroy() { Lifecycle::The().Mark(*this); }
void Component::DestroyNow() { Lifecycle::The().End(*this); }
bool Component::IsDying() const { return isMarked || isGone || owner->IsDying(); }

Ref<Object> Component::Find(std::string_view name) const { return owner->Find(name); }

std::string Component::Describe() const { return type->Name + " on " + owner->Path(); }

void NameClass(ComponentClass& made, const char* typeName) {
  static int count = 0;
  made.Index = count++;
  char* name = abi::__cxa_demangle(typeName, nullptr, nullptr, nullptr);
  made.Name = name ? name : typeName;
  std::free(name);
}

const ComponentClass* ComponentClasses::Find(std::string_view name) const {
  auto* found = classes.Find(name);
  return found ? *found : nullptr;
}

}  // namespace Engine
