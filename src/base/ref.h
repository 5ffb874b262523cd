#pragma once

#include <atomic>
#include <cstdint>
#include <type_traits>
#include <typeinfo>

#include "base/error.h"

// Base class for everything a Ref can refer to, such as scene objects, components, assets and services. As soon as the
// object is destroyed, all Refs to it read as null.
class Tracked {
public:
  Tracked();
  Tracked(const Tracked&) : Tracked() {}
  Tracked& operator=(const Tracked&) { return *this; }

protected:
  ~Tracked();
  void InvalidateRefs();  // Invalidates all Refs now, for objects that count as destroyed before their memory is freed.

private:
  friend class LifetimeToken;
  uint32_t slot;
  uint32_t generation;
};

// Tells whether a particular Tracked object still exists. Cheap: it consists of two numbers, and the check is a single
// array look-up.
class LifetimeToken {
public:
  LifetimeToken() = default;
  explicit LifetimeToken(const Tracked* target)
      : slot(target ? target->slot : 0), generation(target ? target->generation : 0) {}
  bool IsOver() const {  // Whether the object has been destroyed. Also true for an empty token.
    return generation == 0 || std::atomic_ref(generations[slot]).load(std::memory_order_relaxed) != generation;
  }
  bool IsSet() const { return generation != 0; }
  bool operator==(const LifetimeToken&) const = default;

private:
  friend class Tracked;
  static constexpr uint32_t MaxSlots = 1 << 22;
  // The current generation of each slot. It increases when the slot's object is destroyed, which invalidates all tokens
  // of that object. The array is large, but untouched pages take no physical memory.
  static uint32_t generations[MaxSlots];

  uint32_t slot = 0;
  uint32_t generation = 0;
};

[[noreturn]] void ThrowNullRef(const char* type);

// A handle that doesn't keep its object alive, and reads as null once the object has been destroyed. Dereferencing a
// null Ref throws an Error instead of crashing.
template <class T>
class Ref {
public:
  Ref() = default;
  Ref(std::nullptr_t) {}
  Ref(T* target) : target(target), lifetime(target) {}
  // Refers to an interface that isn't Tracked itself. `owner` is the object that implements it.
  Ref(T* target, const Tracked* owner) : target(target), lifetime(owner) {}
  Ref(T* target, LifetimeToken lifetime) : target(target), lifetime(lifetime) {}
  template <class U>
  requires std::is_convertible_v<U*, T*> Ref(const Ref<U>& other) : target(other.target), lifetime(other.lifetime) {}

  explicit operator bool() const { return !lifetime.IsOver(); }
  T* Get() const { return lifetime.IsOver() ? nullptr : target; }
  // True if the target has been destroyed, false if there never was one.
  bool IsExpired() const { return target && lifetime.IsOver(); }
  T* operator->() const { return &**this; }
  T& operator*() const {
    if (lifetime.IsOver()) ThrowNullRef(typeid(T).name());
    return *target;
  }
  bool operator==(const Ref& other) const { return Get() == other.Get(); }
  bool operator==(const T* other) const { return Get() == other; }

private:
  template <class U>
  friend class Ref;
  T* target = nullptr;
  LifetimeToken lifetime;
};

// A component's Ref that must have a target. If the component's JSON template doesn't set it, the target is looked up
// by the field's name. If there is still no target once the template has been loaded, an error is reported.
template <class T>
class RequiredRef : public Ref<T> {
public:
  using Ref<T>::Ref;
  RequiredRef() = default;
  RequiredRef(const Ref<T>& other) : Ref<T>(other) {}
};
