#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/core/object.h"
#include "engine/draw/material.h"
#include "engine/draw/texture.h"

namespace Lib::Ui {

// Named images, materials and templates, such as chests, league badges and the greyscale material for locked items.
// Shared by many screens. Defined in content/Prefabs/Ui/UiResources.
class ResourceLists final : public Engine::Component {
public:
  using SpriteRef = Ref<const Engine::Sprite>;
  struct SpriteList {
    std::string Key;
    std::vector<SpriteRef> Value;
    FIELDS(Key, Value)
  };
  struct MaterialInstance {
    std::string Name;
    Ref<const Engine::Material> Material;
    FIELDS(Name, Material)
  };
  struct GameobjectsList {
    std::string Name;
    Ref<Engine::Object> GoRes;
    FIELDS(Name, GoRes)
  };

  std::vector<SpriteList> Sprites;
  std::vector<MaterialInstance> SharedMaterials;
  std::vector<GameobjectsList> GameObjects;
  FIELDS(Sprites, SharedMaterials, GameObjects)

  const std::vector<SpriteRef>* GetList(std::string_view name) const;
  // Returns a sprite by its name, or the first sprite in the list if none has that name.
  SpriteRef GetSprite(std::string_view listName, std::string_view spriteName) const;
  Ref<const Engine::Material> GetSharedMaterial(std::string_view name) const;
  Ref<Engine::Object> GetGameObjectRes(std::string_view name) const;
};

}  // namespace Lib::Ui
