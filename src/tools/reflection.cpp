/*
 * Finds a component's field by name and returns its address, or throws an Error if the name or the
 * type doesn't match.
 */
#include "tools/reflection.h"

#include <fmt/format.h>

#include "base/error.h"

namespace Lib {

void* Reflection::GetFieldAddress(Engine::Component& object, std::string_view name, const ValueType& type) {
  const Engine::ComponentClass& componentClass = object.Class();
  constexpr bool isCaseSensitive = true;
  const Field* field = componentClass.GetFields().Find(name, isCaseSensitive);
  if (!field) throw Error(fmt::format("{} has no field \"{}\".", object.Describe(), name));
  // Types are compared by address, which relies on one ValueType object per type.
  if (field->Type != &type)
    throw Error(fmt::format("The field \"{}\" of {} is of another type.", name, object.Describe()));
  return field->AddressIn(componentClass.Record(object));
}

}  // namespace Lib
