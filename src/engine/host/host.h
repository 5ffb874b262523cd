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
  bool IsHeadless = false;  // No window or sound. Time advances by Step per frame, unless IsRealTime is set.
  bool HasGraphics = true;  // Whether a headless run can take screenshots. The screen is only drawn for those.
  double Step = 1.0 / 30;
  bool IsRealTime = false;  // Slows a headless run down to real time, for real-time matches with other programs.
  std::vector<std::filesystem::path> Content;  // Folders with the game's assets.
};

// Everything around the World: the window, touch, mouse and keyboard input, sound, the frame loop and screenshots.
class Host {
public:
  explicit Host(const HostOptions& options);
  ~Host();

  Engine::World World;

  void Run();                 // Runs until the game quits.
  void NextFrame();           // Runs one frame when it is due. Headless runs don't wait, unless IsRealTime is set.
  void RunFrames(int count);  // Runs frames without waiting.
  void SetStep(double seconds) { options.Step = seconds; }
  bool HasGraphics() const { return bool(graphics); }
  Pixels Screenshot();  // Returns an image of the last frame. Throws if this run has no graphics.
  // Prints the text, and shows it in a message box if there is a window. For fatal errors.
  void ShowMessage(const std::string& text);
  void SaveScreenshot(const std::filesystem::path& file);  // As PNG or JPEG, depending on the file extension.

private:
  void RunFrame(double step);
  void PollEvents();
  void HandleWindowEvent(int event);  // `event` is an SDL_WindowEventID.
  void SetPaused(bool isPaused);
  double WaitForStep();

  struct Window;
  HostOptions options;
  double lastFrameTime = 0;  // When NextFrame ran the last frame, or when the program was last paused or resumed.
  std::chrono::steady_clock::time_point lastStepTime = std::chrono::steady_clock::now();
  std::unique_ptr<Window> window;
  std::unique_ptr<Graphics> graphics;
  std::unique_ptr<SceneRenderer> renderer;
  std::unique_ptr<DebugGui> debugGui;
};

}  // namespace Engine
