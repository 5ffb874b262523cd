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

// Fields that point to something: Ref<Object>, Ref<Icon>, Ref<Sprite>, and lists of them. In a file they are texts:
//   "Panel/Icon"          the object below the one with the component, or the Icon on it; ".." is the object above
//   "."                   the object itself
//   "/Panel/Icon"         counted from the top of the template
//   "Stars/*"             in a list: all children of Stars; "Star*" all whose name begins so
//   "Prefabs/Ui/Tooltip"  another template; other kinds of assets always by their path
// A field that the file doesn't mention takes the descendant that has the field's name, in any letter case; a list
// takes that one's children; and a component field named like its class takes the one on the object itself.
namespace Engine {

class Object;
template <class T>
T* Cast(Component* component);

using ComponentFilter = bool (*)(Component& component);
Object* ResolveObject(JsonView from);  // Null for null; a JsonError when it leads nowhere.
Component* ResolveComponent(JsonView from, ComponentFilter fits);
Asset* ResolveAsset(JsonView from, const std::type_info& kind);
Asset* PlaceholderFor(JsonView from, const std::type_info& kind);
std::vector<Object*> ResolveObjects(JsonView from);  // All that a list with patterns names.
Component* FindComponent(Object& object, ComponentFilter fits);
Object* CopiedObject(Object* original);  // While a tree is copied: its copy, if it is in there.
Component* CopiedComponent(Component* original);
Json WriteReference(const Object* to);
Json WriteReference(const Component* to);
std::vector<Object*> ChildrenOf(const Object& object);

// While this stands, references in files count from this object.
class ReferenceScope {
public:
  explicit ReferenceScope(Object& object);
  ~ReferenceScope();

private:
  Object* before;
};

// A field that finds its target by itself.
class AutoBindable {
public:
  virtual ~AutoBindable() = default;
  virtual void Bind(void* value, Object& from, std::string_view field) const = 0;
  virtual bool IsEmpty(const void* value) const = 0;
};
Object* FindByFieldName(Object& from, std::string_view field);
bool IsNamedLikeClass(const Component& component, std::string_view field);

template <class T>
struct Reference {
  static constexpr bool IsAsset = std::is_base_of_v<Asset, T>;
  static constexpr bool IsObject = std::is_same_v<std::remove_const_t<T>, Object>;
  static bool IsMatch(Component& component) { return Cast<T>(&component) != nullptr; }

  static Ref<T> From(Component* component) { return component ? Ref<T>(Cast<T>(component), component) : nullptr; }
  static Ref<T> Read(JsonView from) {
    if constexpr (IsAsset) return static_cast<T*>(ResolveAsset(from, typeid(T)));
    else if constexpr (IsObject) return ResolveObject(from);
    else return From(ResolveComponent(from, &IsMatch));
  }
  static Ref<T> On(Object& object) {
    if constexpr (IsObject) return &object;
    else return From(FindComponent(object, &IsMatch));
  }
  static Component* ToComponent(T* target) {  // T may be an interface.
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
      return copy == component ? original : From(copy);
    }
  }
};

}  // namespace Engine

template <class T>
class ValueTypeOf<Ref<T>> : public ValueTypeBase<Ref<T>>, public Engine::AutoBindable {
  using Reference = Engine::Reference<T>;

public:
  void Read(void* value, JsonView from, const ReadOptions&) const override {
    if constexpr (Reference::IsAsset) {
      try {
        this->As(value) = Reference::Read(from);
      } catch (Error&) {
        this->As(value) = static_cast<T*>(Engine::PlaceholderFor(from, typeid(T)));
        throw;
      }
    } else {
      this->As(value) = Reference::Read(from);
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
  void Bind(void* value, Engine::Object& from, std::string_view field) const override {
    if constexpr (!Reference::IsAsset) {
      if (Engine::Object* named = Engine::FindByFieldName(from, field)) this->As(value) = Reference::On(*named);
      if constexpr (!Reference::IsObject) {
        if (this->As(value)) return;
        Engine::Component* own = Engine::FindComponent(from, &Reference::IsMatch);
        if (own && Engine::IsNamedLikeClass(*own, field)) this->As(value) = Reference::From(own);
      }
    }
  }
};

template <class T>
class ValueTypeOf<std::vector<Ref<T>>> : public ValueTypeBase<std::vector<Ref<T>>>, public Engine::AutoBindable {
  using Reference = Engine::Reference<T>;

public:
  void Read(void* value, JsonView from, const ReadOptions&) const override {
    auto& list = this->As(value);
    list.clear();
    if constexpr (Reference::IsAsset) {
      for (auto [name, item] : from) list.push_back(Reference::Read(item));
    } else {
      for (Engine::Object* object : Engine::ResolveObjects(from)) Add(list, object);
    }
  }
  Json Write(const void* value, const WriteOptions& rules) const override {
    Json list = Json::List();
    for (const Ref<T>& ref : this->As(value)) list.Add(TypeOf<Ref<T>>().Write(&ref, rules));
    return list;
  }
  void Copy(void* to, const void* from) const override {
    auto& list = this->As(to);
    list.clear();
    for (const Ref<T>& ref : this->As(from)) list.push_back(Reference::MapToCopy(ref));
  }

  bool IsEmpty(const void* value) const override { return this->As(value).empty(); }
  void Bind(void* value, Engine::Object& from, std::string_view field) const override {
    if constexpr (!Reference::IsAsset) {
      Engine::Object* named = Engine::FindByFieldName(from, field);
      if (!named) return;
      for (Engine::Object* child : Engine::ChildrenOf(*named)) Add(this->As(value), child);
    }
  }

private:
  static void Add(std::vector<Ref<T>>& list, Engine::Object* object) {
    if (Ref<T> found = Reference::On(*object)) list.push_back(found);
  }
};
