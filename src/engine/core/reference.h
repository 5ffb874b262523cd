#pragma once

#include <string>
#include <string_view>
#include <type_traits>
#include <typeinfo>
#include <vector>

#include "base/fields.h"
#include "base/ref.h"
#include "engine/core/asset.h"
#include "engine/core/component.h"

// Fields that refer to objects, components or assets: Ref<Object>, Ref<Icon>, Ref<Sprite>, and lists of them. In files,
// they are strings:
//
//   "Panel/Icon"          a descendant of the component's object. ".." is the parent.
//   "."                   the component's object itself
//   "/Panel/Icon"         relative to the root of the template
//   "Stars/*"             in a list: all children of Stars. "Star*" is all children whose names begin with "Star".
//   "Prefabs/Ui/Tooltip"  another template. Other assets are always given by their path.
//
// To refer to a component, as in a Ref<Icon>, use the path of the component's object.
//
// If a field isn't set in the file, it refers to the descendant with the same name, ignoring case. A list contains that
// descendant's children instead. If there is no such descendant, a field named after its component class refers to that
// component on the object itself. Asset fields stay empty.
namespace Engine {

class Object;
template <class T>
T* Cast(Component* component);

using ComponentFilter = bool (*)(Component& component);
Object* ResolveObject(JsonView json);  // Returns null for null. Throws a JsonError if there is no such object.
Component* ResolveComponent(JsonView json, ComponentFilter isMatch);
Asset* ResolveAsset(JsonView json, const std::type_info& kind);
Asset* PlaceholderFor(JsonView json, const std::type_info& kind);
std::vector<Object*> ResolveObjects(JsonView json);  // Returns the targets of a list. Supports patterns.
Component* FindComponent(Object& object, ComponentFilter isMatch);
// Returns the object's copy if it is part of the tree that is being copied, otherwise the object itself.
Object* CopiedObject(Object* original);
Component* CopiedComponent(Component* original);
Json WriteReference(const Object* target);
Json WriteReference(const Component* target);
std::vector<Object*> ChildrenOf(const Object& object);

// While this exists, references in files are relative to the given object.
class ReferenceScope {
public:
  explicit ReferenceScope(Object& object);
  ~ReferenceScope();

private:
  Object* previousBase;
};

// Implemented by field types that can find their target by the field's name.
class AutoBindable {
public:
  virtual ~AutoBindable() = default;
  virtual void Bind(void* value, Object& object, std::string_view field) const = 0;
  virtual bool IsEmpty(const void* value) const = 0;
};
Object* FindByFieldName(Object& object, std::string_view field);
bool IsNamedLikeClass(const Component& component, std::string_view field);

template <class T>
struct Reference {
  static constexpr bool IsAsset = std::is_base_of_v<Asset, T>;
  static constexpr bool IsObject = std::is_same_v<std::remove_const_t<T>, Object>;
  static bool IsMatch(Component& component) { return Cast<T>(&component) != nullptr; }

  static Ref<T> ToRef(Component* component) { return component ? Ref<T>(Cast<T>(component), component) : nullptr; }
  static Ref<T> Read(JsonView json) {
    if constexpr (IsAsset) return static_cast<T*>(ResolveAsset(json, typeid(T)));
    else if constexpr (IsObject) return ResolveObject(json);
    else return ToRef(ResolveComponent(json, &IsMatch));
  }
  static Ref<T> FindOn(Object& object) {
    if constexpr (IsObject) return &object;
    else return ToRef(FindComponent(object, &IsMatch));
  }
  static Component* ToComponent(T* target) {  // T can be an interface.
    if constexpr (std::is_base_of_v<Component, T>) return target;
    else return dynamic_cast<Component*>(target);
  }
  static Ref<T> MapToCopy(const Ref<T>& original) {
    T* target = original.Get();
    if (!target) return nullptr;
    if constexpr (IsAsset) {
      return original;
    } else if constexpr (IsObject) {
      return CopiedObject(target);
    } else {
      Component* component = ToComponent(target);
      Component* copy = CopiedComponent(component);
      return copy == component ? original : ToRef(copy);
    }
  }
};

}  // namespace Engine

template <class T>
class ValueTypeOf<Ref<T>> : public ValueTypeBase<Ref<T>>, public Engine::AutoBindable {
  using Reference = Engine::Reference<T>;

public:
  void Read(void* value, JsonView json, const ReadOptions&) const override {
    if constexpr (Reference::IsAsset) {
      try {
        this->As(value) = Reference::Read(json);
      } catch (Error&) {
        this->As(value) = static_cast<T*>(Engine::PlaceholderFor(json, typeid(T)));
        throw;
      }
    } else {
      this->As(value) = Reference::Read(json);
    }
  }
  Json Write(const void* value, const WriteOptions&) const override {
    const Ref<T>& ref = this->As(value);
    if (!ref) return Json();
    if constexpr (Reference::IsAsset) return Json(ref->Path);
    else if constexpr (Reference::IsObject) return Engine::WriteReference(ref.Get());
    else return Engine::WriteReference(Reference::ToComponent(ref.Get()));
  }
  void Copy(void* to, const void* from) const override { this->As(to) = Reference::MapToCopy(this->As(from)); }

  bool IsEmpty(const void* value) const override { return !this->As(value); }
  void Bind(void* value, Engine::Object& object, std::string_view field) const override {
    if constexpr (!Reference::IsAsset) {
      if (Engine::Object* target = Engine::FindByFieldName(object, field)) this->As(value) = Reference::FindOn(*target);
      if constexpr (!Reference::IsObject) {
        if (this->As(value)) return;
        Engine::Component* component = Engine::FindComponent(object, &Reference::IsMatch);
        if (component && Engine::IsNamedLikeClass(*component, field)) this->As(value) = Reference::ToRef(component);
      }
    }
  }
};

template <class T>
class ValueTypeOf<std::vector<Ref<T>>> : public ValueTypeBase<std::vector<Ref<T>>>, public Engine::AutoBindable {
  using Reference = Engine::Reference<T>;

public:
  void Read(void* value, JsonView json, const ReadOptions&) const override {
    auto& list = this->As(value);
    list.clear();
    if constexpr (Reference::IsAsset) {
      for (auto [name, item] : json) list.push_back(Reference::Read(item));
    } else {
      for (Engine::Object* object : Engine::ResolveObjects(json)) AddMatch(list, object);
    }
  }
  Json Write(const void* value, const WriteOptions& options) const override {
    Json list = Json::List();
    for (const Ref<T>& ref : this->As(value)) list.Add(TypeOf<Ref<T>>().Write(&ref, options));
    return list;
  }
  void Copy(void* to, const void* from) const override {
    auto& list = this->As(to);
    list.clear();
    for (const Ref<T>& ref : this->As(from)) list.push_back(Reference::MapToCopy(ref));
  }

  bool IsEmpty(const void* value) const override { return this->As(value).empty(); }
  void Bind(void* value, Engine::Object& object, std::string_view field) const override {
    if constexpr (!Reference::IsAsset) {
      Engine::Object* target = Engine::FindByFieldName(object, field);
      if (!target) return;
      for (Engine::Object* child : Engine::ChildrenOf(*target)) AddMatch(this->As(value), child);
    }
  }

private:
  static void AddMatch(std::vector<Ref<T>>& list, Engine::Object* object) {
    if (Ref<T> found = Reference::FindOn(*object)) list.push_back(found);
  }
};
