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

// Brings whole trees of objects in front of each other, onto layers, into colours. Alphas, materials and the sprites'
// switch are in framework/scene_objects.h; a routine that leads a value from here to there is Engine::Animate.
class Utils {
public:
  using Object = Engine::Object;

  // Which orders may change: those between its bounds.
  struct OrderFilter {
    std::optional<int> BottomFilterValue;
    std::optional<int> TopFilterValue;
    bool IsFilteredOut(int order) const;
  };
  static constexpr OrderFilter WithoutShadows{-20000, {}};  // What lies that deep is on the ground, and stays there.

  static void SetSortingLayer(Object& object, Engine::SortingLayer layer);  // What is above all units stays there.
  static void SetLayer(Object& object, std::string_view name);  // Nothing without a render layer of this name.
  static void AddSortingLayer(Object& object, Engine::SortingLayer layer);  // For good, with a component.

  // Inactive ones too. What stands on a place of its own on the path, below a PathPositionOverrider, keeps its order.
  static void SetSortingOrderOffset(int offset, Object& object, OrderFilter filter = {});
  static void SetSortingOrderOffset(int offset, Engine::Renderer& renderer, OrderFilter filter = {});
  static void SetSortingOrder(int order, Object& object);  // Active ones only.
  static void ApplyAllSortingOverriders(Object& object,
                                        const std::function<int(float pathOffset)>& offsetToSortingOrder);

  // Lowest and highest of the active ones; INT_MAX and INT_MIN when there are none.
  static std::pair<int, int> SortingOrderOffsetLimits(const Object& object, OrderFilter filter = {});
  static void SetSortingOrderOffsetAbove(const Object& aboveWhat, Object& target, OrderFilter filter = {});
  static void SetSortingOrderOffsetAboveIgnoreNegative(const Object& aboveWhat, Object& target,
                                                       OrderFilter filter = {});
  static void SetSortingOrderOffsetBehind(const Object& behindWhat, Object& target, OrderFilter filter = {});

  // Pictures of the world or of the UI.
  static void SetColor(Object& object, Color color, bool excludeAlpha, bool isUI);
  static void EnableParticleRenderers(Object& object, bool enabled);
  static void FlipParticlesInGameObject(Object& object);  // In a mirrored one, so that they rise again.
  static void SetMaterialVector3(Engine::SpriteRenderer& sprite, std::string_view param1, float value1,
                                 std::string_view param2, float value2, std::string_view param3, float value3);
  static Engine::Coroutine FadeId(Ref<Object> object);  // It comes out of nothing within nine frames.

  static std::vector<Ref<const Engine::Sprite>> GetSpritesIn(const Object& object);  // Also those it can change to.

  // Gives the other object a component of the same class and with the same values, if need be a new one.
  template <class T>
  static Ref<T> CopyComponent(T& component, Object& destination) {
    return static_cast<T*>(CopyTo(component, destination));
  }

  // A canvas for something of the UI that is shown in the world, or none any longer.
  static void ShowInWorldSpace(Object& object, bool show, int order);
  static void ToggleGameObjectCanvas(bool on, Object& object);

  static bool IsPointerOverUIObject();
  static bool IsPointerOverUIObject(const std::vector<std::string>& objectNames);  // One of these, maybe behind others.
  static bool IsPointerOverGameObject2();                                          // The mouse, or any of the fingers.
  static bool IsPointInsideBox(Vector2 center, Vector2 size, Vector2 point);       // Its edges are outside.

private:
  static Engine::Component* CopyTo(Engine::Component& component, Object& destination);
};

}  // namespace Lib::Vis
