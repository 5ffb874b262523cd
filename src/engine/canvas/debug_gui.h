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

// Consoles and test panels for developers. Whoever wants one draws it anew every frame, from a listener of `Draw`, and
// learns in the same call what was pressed. All places are in pixels of the screen from the upper left, or from that
// of the window or scrolled area around them.
class DebugGui {
public:
  explicit DebugGui(World& world);  // After the Stage: its panels lie above everything.
  ~DebugGui();
  static inline Event<DebugGui&> Draw;  // Once a frame.

  using Style = DebugStyle;
  static inline const Style DefaultStyle;
  static inline const Style ButtonStyle = {.Background = {0, 0, 0, 0.8f}, .Align = AlignX::Center};

  void Box(Rect area, Color color);
  void Label(Rect area, std::string_view text, const Style& style = DefaultStyle);
  bool Button(Rect area, std::string_view text, const Style& style = ButtonStyle);  // True when it was pressed.
  void TextField(Rect area, std::string& text, int maxLength = 100, const Style& style = ButtonStyle);
  float HeightOf(std::string_view text, float width, const Style& style);

  void BeginWindow(Rect area, std::string_view caption);
  void EndWindow();
  void BeginScroll(Rect area, Vector2& position, Vector2 contentSize);  // `position` follows the finger and the wheel.
  void EndScroll();

  void Paint();                       // What the last frame's listeners drew.
  static bool Covers(Vector2 pixel);  // From the lower left, as touches come. What lies below gets none of these.

private:
  struct Frame {
    Vector2 Origin;  // Of what is drawn in it, on the screen.
    Rect ClipRect;   // How much of the screen it leaves.
  };
  void Run();
  Rect OnScreen(Rect area) const;
  bool IsVisible(Rect onScreen) const;
  static Rect FlipY(Rect onScreen);  // From the lower left.

  World& world;
  Painter painter;
  Mesh mesh;
  std::vector<Frame> frames;
  std::vector<Rect> covered, lastCovered;
  Vector2 pointer, pressedAt;  // From the upper left.
  bool isReleased = false;
  bool isShown = false;
  Rect activeField;  // The text field that is written in.
  Engine::Text text;
};

}  // namespace Engine
