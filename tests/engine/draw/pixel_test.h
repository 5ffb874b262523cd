#pragma once

#include <gtest/gtest.h>

#include "engine/draw/graphics.h"
#include "engine/draw/mesh.h"
#include "engine/draw/offscreen_context.h"

// Draws on a screen of 64 x 64 pixels and checks their colours. One unit is one pixel, counted from the lower left
// corner.
struct PixelTest : testing::Test {
  static void SetUpTestSuite() {
    context = std::make_unique<Engine::OffscreenContext>();
    graphics = std::make_unique<Engine::Graphics>();
    graphics->SetScreen(64, 64, false);
  }
  // Destroys the context now. At the end of the program, it would be too late, because the driver has already cleaned
  // up.
  static void TearDownTestSuite() {
    graphics.reset();
    context.reset();
  }
  PixelTest() { ResetPainter(); }
  void ResetPainter() {
    painter.Clear();
    painter.View = {{2 / 64.f, 0}, {0, 2 / 64.f}, {-1, -1, 0}};
  }
  // Draws the painter's content on black. Returns the number of draw calls.
  int Show(Engine::Texture* target = nullptr) {
    int before = graphics->DrawCalls;
    graphics->BindTarget(target);
    graphics->Clear({0, 0, 0, 1});
    graphics->Draw(painter);
    shown = graphics->Read();
    return graphics->DrawCalls - before;
  }
  // Returns a colour such as "#ff8000". y is counted from the bottom.
  std::string At(int x, int y) const {
    const uint8_t* pixel = shown.At(x, shown.Height - 1 - y);
    char text[8];
    std::snprintf(text, sizeof text, "#%02x%02x%02x", pixel[0], pixel[1], pixel[2]);
    return text;
  }
  static std::unique_ptr<Engine::Sprite> Square(unsigned rgba, int size = 16) {
    Engine::Pixels pixels(size, size);
    for (size_t i = 0; i < pixels.Data.size(); ++i) pixels.Data[i] = uint8_t(rgba >> (24 - 8 * (i % 4)));
    return Engine::Sprite::Make("Square", pixels);
  }
  void Paint(const Engine::Sprite& sprite, Rect area, const Engine::Material* material = nullptr, Color color = {}) {
    painter.Draw(sprite, area, {}, color, material);
  }

  static inline std::unique_ptr<Engine::OffscreenContext> context;
  static inline std::unique_ptr<Engine::Graphics> graphics;
  Engine::Painter painter;
  Engine::Pixels shown;
};
