#pragma once

#include <array>
#include <memory>
#include <string>
#include <vector>

#include "engine/canvas/graphic.h"
#include "engine/canvas/image.h"
#include "engine/core/coroutine.h"

// Graphics for templates: polygons, moving highlights and cross-fades.
namespace Lib::Ui {

// A filled polygon. Its vertices are relative to its pivot, as fractions of its rectangle's size. If UseAnimations is
// true, each vertex follows one of the object's children, which animation clips can move.
class UIMesh final : public Engine::Graphic {
public:
  std::vector<Vector2> Vertices;
  bool Close = false;  // Adds a triangle between the last vertex and the first two.
  bool UseAnimations = false;
  FIELDS(Color, Named("Touch", CatchesTouches), Named("Material", material), Vertices, Close, UseAnimations)

  void AddVertexBetweenClosest(Vector2 position);  // Inserts a vertex into a nearby edge.
  void RemoveVertexAroundPosition(Vector2 position, float maxDistance);
  std::vector<std::array<int, 3>> Triangles() const;
  void LateFrame() override;

protected:
  void Build(Engine::Mesh& mesh, Rect area, float pixelsPerUnit) override;
};

// A triangle that points upwards and fills its rectangle.
class UITriangle final : public Engine::Graphic {
public:
  FIELDS(Color, Named("Touch", CatchesTouches), Named("Material", material), Named("Texture", texture))
  void SetTexture(Ref<const Engine::Texture> newTexture);

protected:
  void Build(Engine::Mesh& mesh, Rect area, float pixelsPerUnit) override;

private:
  Ref<const Engine::Texture> texture;
};

// Repeatedly sweeps a band of light across the image or sprite on its object.
class ShineShaderEffect final : public Engine::Component {
public:
  RequiredRef<const Engine::Material> ShineMaterial;
  float Duration = 1;  // Seconds per sweep.
  float Pause = 2;     // Seconds between two sweeps.
  float Width = 0.25f;
  FIELDS(ShineMaterial, Duration, Pause, Width)
  void Started() override;

private:
  Engine::Coroutine Sweep();
  std::unique_ptr<Engine::Material> ownMaterial;
};

// Cross-fades between two groups of images, only one of which is visible at a time.
class ImageBlend final : public Engine::Component {
public:
  struct Group {
    std::string Name;
    std::vector<Ref<Engine::Object>> GameObjects;
    FIELDS(Name, GameObjects)
  };
  float Duration = 0.3f;
  Group First;
  Group Second;
  FIELDS(Duration, First, Second)
  void SetGroup(std::string_view name, bool active, bool useAnim);

private:
  using Images = std::vector<Ref<Engine::Image>>;
  static Images ImagesOf(const Group& group);
  Engine::Coroutine CrossFade(Images toActivate, Images toDeactivate, float timeLeft);
  Engine::CoroutineHandle crossFade;
};

}  // namespace Lib::Ui
