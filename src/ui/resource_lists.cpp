/*
 * Looks up shared sprites, materials and objects by name in plain vectors. A missing name gives
 * null, except that GetSprite falls back to the first sprite of a list that isn't empty.
 */
#include "ui/resource_lists.h"

#include <algorithm>

#include "base/text.h"

using Extensions::Contains, Extensions::GetFilename;

namespace Lib::Ui {

template <class List, class Name>
static auto* FindIn(const List& list, std::string_view name, Name nameMember) {
  // A linear search, so the first of several equal names wins. The result points into the list and
  // becomes invalid if the vector reallocates.
  auto found = std::ranges::find(list, name, nameMember);
  return found == list.end() ? nullptr : &*found;
}

const std::vector<ResourceLists::SpriteRef>* ResourceLists::GetList(std::string_view name) const {
  const SpriteList* list = FindIn(Sprites, name, &SpriteList::Key);
  return list ? &list->Value : nullptr;
}

ResourceLists::SpriteRef ResourceLists::GetSprite(std::string_view listName, std::string_view spriteName) const {
  const std::vector<SpriteRef>* list = GetList(listName);
  if (!list || list->empty()) return nullptr;
  for (const SpriteRef& sprite : *list) {
    std::string name = sprite ? GetFilename(sprite->Path) : "";
    constexpr bool ignoreCase = true;
    // Equal length plus containment means equality without regard to case: "Gold" matches "gold",
    // but "gold_big" fails on length.
    bool hasSameName = name.size() == spriteName.size() && Contains(name, spriteName, ignoreCase);
    if (hasSameName) return sprite;
  }
  return list->front();  // The first sprite in each list is the default.
}

Ref<const Engine::Material> ResourceLists::GetSharedMaterial(std::string_view name) const {
  const MaterialInstance* found = FindIn(SharedMaterials, name, &MaterialInstance::Name);
  return found ? found->Material : nullptr;
}

Ref<Engine::Object> ResourceLists::GetGameObjectRes(std::string_view name) const {
  const GameobjectsList* found = FindIn(GameObjects, name, &GameobjectsList::Name);
  return found ? found->GoRes : nullptr;
}

}  // namespace Lib::Ui
