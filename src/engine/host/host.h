#pragma once

#include <chrono>
#include <filesystem>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/core/world.h"
#include "engine/draw/pixels.h"

namespace Engine {

class DebugGui;
class Graphics;
class SceneRenderer;

struct HostOptions {
  std::string Title = "Vyx";
  int Width = 1280;
  int Height = 720;
  bool IsHeadless = false;  // No window and no sound; time moves on by a fixed step.
  bool HasGraphics = true;  // A headless run paints a picture only when somebody wants to look.
  double Step = 1.0 / 30;
  bool IsRealTime = false;  // Then a headless run takes as long as it says, for whoever plays with others.
  std::vector<std::filesystem::path> Content;  // Folders whose files are the game's assets.
};

// The program around the game: the window with its fingers, mouse and keys, the frames, and pictures of them.
class Host {
public:
  explicit Host(const HostOptions& options);
  ~Host();

  Engine::World World;

  void Run();                 // Until the game quits.
  void NextFrame();           // One frame of Run.
  void RunFrames(int count);  // At once, without waiting for the clock.
  void SetStep(double seconds) { options.Step = seconds; }
  bool HasGraphics() const { return bool(graphics); }
  Pixels Screenshot();                                     // The last frame. An error without pictures.
  void ShowMessage(const std::string& text);               // In a box of the system's: the game can't draw any.
  void SaveScreenshot(const std::filesystem::path& file);  // PNG or JPEG, as its name says.

private:
  void RunFrame(double step);
  void PollEvents();
  double WaitForStep();

  struct Window;
  HostOptions options;
  double lastFrameTime = 0;  // When the last frame of Run began.
  std::chrono::steady_clock::time_point lastStepTime = std::chrono::steady_clock::now();
  std::unique_ptr<Window> window;
  std::unique_ptr<Graphics> graphics;
  std::unique_ptr<SceneRenderer> stage;
  std::unique_ptr<DebugGui> panels;
};

}  // namespace Engine
