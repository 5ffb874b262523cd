#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/event.h"
#include "engine/draw/painter.h"
#include "engine/draw/text.h"

namespace Engine {

class World;

struct DebugStyle {
  float Size = 30;
  Color Text;
  Color Background = {0, 0, 0, 0};
  AlignX Align = AlignX::Left;
  bool Wraps = false;
};

// An immediate-mode GUI for developers, with panels such as consoles and test menus. Handlers of `Draw` recreate their
// panels every frame, and `Button` returns whether it has just been tapped. Positions are in pixels from the upper left
// corner of the screen, or of the enclosing window or scroll area.
class DebugGui {
public:
  explicit DebugGui(World& world);  // Create it after the SceneRenderer, so that its panels are drawn on top.
  ~DebugGui();
  static inline Event<DebugGui&> Draw;  // Sent once per frame.

  using Style = DebugStyle;
  static inline const Style DefaultStyle;
  static inline const Style ButtonStyle = {.Background = {0, 0, 0, 0.8f}, .Align = AlignX::Center};

  void Box(Rect area, Color color);
  void Label(Rect area, std::string_view text, const Style& style = DefaultStyle);
  // Returns true if it has just been tapped.
  bool Button(Rect area, std::string_view text, const Style& style = ButtonStyle);
  // Lets the developer edit `text`. `maxLength` is in bytes.
  void TextField(Rect area, std::string& text, int maxLength = 100, const Style& style = ButtonStyle);
  float HeightOf(std::string_view text, float width, const Style& style);

  void BeginWindow(Rect area, std::string_view caption);
  void EndWindow();
  // Begins a scroll area. Touches and the mouse wheel change `position`, which is how far the content has been scrolled
  // to the right and down.
  void BeginScroll(Rect area, Vector2& position, Vector2 contentSize);
  void EndScroll();

  void Paint();  // Draws the panels that the handlers created when `Draw` was last sent.
  // Returns true if a panel covers this point, in pixels from the lower left corner of the screen. The UI behind the
  // panel gets no touches there.
  static bool Covers(Vector2 pixel);

private:
  // The screen, a window or a scroll area.
  struct Container {
    Vector2 Origin;  // The position of its content on the screen.
    Rect ClipRect;   // The part of the screen where its content is visible.
  };
  void DrawFrame();
  Rect ToScreen(Rect area) const;
  bool IsVisible(Rect screenArea) const;
  // Converts a rectangle to coordinates with the origin in the lower left corner.
  static Rect FlipY(Rect screenArea);

  World& world;
  Painter painter;
  Mesh mesh;
  std::vector<Container> containers;
  std::vector<Rect> coveredAreas, lastCoveredAreas;
  Vector2 pointer, pressPoint;  // In pixels from the upper left corner of the screen.
  bool wasReleased = false;
  bool wasDrawn = false;  // Whether there were panels in the last frame.
  Rect activeField;       // The text field that is being edited.
  Engine::Text textLayout;
};

}  // namespace Engine
