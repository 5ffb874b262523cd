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

// The drawing half of a frame: all cameras one after the other, then who came into view or left it. Without Graphics
// it only looks, which is all that a run without pictures needs.
class SceneRenderer {
public:
  explicit SceneRenderer(World& world, Graphics* graphics = nullptr);
  ~SceneRenderer();
  static SceneRenderer* Current();

  Graphics* const Card;
  void Draw(Camera& camera);               // Once more, now, into its target.
  void PaintScreen();                      // Once more, by somebody who looks while PaintsScreen is off.
  void Repaint();                          // The last picture, for who has nothing else to show or paints upon it.
  Pixels Read(Texture* target = nullptr);  // What was drawn into it, or onto the screen. Black without Graphics.

  bool PaintsScreen = true;     // Else frames only find out who is in view, which is much quicker.
  bool RepaintsAlways = false;  // Else nothing is painted where nothing has changed.
  bool HasPainted = false;      // In this frame.
  bool IsStale = true;          // The next frame is painted in any case.
  int DrawnCount = 0;           // Renderers that were drawn in this frame.

private:
  friend class Renderer;
  friend class Camera;
  friend class SpriteMask;
  struct Entry {
    uint64_t LayerAndOrder;
    float Depth;
    int TreeOrder;
    Renderer* Item;
  };
  // What one camera shows, as the graphics card is told it.
  struct View {
    Painter Picture;
    Painter Shown = {};  // Without what nobody can see of it.
    Ref<Texture> Target;
    bool IsCleared;
    Color Background;
    bool operator==(const View& other) const;
  };
  void DrawAll();
  bool RecordView(Camera& camera, View& view, bool isWanted = true);  // False if there is nobody to paint for.
  void Paint(const View& view, const Painter& shown);
  void CutHoles(Painter& painter, const Renderer& renderer);
  void NotifyVisibility();

  static std::vector<Renderer*>& Renderers();  // They live without a stage, too.
  static std::vector<Camera*>& Cameras();
  static std::vector<SpriteMask*>& Masks();

  World& world;
  std::vector<View> views, painted;  // The next frame's and the last one's, and in the end what they have used before.
  size_t viewCount = 0, paintedCount = 0;
  View offscreenView;
  OcclusionCuller culler;
  std::vector<Entry> entries;
  std::vector<Camera*> order;
  std::vector<const SpriteMask*> holes, wanted;
  int holesVersion = 0;  // The painter's HolesVersion when they were cut last.
  std::vector<Ref<Renderer>> changed;
};

}  // namespace Engine
