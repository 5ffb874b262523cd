#include "tools/reflection.h"

#include <fmt/format.h>

#include "base/error.h"

namespace Lib {

void* Reflection::Find(Engine::Component& object, std::string_view name, const ValueType& type) {
  const Engine::ComponentClass& componentClass = object.Class();
  const Field* field = componentClass.GetFields().Find(name, true);
  if (!field) throw Error(fmt::format("{} has no field \"{}\".", object.Describe(), name));
  if (field->Type != &type)
    throw Error(fmt::format("The field \"{}\" of {} is of another type.", name, object.Describe()));
  return field->AddressIn(componentClass.Record(object));
}

}  // namespace Lib
