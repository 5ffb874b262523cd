/*
 * Connects components to the Lifecycle, which carries out their activation and destruction, and
 * gives component classes their names and indices.
 */
#include "engine/core/component.h"

#include <cxxabi.h>

#include <cstdlib>

#include "engine/core/lifecycle.h"

namespace Engine {

void Component::SetEnabled(bool enabled) {
  isEnabled = enabled;
  // Before the component has an owner, only the flag is stored.
  if (owner && !isDestroyed) Lifecycle::Current().UpdateActivity(*this);
}

void Component::Destroy() { Lifecycle::Current().MarkForDestroy(*this); }
void Component::DestroyNow() { Lifecycle::Current().DestroyNow(*this); }
// The owner is only accessed if neither flag is set.
bool Component::IsDying() const { return isMarkedForDestruction || isDestroyed || owner->IsDying(); }

Ref<Object> Component::Find(std::string_view name) const { return owner->Find(name); }

std::string Component::Describe() const { return type->Name + " on " + owner->Path(); }

static std::string Demangle(const char* typeName) {
  // The demangled name is allocated with malloc, so it must be freed here. It is null on failure,
  // and then the raw name is used.
  char* name = abi::__cxa_demangle(typeName, nullptr, nullptr, nullptr);
  std::string readable = name ? name : typeName;
  std::free(name);
  return readable;
}

void InitClass(ComponentClass& newClass, const char* typeName) {
  static int count = 0;
  // Indices count up from 0 in the order of first use, which keeps the arrays in CastTable small.
  newClass.Index = count++;
  newClass.Name = Demangle(typeName);
}

std::string ComponentRegistry::UnqualifiedName(const std::type_info& type) {
  std::string name = Demangle(type.name());
  // Without a colon, rfind returns npos, and npos + 1 wraps around to 0, so the whole name is
  // kept.
  return name.substr(name.rfind(':') + 1);
}

void ComponentRegistry::Add(ComponentClass& newClass, std::string_view name) {
  newClass.Name = name;
  classes.Set(name, &newClass);
}

const ComponentClass* ComponentRegistry::Find(std::string_view name) const {
  auto* found = classes.Find(name);
  return found ? *found : nullptr;
}

}  // namespace Engine
