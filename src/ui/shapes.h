#pragma once

#include <array>
#include <memory>
#include <string>
#include <vector>

#include "engine/canvas/graphic.h"
#include "engine/canvas/image.h"
#include "engine/core/coroutine.h"

// Pictures of templates that are more than a rectangle, or that change.
namespace Lib::Ui {

// A filled shape. Its corners are counted from its pivot, in parts of its rectangle; with UseAnimations they follow its
// children, which a clip may move.
class UIMesh final : public Engine::Graphic {
public:
  std::vector<Vector2> Vertices;
  bool Close = false;  // One more triangle, from the last corner to the first two.
  bool UseAnimations = false;
  FIELDS(Color, Named("Touch", CatchesTouches), Named("Material", material), Vertices, Close, UseAnimations)

  void AddVertexBetweenClosest(Vector2 at);  // On the edge that is nearest.
  void RemoveVertexAroundPosition(Vector2 at, float distance);
  std::vector<std::array<int, 3>> Triangles() const;
  void LateFrame() override;

protected:
  void Build(Engine::Mesh& mesh, Rect area, float pixelsPerUnit) override;
};

// Pointing upwards, as large as its rectangle.
class UITriangle final : public Engine::Graphic {
public:
  FIELDS(Color, Named("Touch", CatchesTouches), Named("Material", material), Named("Texture", texture))
  void SetTexture(Ref<const Engine::Texture> to);

protected:
  void Build(Engine::Mesh& mesh, Rect area, float pixelsPerUnit) override;

private:
  Ref<const Engine::Texture> texture;
};

// A band of light that runs across the picture on its object, again and again.
class ShineShaderEffect final : public Engine::Component {
public:
  RequiredRef<const Engine::Material> ShineMaterial;
  float Duration = 1;  // Of one run, in seconds, and how long until the next one.
  float Pause = 2;
  float Width = 0.25f;
  FIELDS(ShineMaterial, Duration, Pause, Width)
  void Started() override;

private:
  Engine::Coroutine Sweep();
  std::unique_ptr<Engine::Material> own;
};

// Two groups of images, of which one is seen; the other takes its place softly.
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
  Engine::Coroutine Switch(Images toActivate, Images toDeactivate, float left);
  Engine::CoroutineHandle blending;
};

}  // namespace Lib::Ui
