#pragma once

#include <atomic>
#include <cstdint>
#include <type_traits>
#include <typeinfo>

#include "base/error.h"

// Whatever others may hold on to without keeping it alive: scene objects, their components, screens, services.
// A Ref to it reads as none from the moment it is gone.
class Tracked {
public:
  Tracked();
  Tracked(const Tracked&) : Tracked() {}
  Tracked& operator=(const Tracked&) { return *this; }

protected:
  ~Tracked();
  void InvalidateRefs();  // For what is gone before its memory is.

private:
  friend class LifetimeToken;
  uint32_t slot;
  uint32_t generation;
};

// Tells whether one particular Tracked is still there. Costs two words and a look.
class LifetimeToken {
public:
  LifetimeToken() = default;
  explicit LifetimeToken(const Tracked* of) : slot(of ? of->slot : 0), generation(of ? of->generation : 0) {}
  bool IsOver() const {  // Also of nobody's life.
    return generation == 0 || std::atomic_ref(generations[slot]).load(std::memory_order_relaxed) != generation;
  }
  bool IsSet() const { return generation != 0; }
  bool operator==(const LifetimeToken&) const = default;

private:
  friend class Tracked;
  static constexpr uint32_t MaxSlots = 1 << 22;
  // Of every slot; it grows when its owner goes. Memory that nobody used costs nothing.
  static uint32_t generations[MaxSlots];

  uint32_t slot = 0;
  uint32_t generation = 0;
};

[[noreturn]] void ThrowNullRef(const char* type);

// A handle on a Tracked. It can be tested at any time; using none is an Error, never a crash.
template <class T>
class Ref {
public:
  Ref() = default;
  Ref(std::nullptr_t) {}
  Ref(T* target) : target(target), life(target) {}
  Ref(T* target, const Tracked* of) : target(target), life(of) {}  // For an interface of something tracked.
  Ref(T* target, LifetimeToken life) : target(target), life(life) {}
  template <class U>
  requires std::is_convertible_v<U*, T*> Ref(const Ref<U>& other) : target(other.target), life(other.life) {}

  explicit operator bool() const { return !life.IsOver(); }
  T* Get() const { return life.IsOver() ? nullptr : target; }
  bool IsExpired() const { return target && life.IsOver(); }  // There was one.
  T* operator->() const { return &**this; }
  T& operator*() const {
    if (life.IsOver()) ThrowNullRef(typeid(T).name());
    return *target;
  }
  bool operator==(const Ref& other) const { return Get() == other.Get(); }
  bool operator==(const T* other) const { return Get() == other; }

private:
  template <class U>
  friend class Ref;
  T* target = nullptr;
  LifetimeToken life;
};

// A part that a template has to have: where it is missing, loading says so.
template <class T>
class RequiredRef : public Ref<T> {
public:
  using Ref<T>::Ref;
  RequiredRef() = default;
  RequiredRef(const Ref<T>& other) : Ref<T>(other) {}
};
