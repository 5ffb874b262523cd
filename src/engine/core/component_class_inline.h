/*
 * Collects at compile time which hooks a class overrides and which operations it offers, and
 * combines them with its factory, fields and type check. ClassOf does this once for each class, on
 * first use. Cast then uses the index assigned by InitClass to look up a cached pointer offset, so
 * that dynamic_cast is needed only once for each pair of target type and component class.
 */
#pragma once

// Creates a ComponentClass from a C++ class.

namespace Engine {

template <class Method, class BaseMethod>
struct OverridesHook : std::false_type {};
// The type of &T::Frame names the class that declares the method. If nobody overrides the hook,
// that is Component, and the constraint rejects it. An override inherited from a class between
// Component and T counts too. The parameters must match the hook's.
template <class T, class... Args>
requires(!std::is_same_v<T, Component>) struct OverridesHook<void (T::*)(Args...), void (Component::*)(Args...)>
    : std::true_type {
};

// Combines the bits of the overridden hooks: a class that overrides only Created and Frame gets 1
// | 8 = 9.
template <class T>
constexpr unsigned HooksOf() {
#define ENGINE_HOOK(name) \
  (OverridesHook<decltype(&T::name), decltype(&Component::name)>::value ? unsigned(Hook::name) : 0)
  return ENGINE_HOOK(Created) | ENGINE_HOOK(Enabled) | ENGINE_HOOK(Started) | ENGINE_HOOK(Frame) |
         ENGINE_HOOK(LateFrame) | ENGINE_HOOK(Disabled) | ENGINE_HOOK(Destroyed) | ENGINE_HOOK(Paused) |
         ENGINE_HOOK(FocusChanged) | ENGINE_HOOK(Quitting) | ENGINE_HOOK(PointerDown) | ENGINE_HOOK(PointerUp) |
         ENGINE_HOOK(TransformChanged) | ENGINE_HOOK(ParentChanged) | ENGINE_HOOK(ChildrenChanged) |
         ENGINE_HOOK(FieldsChanged) | ENGINE_HOOK(VisibilityChanged);
#undef ENGINE_HOOK
}

template <class T>
class OperationCollector {
public:
  explicit OperationCollector(std::vector<ComponentClass::Operation>& operations) : operations(operations) {}

  template <auto Method>
  void operator()(std::string_view name) {
    // Method is a template argument, not a capture, so the lambda converts to the plain function
    // pointer that Operation stores.
    operations.push_back({name, [](Component& component, const ClipEvent& event) {
                            T& target = static_cast<T&>(component);
                            // Chooses the argument by the method's parameter. Float needs an exact
                            // type comparison, because a method that takes an int could also be
                            // invoked with a float. Whatever matches none of the cases receives
                            // Number.
                            if constexpr (std::is_invocable_v<decltype(Method), T&>) (target.*Method)();
                            else if constexpr (std::is_invocable_v<decltype(Method), T&, const ClipEvent&>)
                              (target.*Method)(event);
                            else if constexpr (std::is_invocable_v<decltype(Method), T&, const std::string&>)
                              (target.*Method)(event.Text);
                            else if constexpr (std::is_same_v<decltype(Method), void (T::*)(float)>)
                              (target.*Method)(event.Value);
                            else (target.*Method)(event.Number);
                          }});
  }

private:
  std::vector<ComponentClass::Operation>& operations;
};

void InitClass(ComponentClass& newClass, const char* typeName);  // Sets the class's name and index.

template <class T>
ComponentClass& ClassOf() {
  // The object is never deleted, so references to it remain valid until the program ends.
  static ComponentClass& componentClass = *[] {
    auto* newClass = new ComponentClass;
    InitClass(*newClass, typeid(T).name());
    newClass->Hooks = HooksOf<T>();
    // Make stays null for abstract classes and those without a default constructor, and IsKindOf
    // is then false for them.
    if constexpr (std::is_default_constructible_v<T>) {
      newClass->Make = []() -> std::unique_ptr<Component> { return std::make_unique<T>(); };
    }
    newClass->IsInstance = [](const Component& component) { return dynamic_cast<const T*>(&component) != nullptr; };
    newClass->GetFields = []() -> const Fields& {
      if constexpr (HasFields<T>) return Fields::Of<T>();
      static const Fields none;
      return none;
    };
    T* dummy = reinterpret_cast<T*>(0x10000);
    // The address must not be null, because casting a null pointer gives null again and hides the
    // offset. If the Component base starts 16 bytes into T, the result is -16.
    newClass->RecordOffset = reinterpret_cast<char*>(dummy) - reinterpret_cast<char*>(static_cast<Component*>(dummy));
    // Without CALLABLE, Operations stays empty. A class that has no list of its own inherits its
    // base's.
    if constexpr (requires { T::template VisitCalls<T>(OperationCollector<T>(newClass->Operations)); }) {
      T::template VisitCalls<T>(OperationCollector<T>(newClass->Operations));
    }
    return newClass;
  }();
  return componentClass;
}

// Caches the offset of the base class T within each component class. Cast<T> has one table for each T.
class CastTable {
public:
  static constexpr std::ptrdiff_t Unknown = PTRDIFF_MIN;
  static constexpr std::ptrdiff_t None = PTRDIFF_MAX;
  std::ptrdiff_t& OffsetFor(const ComponentClass& type) {
    auto index = size_t(type.Index);
    // Index 5 in an empty table makes room for 21 entries. Growing invalidates references returned
    // earlier.
    if (index >= offsets.size()) offsets.resize(index + 16, Unknown);
    return offsets[index];
  }

private:
  std::vector<std::ptrdiff_t> offsets;
};

template <class T>
T* Cast(Component* component) {
  if constexpr (std::is_same_v<T, Component>) {
    return component;
  } else {
    static CastTable table;
    std::ptrdiff_t& offset = table.OffsetFor(component->Class());
    // All components of one class have the same layout, so the offset found for the first one is
    // valid for the rest. Failed casts are cached as well. Except when T is Component, `component`
    // must not be null, and its class must already be set.
    if (offset == CastTable::Unknown) {
      T* target = dynamic_cast<T*>(component);
      offset = target ? reinterpret_cast<char*>(target) - reinterpret_cast<char*>(component) : CastTable::None;
    }
    return offset == CastTable::None ? nullptr : reinterpret_cast<T*>(reinterpret_cast<char*>(component) + offset);
  }
}

}  // namespace Engine
