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

Rect Common(const Rect& a, const Rect& b) {
  Vector2 min = {std::max(a.x, b.x), std::max(a.y, b.y)},
          max = {std::min(a.Max().x, b.Max().x), std::min(a.Max().y, b.Max().y)};
  return Rect::Between(min, {std::max(min.x, max.x), std::max(min.y, max.y)});
}

}  // namespace

DebugGui::DebugGui(World& world) : world(world) {
  current = this;
  world.Draw.Add<&DebugGui::Run>(this);
}

DebugGui::~DebugGui() {
  world.Draw.Remove<&DebugGui::Run>(this);
  current = nullptr;
}

bool DebugGui::Covers(Vector2 pixel) {
  return current && std::ranges::any_of(current->lastCovered, [&](const Rect& area) {
           return area.Contains({pixel.x, float(Screen.Height) - pixel.y});
         });
}

void DebugGui::Run() {
  lastCovered.clear();
  if (!Draw.HasListeners()) {
    if (SceneRenderer* stage = SceneRenderer::Current(); stage && std::exchange(isShown, false)) stage->IsStale = true;
    return;
  }
  isShown = true;
  auto width = float(Screen.Width), height = float(Screen.Height);
  pointer = {Input.Pointer().x, height - Input.Pointer().y};
  if (Input.WasPressed()) {
    pressedAt = pointer;
    activeField = {};
  }
  isReleased = Input.WasReleased();
  painter.Clear();
  painter.View = {{2 / width, 0}, {0, 2 / height}, {-1, -1, 0}};
  frames = {{{}, {0, 0, width, height}}};
  RunGuarded("debug panels", [&] { Draw(*this); });
  while (frames.size() > 1) EndScroll();  // If a handler has failed, it may have left some open.
  std::swap(covered, lastCovered);
  covered.clear();
  if (SceneRenderer* stage = SceneRenderer::Current(); stage && stage->PaintsScreen) {
    if (!stage->HasPainted) stage->Repaint();  // Otherwise the panels would be drawn on top of those of the last frame.
    Paint();
  }
}

void DebugGui::Paint() {
  SceneRenderer* stage = SceneRenderer::Current();
  if (!stage || !stage->Card || !Draw.HasListeners()) return;
  stage->Card->BindTarget();
  stage->Card->Draw(painter);
}

Rect DebugGui::OnScreen(Rect area) const {
  area.x += frames.back().Origin.x;
  area.y += frames.back().Origin.y;
  return area;
}

bool DebugGui::IsVisible(Rect onScreen) const { return frames.back().ClipRect.Overlaps(onScreen); }

Rect DebugGui::FlipY(Rect area) {
  return {area.x, float(Screen.Height) - area.y - area.height, area.width, area.height};
}

void DebugGui::Box(Rect area, Color color) {
  area = OnScreen(area);
  if (!IsVisible(area) || color.a <= 0) return;
  covered.push_back(Common(area, frames.back().ClipRect));
  const Texture& white = Texture::White();
  mesh.Clear();
  mesh.AddPicture(FlipY(area), white, {0, 0, float(white.Width), float(white.Height)}, color);
  painter.Draw(mesh);
}

void DebugGui::Label(Rect area, std::string_view words, const Style& style) {
  Box(area, style.Background);
  area = OnScreen(area);
  if (!IsVisible(area) || words.empty()) return;
  text.Set(words, {.Font = world.Assets.Load<Font>("Fonts/Text"),
                   .Size = style.Size,
                   .Color = style.Text,
                   .HorizontalAlign = style.Align,
                   .HasTags = false,
                   .WrapWidth = style.Wraps ? area.width : 0});
  mesh.Clear();
  text.AddTo(mesh, FlipY(area), 1);
  painter.BeginClip(FlipY(area));
  painter.Draw(mesh);
  painter.EndClip();
}

float DebugGui::HeightOf(std::string_view words, float width, const Style& style) {
  text.Set(words, {.Font = world.Assets.Load<Font>("Fonts/Text"),
                   .Size = style.Size,
                   .HasTags = false,
                   .WrapWidth = style.Wraps ? width : 0});
  return text.Size().y;
}

bool DebugGui::Button(Rect area, std::string_view words, const Style& style) {
  Label(area, words, style);
  Rect seen = Common(OnScreen(area), frames.back().ClipRect);
  return isReleased && seen.Contains(pressedAt) && seen.Contains(pointer) &&
         (pointer - pressedAt).Length() < clickTolerance;
}

void DebugGui::TextField(Rect area, std::string& value, int maxLength, const Style& style) {
  if (Button(area, value, style)) activeField = OnScreen(area);
  if (activeField != OnScreen(area)) return;
  value += Input.TypedText();
  if (Input.WasKeyPressed(Key::Backspace) && !value.empty()) {
    do value.pop_back();
    while (!value.empty() && (value.back() & 0xc0) == 0x80);
  }
  if (value.size() > size_t(maxLength)) value.resize(size_t(maxLength));
  Box({area.x, area.y + area.height - 4, area.width, 4}, style.Text);
}

void DebugGui::BeginWindow(Rect area, std::string_view caption) {
  Box(area, {0.1f, 0.1f, 0.1f, 0.8f});
  Label({area.x, area.y, area.width, captionHeight}, caption,
        {.Size = 24, .Background = {0, 0, 0, 0.8f}, .Align = AlignX::Center});
  Rect onScreen = OnScreen(area);
  frames.push_back({onScreen.Min(), Common(onScreen, frames.back().ClipRect)});
  painter.BeginClip(FlipY(onScreen));
}

void DebugGui::EndWindow() { EndScroll(); }

void DebugGui::BeginScroll(Rect area, Vector2& position, Vector2 contentSize) {
  Rect onScreen = OnScreen(area), seen = Common(onScreen, frames.back().ClipRect);
  const Touch* finger = Input.Find(0);
  if (finger && seen.Contains(pressedAt)) position += Vector2(-finger->Delta.x, finger->Delta.y);
  if (seen.Contains(pointer)) position.y -= Input.Wheel() * wheelStep;
  position.x = std::clamp(position.x, 0.0f, std::max(0.0f, contentSize.x - area.width));
  position.y = std::clamp(position.y, 0.0f, std::max(0.0f, contentSize.y - area.height));
  frames.push_back({onScreen.Min() - position, seen});
  painter.BeginClip(FlipY(onScreen));
}

void DebugGui::EndScroll() {
  frames.pop_back();
  painter.EndClip();
}

}  // namespace Engine
