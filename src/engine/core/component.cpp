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

static std::string Readable(const char* typeName) {
  char* name = abi::__cxa_demangle(typeName, nullptr, nullptr, nullptr);
  std::string readable = name ? name : typeName;
  std::free(name);
  return readable;
}

void NameClass(ComponentClass& made, const char* typeName) {
  static int count = 0;
  made.Index = count++;
  made.Name = Readable(typeName);
}

std::string ComponentClasses::OwnName(const std::type_info& type) {
  std::string name = Readable(type.name());
  return name.substr(name.rfind(':') + 1);
}

void ComponentClasses::Add(ComponentClass& added, std::string_view name) {
  added.Name = name;
  classes.Set(name, &added);
}

const ComponentClass* ComponentClasses::Find(std::string_view name) const {
  auto* found = classes.Find(name);
  return found ? *found : nullptr;
}

}  // namespace Engine
