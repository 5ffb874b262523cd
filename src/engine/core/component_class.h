#pragma once

#include <cstddef>
#include <memory>
#include <string>
#include <string_view>
#include <type_traits>
#include <typeinfo>
#include <vector>

#include "base/dictionary.h"
#include "base/fields.h"
#include "engine/core/component.h"
#include "engine/core/reference.h"

namespace Engine {

// An event in an animation clip. Calls the operation named by `Call` on the object's components and passes the event's
// values to it.
struct ClipEvent {
  std::string Call;
  float Time = 0;
  std::string Text;
  int Number = 0;
  float Value = 0;
  std::string Asset;
  std::string Clip;  // Not in FIELDS: set to the clip that contains the event.
  FIELDS(Call, Time, Text, Number, Value, Asset)
};

// Lists the operations that clip events and World::Send can call by name: CALLABLE(OnDeath, OnSfxEvent). Write it next
// to FIELDS. An operation has at most one parameter: a string, a number or the whole ClipEvent.
// CALLABLE_WITH_BASE(Base, ...) adds operations to those of a base class.
#define CALLABLE(...)                                        \
  template <class Self, class Visitor>                       \
  static void VisitCalls([[maybe_unused]] Visitor&& visit) { \
    FIELDS_EXPAND(CALLABLE_EACH(__VA_ARGS__))                \
  }
#define CALLABLE_WITH_BASE(Base, ...)         \
  template <class Self, class Visitor>        \
  static void VisitCalls(Visitor&& visit) {   \
    Base::template VisitCalls<Self>(visit);   \
    FIELDS_EXPAND(CALLABLE_EACH(__VA_ARGS__)) \
  }
#define CALLABLE_EACH(method, ...)                   \
  visit.template operator()<&Self::method>(#method); \
  __VA_OPT__(CALLABLE_AGAIN FIELDS_PARENS(__VA_ARGS__))
#define CALLABLE_AGAIN() CALLABLE_EACH

enum class Hook : unsigned {
  Created = 1,
  Enabled = 2,
  Started = 4,
  Frame = 8,
  LateFrame = 16,
  Disabled = 32,
  Destroyed = 64,
  Paused = 128,
  FocusChanged = 256,
  Quitting = 512,
  PointerDown = 1024,
  PointerUp = 2048,
  TransformChanged = 4096,
  ParentChanged = 8192,
  ChildrenChanged = 16384,
  FieldsChanged = 32768,
  VisibilityChanged = 65536,
};

// Runtime type information about a component class.
struct ComponentClass {
  struct Operation {
    std::string_view Name;
    void (*Call)(Component& component, const ClipEvent& event);
  };

  std::string Name;  // The name in templates, or the C++ name if templates can't use the class.
  int Index = 0;
  unsigned Hooks = 0;
  std::unique_ptr<Component> (*Make)() = nullptr;
  const Fields& (*GetFields)() = nullptr;
  // Offset from the Component base subobject to the start of the whole object, which field offsets are relative to.
  std::ptrdiff_t RecordOffset = 0;
  std::vector<Operation> Operations;

  bool (*IsInstance)(const Component& component) = nullptr;  // Also true for derived classes.

  bool IsKindOf(const ComponentClass& base) const { return Make && base.IsInstance(*Make()); }
  bool Has(Hook hook) const { return Hooks & unsigned(hook); }
  void* Record(Component& component) const { return reinterpret_cast<char*>(&component) + RecordOffset; }
};

// Returns the ComponentClass of T, which is created on the first call.
template <class T>
ComponentClass& ClassOf();

// Casts a component to T, which can be a class or an interface. Returns null if the component isn't a T. Much faster
// than dynamic_cast, because the result is cached for each component class.
template <class T>
T* Cast(Component* component);

// The component classes that templates can use. Each source folder registers its classes in a function like RegisterUi.
class ComponentRegistry {
public:
  template <class... Classes>
  void Add() {  // Adds each class under its own name.
    (Add(ClassOf<Classes>(), UnqualifiedName(typeid(Classes))), ...);
  }
  template <class T>
  void Add(std::string_view name) {
    Add(ClassOf<T>(), name);
  }
  const ComponentClass* Find(std::string_view name) const;
  const auto& All() const { return classes; }

private:
  static std::string UnqualifiedName(const std::type_info& type);  // Returns "Chest" for App::Ui::Chest.
  void Add(ComponentClass& newClass, std::string_view name);

  Lib::DbDictionary<std::string, const ComponentClass*> classes;
};

}  // namespace Engine

#include "engine/core/component_class_inline.h"
