#pragma once

#include <cstdint>
#include <vector>

#include "base/ref.h"
#include "engine/draw/occlusion_culler.h"
#include "engine/draw/painter.h"
#include "engine/draw/pixels.h"

namespace Engine {

class Camera;
class Graphics;
class Renderer;
class SpriteMask;
class World;

// Draws each frame with all cameras. Then notifies the objects that have become visible or invisible. Without
// Graphics, it only determines what is visible, which is enough for runs without rendering.
class SceneRenderer {
public:
  explicit SceneRenderer(World& world, Engine::Graphics* graphics = nullptr);
  ~SceneRenderer();
  static SceneRenderer* Current();

  Engine::Graphics* const Graphics;  // Null in runs without rendering.
  void Draw(Camera& camera);         // Draws into the camera's target immediately, in addition to the regular frames.
  void PaintScreen();  // Draws the screen even if ShouldPaintScreen is false, for example for a screenshot.
  void Repaint();      // Draws the last frame again, for example to restore it before something else is drawn on top.
  // Returns the pixels of a render target, or those of the screen if `target` is null. Black without Graphics.
  Pixels Read(Texture* target = nullptr);

  bool ShouldPaintScreen = true;     // If false, only render targets are drawn, which is much faster.
  bool ShouldAlwaysRepaint = false;  // If false, a frame is drawn only if something has changed.
  bool HasPainted = false;           // Whether this frame has been drawn.
  bool IsStale = true;               // Forces the next frame to be drawn.
  // Number of visible renderers in this frame. Each is counted once for every camera that shows it.
  int DrawnCount = 0;

private:
  friend class Renderer;
  friend class Camera;
  friend class SpriteMask;
  struct Entry {
    uint64_t LayerAndOrder;
    float Depth;
    int TreeOrder;
    Engine::Renderer* Renderer;
  };
  // Everything that Graphics needs to draw what one camera shows.
  struct View {
    Painter Complete;
    Painter Culled = {};  // The same without invisible parts.
    Ref<Texture> Target;
    bool IsCleared;
    Color Background;
    bool operator==(const View& other) const;
  };
  void DrawAll();
  void SortCameras();
  void RecordViews();
  void CollectVisibleRenderers(const Camera& camera);
  // Returns false if the view doesn't have to be drawn, for example because `shouldDraw` is false. In that case, it
  // only records which renderers are visible.
  bool RecordView(Camera& camera, View& view, bool shouldDraw = true);
  void Paint(const View& view, const Painter& painter);
  void CutHoles(Painter& painter, const Renderer& renderer);
  void NotifyVisibility();

  static std::vector<Renderer*>& Renderers();  // Static, because components can exist without a SceneRenderer.
  static std::vector<Camera*>& Cameras();
  static std::vector<SpriteMask*>& Masks();

  World& world;
  // The views that are being recorded, and those of the last frame that was drawn. Only the first `viewCount` and
  // `paintedCount` entries are in use. The others are kept to reuse their memory.
  std::vector<View> views, paintedViews;
  size_t viewCount = 0, paintedCount = 0;
  View offscreenView;
  OcclusionCuller culler;
  std::vector<Entry> drawList;
  std::vector<Camera*> sortedCameras;
  std::vector<const SpriteMask*> drawnMasks, neededMasks;
  int holesVersion = 0;  // Painter::HolesVersion when `drawnMasks` were drawn.
  std::vector<Ref<Renderer>> changedRenderers;
};

}  // namespace Engine
