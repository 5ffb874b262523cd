#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "base/color.h"
#include "engine/core/coroutine.h"
#include "engine/core/object.h"
#include "engine/draw/sprite_renderer.h"

namespace Lib::Vis {

// Changes the sorting orders, layers and colours of whole object trees. For alpha, materials and visibility of sprites,
// see framework/scene_objects.h. To animate a value, use Engine::Animate.
class Utils {
public:
  using Object = Engine::Object;

  // Restricts a change to renderers with a sorting order between two values (exclusive).
  struct OrderFilter {
    std::optional<int> BottomFilterValue;
    std::optional<int> TopFilterValue;
    bool IsFilteredOut(int order) const;
  };
  // Excludes shadows and everything else on the ground.
  static constexpr OrderFilter WithoutShadows{-20000, {}};

  // Skips canvases, as well as renderers on the layer AboveUnits.
  static void SetSortingLayer(Object& object, Engine::SortingLayer layer);
  // Moves the object and its children to the render layer with this name. Does nothing if there is no such layer.
  static void SetLayer(Object& object, std::string_view name);
  // Sets the layer and stores it in a SortingLayer component, which is added if necessary.
  static void AddSortingLayer(Object& object, Engine::SortingLayer layer);

  // Adds `offset` to the sorting orders of the object and its children, including inactive ones. Skips objects with a
  // PathPositionOverrider and their children, because they have their own depth on the lane.
  static void SetSortingOrderOffset(int offset, Object& object, OrderFilter filter = {});
  static void SetSortingOrderOffset(int offset, Engine::Renderer& renderer, OrderFilter filter = {});
  static void SetSortingOrder(int order, Object& object);  // Active objects only.
  static void ApplyAllSortingOverriders(Object& object,
                                        const std::function<int(float pathOffset)>& offsetToSortingOrder);

  // Returns the lowest and highest sorting order of all active renderers except canvases, or INT_MAX and INT_MIN if
  // there are none.
  static std::pair<int, int> SortingOrderOffsetLimits(const Object& object, OrderFilter filter = {});
  static void SetSortingOrderOffsetAbove(const Object& aboveWhat, Object& target, OrderFilter filter = {});
  static void SetSortingOrderOffsetAboveIgnoreNegative(const Object& aboveWhat, Object& target,
                                                       OrderFilter filter = {});
  static void SetSortingOrderOffsetBehind(const Object& behindWhat, Object& target, OrderFilter filter = {});

  // Changes UI images if `isUI` is true, otherwise sprites in the world.
  static void SetColor(Object& object, Color color, bool excludeAlpha, bool isUI);
  static void EnableParticleRenderers(Object& object, bool enabled);
  // If the object is mirrored, sets the rotation of its particle systems to 180 degrees.
  static void FlipParticlesInGameObject(Object& object);
  static void SetMaterialVector3(Engine::SpriteRenderer& sprite, std::string_view param1, float value1,
                                 std::string_view param2, float value2, std::string_view param3, float value3);
  static Engine::Coroutine FadeId(Ref<Object> object);  // Fades the object in over nine frames.

  // Returns the sprites of the object and its children, including all sprites of SpriteSwappers.
  static std::vector<Ref<const Engine::Sprite>> GetSpritesIn(const Object& object);

  // Copies the fields of `component` to the component of the same class in `destination`. Adds that component if
  // necessary.
  template <class T>
  static Ref<T> CopyComponent(T& component, Object& destination) {
    return static_cast<T*>(CopyTo(component, destination));
  }

  // Adds the canvas that a UI object needs to be visible in the world, or removes it if `show` is false.
  static void ShowInWorldSpace(Object& object, bool show, int order);
  static void ToggleGameObjectCanvas(bool on, Object& object);

  static bool IsPointerOverUIObject();
  // Returns true if an object with one of these names is under the pointer, even if it's covered by others.
  static bool IsPointerOverUIObject(const std::vector<std::string>& objectNames);
  static bool IsPointerOverGameObject2();                                     // Checks the pointer and all fingers.
  static bool IsPointInsideBox(Vector2 center, Vector2 size, Vector2 point);  // Excludes the edges.

private:
  static Engine::Component* CopyTo(Engine::Component& component, Object& destination);
};

}  // namespace Lib::Vis
