/*
 * Draws developer panels anew each frame and answers input while doing so. DrawFrame first
 * captures the pointer state, then sends Draw, whose handlers call the panel methods; these record
 * shapes in the painter, which Paint finally sends to the screen. A stack of containers turns
 * local positions into screen positions and limits what is visible and tappable. Layout uses a y
 * axis that points down, and FlipY converts areas just before they reach the painter.
 */
#include "engine/canvas/debug_gui.h"

#include <algorithm>

#include "engine/core/input.h"
#include "engine/core/world.h"
#include "engine/draw/camera.h"
#include "engine/draw/graphics.h"
#include "engine/draw/scene_renderer.h"
#include "engine/system/log.h"

namespace Engine {
namespace {

DebugGui* current = nullptr;
constexpr float captionHeight = 36, clickTolerance = 20, wheelStep = 60;

Rect Intersection(const Rect& a, const Rect& b) {
  Vector2 min = {std::max(a.x, b.x), std::max(a.y, b.y)},
          max = {std::min(a.Max().x, b.Max().x), std::min(a.Max().y, b.Max().y)};
  // If the rectangles don't overlap, the size becomes 0 instead of negative. For x ranges 0 to 10
  // and 20 to 30, min is 20 and max is raised from 10 to 20.
  return Rect::Between(min, {std::max(min.x, max.x), std::max(min.y, max.y)});
}

// Truncates a UTF-8 string to at most `size` bytes without splitting a character.
void ShortenText(std::string& text, size_t size) {
  // This check also keeps text[size] below in range. Bytes of the form 10xxxxxx continue a
  // character, so cutting the 3 bytes of "aé" to 2 backs up to 1 and leaves "a".
  if (size >= text.size()) return;
  while (size > 0 && (text[size] & 0xc0) == 0x80) size--;
  text.resize(size);
}

}  // namespace

DebugGui::DebugGui(World& world) : world(world) {
  current = this;
  world.Draw.Add<&DebugGui::DrawFrame>(this);
}

DebugGui::~DebugGui() {
  // The handler holds a pointer to this object, so it must go first. The world has to outlive the
  // GUI for this call.
  world.Draw.Remove<&DebugGui::DrawFrame>(this);
  current = nullptr;
}

bool DebugGui::Covers(Vector2 pixel) {
  if (!current) return false;
  Vector2 fromTop = {pixel.x, float(Screen.Height) - pixel.y};  // Panels are positioned from the top of the screen.
  // Uses the list of the last completed frame, because coveredAreas is only partly filled while
  // handlers run.
  return std::ranges::any_of(current->lastCoveredAreas, [&](const Rect& area) { return area.Contains(fromTop); });
}

void DebugGui::DrawFrame() {
  lastCoveredAreas.clear();
  if (!Draw.HasListeners()) {
    SceneRenderer* sceneRenderer = SceneRenderer::Current();
    // Clearing wasDrawn makes this happen once after the last panel disappears, not in every frame
    // without panels.
    if (wasDrawn && sceneRenderer) {
      sceneRenderer->IsStale = true;  // Erases the panels from the last frame.
      wasDrawn = false;
    }
    return;
  }
  wasDrawn = true;
  auto width = float(Screen.Width), height = float(Screen.Height);
  pointer = {Input.Pointer().x, height - Input.Pointer().y};
  if (Input.WasPressed()) {
    // Kept after the release, so that Button can compare where the tap began and ended. A press
    // anywhere also ends text editing; a tap on a field starts it again on release.
    pressPoint = pointer;
    activeField = {};
  }
  wasReleased = Input.WasReleased();
  painter.Clear();
  painter.View = {{2 / width, 0}, {0, 2 / height}, {-1, -1, 0}};  // Converts pixels to the range from -1 to 1.
  // The bottom container is the whole screen. It has no matching BeginClip, so EndScroll must
  // never pop it.
  containers = {{.Origin = {}, .ClipRect = {0, 0, width, height}}};
  RunGuarded("debug panels", [&] { Draw(*this); });
  while (containers.size() > 1) EndScroll();  // A handler that failed may have left windows or scroll areas open.
  std::swap(coveredAreas, lastCoveredAreas);
  coveredAreas.clear();
  if (SceneRenderer* sceneRenderer = SceneRenderer::Current(); sceneRenderer && sceneRenderer->ShouldPaintScreen) {
    if (!sceneRenderer->HasPainted) sceneRenderer->Repaint();  // Erases the panels from the last frame.
    Paint();
  }
}

void DebugGui::Paint() {
  SceneRenderer* sceneRenderer = SceneRenderer::Current();
  if (!sceneRenderer || !sceneRenderer->Graphics || !Draw.HasListeners()) return;
  sceneRenderer->Graphics->BindTarget();
  sceneRenderer->Graphics->Draw(painter);
}

Rect DebugGui::ToScreen(Rect area) const {
  area.x += containers.back().Origin.x;
  area.y += containers.back().Origin.y;
  return area;
}

bool DebugGui::IsVisible(Rect screenArea) const { return containers.back().ClipRect.Overlaps(screenArea); }

Rect DebugGui::FlipY(Rect area) {
  return {area.x, float(Screen.Height) - area.y - area.height, area.width, area.height};
}

void DebugGui::Box(Rect area, Color color) {
  area = ToScreen(area);
  if (!IsVisible(area) || color.a <= 0) return;
  // Only the visible part is recorded, so content scrolled out of view doesn't block touches.
  // Fully transparent boxes have already returned and block none.
  coveredAreas.push_back(Intersection(area, containers.back().ClipRect));
  const Texture& white = Texture::White();
  mesh.Clear();
  mesh.AddImage(FlipY(area), white, {0, 0, float(white.Width), float(white.Height)}, color);
  painter.Draw(mesh);
}

void DebugGui::Label(Rect area, std::string_view text, const Style& style) {
  Box(area, style.Background);
  area = ToScreen(area);
  if (!IsVisible(area) || text.empty()) return;
  textLayout.Set(text, {.Font = world.Assets.Load<Font>("Fonts/Text"),
                        .Size = style.Size,
                        .Color = style.Text,
                        .HorizontalAlign = style.Align,
                        .HasTags = false,
                        .WrapWidth = style.Wraps ? area.width : 0});
  mesh.Clear();
  textLayout.AddTo(mesh, FlipY(area), 1);
  // Cuts off text that doesn't fit into its area.
  painter.BeginClip(FlipY(area));
  painter.Draw(mesh);
  painter.EndClip();
}

// Uses the same font, size and wrapping as Label, so a label of this width needs the returned
// height.
float DebugGui::HeightOf(std::string_view text, float width, const Style& style) {
  textLayout.Set(text, {.Font = world.Assets.Load<Font>("Fonts/Text"),
                        .Size = style.Size,
                        .HasTags = false,
                        .WrapWidth = style.Wraps ? width : 0});
  return textLayout.Size().y;
}

bool DebugGui::Button(Rect area, std::string_view text, const Style& style) {
  Label(area, text, style);
  // A tap must begin and end in the visible part of the button and move less than clickTolerance,
  // so that dragging a scroll area doesn't press the buttons in it.
  Rect visibleArea = Intersection(ToScreen(area), containers.back().ClipRect);
  return wasReleased && visibleArea.Contains(pressPoint) && visibleArea.Contains(pointer) &&
         (pointer - pressPoint).Length() < clickTolerance;
}

void DebugGui::TextField(Rect area, std::string& value, int maxLength, const Style& style) {
  // Stored in screen coordinates, so a field that moves, for example by scrolling, stops being
  // edited.
  if (Button(area, value, style)) activeField = ToScreen(area);
  if (activeField != ToScreen(area)) return;  // Fields have no IDs, so they are identified by their position.
  value += Input.TypedText();
  // Dropping one byte is enough, because ShortenText then removes the rest of a multi-byte
  // character.
  if (Input.WasKeyPressed(Key::Backspace) && !value.empty()) ShortenText(value, value.size() - 1);
  ShortenText(value, size_t(maxLength));
  Box({area.x, area.y + area.height - 4, area.width, 4}, style.Text);  // Underline the field that is being edited.
}

void DebugGui::BeginWindow(Rect area, std::string_view caption) {
  Box(area, {0.1f, 0.1f, 0.1f, 0.8f});
  Label({area.x, area.y, area.width, captionHeight}, caption,
        {.Size = 24, .Background = {0, 0, 0, 0.8f}, .Align = AlignX::Center});
  Rect screenArea = ToScreen(area);
  // Pushed after the background and caption, which are positioned in the outer container. Content
  // starts at the window's top edge, so handlers must leave captionHeight free themselves.
  containers.push_back({screenArea.Min(), Intersection(screenArea, containers.back().ClipRect)});
  painter.BeginClip(FlipY(screenArea));
}

// A window and a scroll area each push one container and one clip, so both close the same way.
void DebugGui::EndWindow() { EndScroll(); }

void DebugGui::BeginScroll(Rect area, Vector2& position, Vector2 contentSize) {
  Rect screenArea = ToScreen(area), visibleArea = Intersection(screenArea, containers.back().ClipRect);
  // A drag belongs to the area where it began, even after the finger leaves it. The wheel instead
  // goes by the current pointer position.
  const Touch* firstTouch = Input.Find(0);
  // The content follows the finger. In touches, y points up; in `position`, it points down.
  if (firstTouch && visibleArea.Contains(pressPoint)) position += Vector2(-firstTouch->Delta.x, firstTouch->Delta.y);
  if (visibleArea.Contains(pointer)) position.y -= Input.Wheel() * wheelStep;
  // Content 500 wide in an area of 200 scrolls from 0 to 300. The inner max keeps the upper limit
  // at 0 when the content is smaller than the area.
  position.x = std::clamp(position.x, 0.0f, std::max(0.0f, contentSize.x - area.width));
  position.y = std::clamp(position.y, 0.0f, std::max(0.0f, contentSize.y - area.height));
  // With the area's top at 100 and a scroll position of 50, content at y = 0 lands at 50, above
  // the visible part.
  containers.push_back({screenArea.Min() - position, visibleArea});
  painter.BeginClip(FlipY(screenArea));
}

void DebugGui::EndScroll() {
  containers.pop_back();
  painter.EndClip();
}

}  // namespace Engine
