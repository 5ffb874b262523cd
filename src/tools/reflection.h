#pragma once

#include <string_view>

#include "base/fields.h"
#include "engine/core/component_class.h"

namespace Lib {

// Reads and writes the fields of any component by name, for tools that don't know its class:
//
//   Reflection::SetValue(*image, "Fill", 0.5f);
class Reflection {
public:
  // Throws an Error if the component has no such field, or if the field has another type.
  template <class T>
  static void SetValue(Engine::Component& inputObject, std::string_view propertyName, const T& propertyVal) {
    *static_cast<T*>(GetFieldAddress(inputObject, propertyName, TypeOf<T>())) = propertyVal;
    inputObject.FieldsChanged();
  }
  template <class T>
  static const T& GetValue(Engine::Component& inputObject, std::string_view propertyName) {
    return *static_cast<const T*>(GetFieldAddress(inputObject, propertyName, TypeOf<T>()));
  }

private:
  static void* GetFieldAddress(Engine::Component& object, std::string_view name, const ValueType& type);
};

}  // namespace Lib
