/*
 * Sets up a scene with a camera, an event system and a canvas, and acts as the player's finger on
 * it. A test puts objects on the canvas as JSON, moves the finger with Tap, Drag and Release, and
 * then looks at the outcome. Points are given in units of the canvas and converted by OnScreen.
 * The helpers let frames pass between the steps of a touch.
 */
#pragma once

#include "../core/world_test.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/event_system.h"
#include "engine/canvas/register.h"
#include "engine/core/input.h"
#include "engine/draw/register.h"
#include "engine/draw/scene_renderer.h"

// A canvas of 1920 x 1080 units on a screen of the same size, so that units are pixels. (0, 0) is the centre.
struct CanvasTest : WorldTest {
  CanvasTest() {
    using namespace Engine;
    // OnScreen adds half of this size, 960 and 540, so the two have to change together.
    Screen = {1920, 1080};
    world.Assets.AddFolder(SOURCE_DIR "/content");
    world.Assets.AddFolder(BINARY_DIR "/content");
    // The components must be registered before the template is loaded, as it refers to them by
    // name.
    RegisterDraw(world);
    RegisterCanvas(world);
    world.Assets.AddText("Prefabs/Test/Canvas.json", R"({
      "children": [{"name": "Camera", "at": [0, 0, -10], "Camera": {}}, {"name": "Events", "EventSystem": {"DragThreshold": 10}},
                   {"name": "Canvas", "Canvas": {"Camera": "/Camera"}}]})");
    Ref<Object> scene = Instantiate(world.Templates.Load("Prefabs/Test/Canvas"));
    canvas = scene->Find("Canvas");
    events = scene->FindInChildren<EventSystem>();
  }
  // Any problem in a template that a test has used fails that test at its end. \"{}\" is how
  // GoogleTest prints an empty container.
  ~CanvasTest() override { EXPECT_EQ(testing::PrintToString(world.Templates.Problems), "{}"); }

  // Creates an object on the canvas. `text` is its template as JSON.
  Ref<Engine::Object> Put(const std::string& text) {
    // The number gives each template its own path, so one can't be taken for another that was
    // loaded before.
    std::string path = "Prefabs/Test/Made" + std::to_string(++templateCount);
    world.Assets.AddText(path + ".json", text);
    Ref<Engine::Object> object = Instantiate(world.Templates.Load(path), canvas);
    Frames(1);
    return object;
  }
  static Vector2 OnScreen(Vector2 point) { return {point.x + 960, point.y + 540}; }
  void Tap(Vector2 point) {
    Engine::Input.Press(0, OnScreen(point));
    Frames(1);
    Engine::Input.Release(0, OnScreen(point));
    Frames(1);
  }
  // Leaves the finger on the screen at `to`, so that a test can look at the drag while it lasts.
  // Release ends it. The way is split evenly: two steps from -200 to 200 stop at 0 and 200.
  void Drag(Vector2 from, Vector2 to, int steps = 5) {
    Engine::Input.Press(0, OnScreen(from));
    Frames(1, 0.02);
    for (int i = 1; i <= steps; i++) {
      Engine::Input.Move(0, OnScreen(Lerp(from, to, float(i) / float(steps))));
      Frames(1, 0.02);
    }
  }
  void Release(Vector2 point) {
    Engine::Input.Release(0, OnScreen(point));
    Frames(1, 0.02);
  }
  // Returns the object's rectangle in the coordinates of the canvas.
  Rect AreaOf(const Ref<Engine::Object>& object) {
    auto corners = object->Get<Engine::Rectangle>()->Corners();
    // Corners 0 and 2 lie opposite each other. Rounding to tenths hides float errors, so tests can
    // compare for equality.
    Vector2 min = canvas->ToLocal(corners[0]).xy(), max = canvas->ToLocal(corners[2]).xy();
    auto round = [](float value) { return std::round(value * 10) / 10; };
    return {round(min.x), round(min.y), round(max.x - min.x), round(max.y - min.y)};
  }

  Engine::SceneRenderer sceneRenderer{world};  // Has no graphics, so nothing is drawn.
  Ref<Engine::Object> canvas;
  Ref<Engine::EventSystem> events;
  int templateCount = 0;
};

// GoogleTest finds this function by its name and uses it to print a Rect when a comparison fails.
inline void PrintTo(const Rect& rect, std::ostream* out) {
  *out << "[" << rect.x << ", " << rect.y << ", " << rect.width << ", " << rect.height << "]";
}
