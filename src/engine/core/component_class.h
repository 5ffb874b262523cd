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

// What a moment of an animation clip has to say to the operation that it names.
struct ClipEvent {
  std::string Call;
  float Time = 0;
  std::string Text;
  int Number = 0;
  float Value = 0;
  std::string Asset;
  std::string Clip;  // Which clip it came from.
  FIELDS(Call, Time, Text, Number, Value, Asset)
};

// The operations that clip events and messages may call by name: CALLABLE(OnDeath, OnSfxEvent), beside FIELDS.
// They take nothing, a text, a number or the whole ClipEvent. CALLABLE_WITH_BASE(Base, ...) adds to those of a base.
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

// What the engine knows about one class of components.
struct ComponentClass {
  struct Operation {
    std::string_view Name;
    void (*Call)(Component& on, const ClipEvent& event);
  };

  std::string Name;  // In templates; the C++ name for classes that templates don't know.
  int Index = 0;
  unsigned Hooks = 0;
  std::unique_ptr<Component> (*Make)() = nullptr;
  const Fields& (*GetFields)() = nullptr;
  std::ptrdiff_t RecordOffset = 0;  // From the Component to the class that its fields count from.
  std::vector<Operation> Operations;

  bool (*IsInstance)(const Component& one) = nullptr;  // Of this class or of one that derives from it.

  bool IsKindOf(const ComponentClass& base) const { return Make && base.IsInstance(*Make()); }
  bool Has(Hook hook) const { return Hooks & unsigned(hook); }
  void* Record(Component& of) const { return reinterpret_cast<char*>(&of) + RecordOffset; }
};

// The one description of T, made when it is first asked for.
template <class T>
ComponentClass& ClassOf();

// The component as a T, a class or an interface; null when it isn't one. As fast as comparing a number.
template <class T>
T* Cast(Component* component);

// The classes that templates can name. Every folder has a function that adds its own: void
// RegisterX(ComponentRegistry&).
class ComponentRegistry {
public:
  template <class... Classes>
  void Add() {  // Each under its own name.
    (Add(ClassOf<Classes>(), OwnName(typeid(Classes))), ...);
  }
  template <class T>
  void Add(std::string_view name) {
    Add(ClassOf<T>(), name);
  }
  const ComponentClass* Find(std::string_view name) const;
  const auto& All() const { return classes; }

private:
  static std::string OwnName(const std::type_info& type);  // "Chest" of App::Ui::Chest.
  void Add(ComponentClass& added, std::string_view name);

  Lib::DbDictionary<std::string, const ComponentClass*> classes;
};

}  // namespace Engine

#include "engine/core/component_class_inline.h"
