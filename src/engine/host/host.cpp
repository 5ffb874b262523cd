#include "engine/host/host.h"

#include <SDL2/SDL.h>
#include <fmt/format.h>
#ifdef __GLIBC__
#include <malloc.h>
#endif

#include <algorithm>
#include <array>
#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <optional>
#include <string_view>
#include <thread>

#include "base/logging.h"
#include "engine/canvas/debug_gui.h"
#include "engine/canvas/event_system.h"
#include "engine/canvas/register.h"
#include "engine/core/input.h"
#include "engine/core/random.h"
#include "engine/core/register.h"
#include "engine/draw/camera.h"
#include "engine/draw/graphics.h"
#include "engine/draw/offscreen_context.h"
#include "engine/draw/register.h"
#include "engine/draw/scene_renderer.h"
#include "engine/sound/mixer.h"
#include "engine/sound/register.h"
#include "engine/system/clock.h"
#include "engine/system/device.h"
#include "engine/system/log.h"

namespace Engine {

static Key KeyOf(const SDL_Keysym& keysym) {
  if (keysym.sym == SDLK_AC_BACK) return Key::Back;
  if (keysym.sym == SDLK_KP_ENTER) return Key::Enter;
  return Key(keysym.sym);
}

static Key PhysicalKeyOf(const SDL_Keysym& keysym) {
  bool isLetter = keysym.scancode >= SDL_SCANCODE_A && keysym.scancode <= SDL_SCANCODE_Z;
  return isLetter ? Key('a' + keysym.scancode - SDL_SCANCODE_A) : KeyOf(keysym);
}

struct Host::Window {
  SDL_Window* window = nullptr;
  SDL_GLContext context = nullptr;
  std::optional<OffscreenContext> offscreen;
  // Seconds between screen refreshes. 0 if unknown or without vsync.
  double refreshInterval = 0;
  // The device's ID for each finger on the screen, or -1 for a free slot. The game identifies a finger by its index in
  // this list.
  std::vector<int64_t> fingers;

  ~Window() {
    if (context) SDL_GL_DeleteContext(context);
    if (window) SDL_DestroyWindow(window);
    if (window) SDL_Quit();
    if (window) Device = {};  // Reset the device's functions, because they use the window.
  }

  void Open(const HostOptions& options) {
    // Don't simulate mouse events for touches, or touches for the mouse.
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
    SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
    SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1");  // The click that activates the window also reaches the game.
    if (SDL_Init(SDL_INIT_VIDEO)) throw Error(fmt::format("Can't open a window: {}", SDL_GetError()));
    std::string_view driver = SDL_GetCurrentVideoDriver();
    if (!std::getenv("SDL_VIDEODRIVER") && (driver == "offscreen" || driver == "dummy"))
      throw Error("Can't open a window: there is no display. Use --headless to run without one.");
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
    SDL_GL_SetAttribute(SDL_GL_STENCIL_SIZE, 8);
    window = SDL_CreateWindow(options.Title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, options.Width,
                              options.Height, SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
    context = window ? SDL_GL_CreateContext(window) : nullptr;
    if (!context) throw Error(fmt::format("Can't open a window with OpenGL ES 3.0: {}", SDL_GetError()));
    if (SDL_GL_SetSwapInterval(1) == 0) {  // Vsync is enabled.
      SDL_DisplayMode mode;
      if (SDL_GetWindowDisplayMode(window, &mode) == 0 && mode.refresh_rate > 0)
        refreshInterval = 1.0 / mode.refresh_rate;
    }

    SDL_GetDisplayDPI(SDL_GetWindowDisplayIndex(window), &Device.DotsPerInch, nullptr, nullptr);
    Device.OpenUrl = OpenOnDesktop;
    Device.Share = ShareOnDesktop;
    Device.GoToBackground = [this] { SDL_MinimizeWindow(window); };
    Device.KeepScreenOn = [] { SDL_DisableScreenSaver(); };
    Device.KeyCap = [](char letter) {
      return SDL_GetKeyName(SDL_GetKeyFromScancode(SDL_Scancode(SDL_SCANCODE_A + letter - 'a')));
    };
    if (SDL_HasScreenKeyboardSupport())
      Device.ShowKeyboard = [](bool isShown) {
        if (isShown) SDL_StartTextInput();
        else SDL_StopTextInput();
      };
  }

  // Sets the icon for the taskbar and the title bar.
  void SetIcon(Pixels image) {
    SDL_Surface* surface = SDL_CreateRGBSurfaceWithFormatFrom(image.Data.data(), image.Width, image.Height, 32,
                                                              image.Width * 4, SDL_PIXELFORMAT_RGBA32);
    SDL_SetWindowIcon(window, surface);
    SDL_FreeSurface(surface);
  }

  // Returns the index of a finger in `fingers`. A new finger gets the lowest free index. The mouse is always finger 0.
  int FingerIndex(int64_t deviceId) {
    auto slot = std::find(fingers.begin(), fingers.end(), deviceId);
    if (slot == fingers.end()) slot = std::find(fingers.begin(), fingers.end(), -1);
    if (slot == fingers.end()) slot = fingers.insert(fingers.end(), deviceId);
    *slot = deviceId;
    return int(slot - fingers.begin());
  }
};

// Pastes the text from the clipboard. Under Wayland, the program that the text was copied from has to respond within 14
// milliseconds, so retry for a while if it was too busy.
static void Paste() {
  char* text = SDL_GetClipboardText();
  for (Uint32 deadline = SDL_GetTicks() + 200; !*text && SDL_HasClipboardText() && SDL_GetTicks() < deadline;) {
    SDL_free(text);
    text = SDL_GetClipboardText();
  }
  Input.Type(text);
  SDL_free(text);
}

// Makes the allocator return free memory to the system for other programs to use. By default, it keeps a lot of free
// memory, because several threads allocate large blocks for images.
static void ConfigureAllocator() {
#ifdef __GLIBC__
  mallopt(M_ARENA_MAX, 2);
  mallopt(M_MMAP_THRESHOLD, 256 * 1024);
  mallopt(M_TRIM_THRESHOLD, 1024 * 1024);
#endif
}

// Logs the game's errors as warnings, because the game has already handled them, for example by asking the player to
// try again.
static void LogError(std::string_view message) { Log(Severity::Warning, std::string(message)); }

Host::Host(const HostOptions& options) : options(options), window(std::make_unique<Window>()) {
  Dbg::Logging::ReportError = LogError;
  ConfigureAllocator();
  if (options.IsHeadless) {
    if (!options.IsRealTime) Clock::UseManualTime(Clock::UtcMilliseconds());
    Random.Seed(1);  // Makes headless runs reproducible.
    if (options.HasGraphics) window->offscreen.emplace();
  } else {
    window->Open(options);
  }
  Device.OpenUrl = [open = Device.OpenUrl](const std::string& address) {
    Input.DebounceTaps();  // A double tap should open only one page or e-mail.
    open(address);
  };
  if (window->context || window->offscreen) graphics = std::make_unique<Graphics>();
  Screen = {options.Width, options.Height};
  if (window->window) SDL_GL_GetDrawableSize(window->window, &Screen.Width, &Screen.Height);
  if (graphics) graphics->SetScreen(Screen.Width, Screen.Height, window->window);
  if (window->window) {  // Make the window black until the first scene is drawn.
    graphics->BindTarget();
    graphics->Clear({0, 0, 0, 1});
  }

  for (const auto& folder : options.Content) World.Assets.AddFolder(folder);
  if (window->window && World.Assets.Has("Icon", ".png"))
    RunGuarded("The window's icon", [&] { window->SetIcon(DecodeImage(World.Assets.Read("Icon", ".png"), "Icon")); });
  RegisterCore(World.Classes);
  RegisterDraw(World);
  RegisterCanvas(World);
  RegisterSound(World);
  renderer = std::make_unique<SceneRenderer>(World, graphics.get());
  renderer->ShouldPaintScreen = !options.IsHeadless;
  debugGui = std::make_unique<DebugGui>(World);
}

Host::~Host() { Speakers.Close(); }

void Host::Run() {
  while (!World.HasQuit) NextFrame();
}

void Host::NextFrame() {
  PollEvents();
  double now = Clock::RealSeconds();
  if (lastFrameTime == 0) lastFrameTime = now;
  if (options.IsRealTime) RunFrame(WaitForStep());
  else if (options.IsHeadless) RunFrame(options.Step);
  else RunFrame(now - lastFrameTime);
  lastFrameTime = now;
  if (!window->window) return;
  double step = 1.0 / std::max(1, Time.TargetRate);
  double nextFrameTime = lastFrameTime + step;
  if (renderer->HasPainted) {
    SDL_GL_SwapWindow(window->window);
    // The screen has just been updated. Its next update is due after `step`, so the next frame should begin one refresh
    // interval before that. This doesn't work if frames take longer than the interval.
    double swapTime = Clock::RealSeconds();
    bool isFastEnough = swapTime - lastFrameTime < 1.1 * window->refreshInterval;
    constexpr double maxAdvance = 0.001;  // How many seconds early a frame may start.
    if (isFastEnough) nextFrameTime = std::max(nextFrameTime - maxAdvance, swapTime + step - window->refreshInterval);
  }
  std::this_thread::sleep_for(std::chrono::duration<double>(nextFrameTime - Clock::RealSeconds()));
}

// Waits until the next frame of a real-time run is due. Returns the actual time since the last one, so that the game
// doesn't fall behind the other programs in a match.
double Host::WaitForStep() {
  using namespace std::chrono;
  std::this_thread::sleep_until(lastStepTime + duration_cast<steady_clock::duration>(duration<double>(options.Step)));
  steady_clock::time_point previousTime = std::exchange(lastStepTime, steady_clock::now());
  return duration<double>(lastStepTime - previousTime).count();
}

void Host::RunFrames(int count) {
  for (int i = 0; i < count && !World.HasQuit; ++i) {
    if (window->window) PollEvents();
    RunFrame(options.Step);
  }
}

void Host::RunFrame(double step) {
  if (options.IsHeadless) Clock::Advance(step);
  else Speakers.EnsureOpen(Clock::RealSeconds());
  Input.TapTolerance = EventSystem::TapTolerance();
  World.RunFrame(step);
  // Without a window, the driver would otherwise keep the commands of many frames in memory.
  if (window->offscreen) graphics->Finish();
}

Pixels Host::Screenshot() {
  if (!graphics) throw Error("Can't take a screenshot: rendering is disabled (--blind)");
  if (!renderer->ShouldPaintScreen) {  // Headless runs and hidden windows only paint for screenshots.
    renderer->PaintScreen();
    debugGui->Paint();
  }
  Pixels pixels = renderer->Read();
  for (size_t i = 3; i < pixels.Data.size(); i += 4) pixels.Data[i] = 255;  // Makes the image opaque.
  return pixels;
}

void Host::SaveScreenshot(const std::filesystem::path& file) {
  Pixels pixels = Screenshot();
  std::ofstream stream(file, std::ios::binary);
  stream << (file.extension() == ".jpg" ? EncodeJpeg(pixels) : EncodePng(pixels));
  if (!stream.flush()) throw Error(fmt::format("Can't write the screenshot {}", file.string()));
}

void Host::ShowMessage(const std::string& text) {
  std::fprintf(stderr, "%s\n", text.c_str());
  if (window->window)
    SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_ERROR, options.Title.c_str(), text.c_str(), window->window);
}

void Host::PollEvents() {
  auto flipY = [](float x, float y) { return Vector2(x, float(Screen.Height) - y); };
  float pixelsPerUnit = 1;  // Pixels per window unit. Mouse positions are in window units.
  if (window->window) {
    int width = 1, height = 1;
    SDL_GetWindowSize(window->window, &width, &height);
    pixelsPerUnit = float(Screen.Width) / float(std::max(1, width));
  }
  SDL_Event event;
  while (SDL_PollEvent(&event)) {
    auto mousePosition = [&](int x, int y) { return flipY(float(x) * pixelsPerUnit, float(y) * pixelsPerUnit); };
    auto fingerPosition = [&] {
      return flipY(event.tfinger.x * float(Screen.Width), event.tfinger.y * float(Screen.Height));
    };
    switch (event.type) {
      case SDL_QUIT: World.Quit(); break;
      case SDL_MOUSEBUTTONDOWN:
        if (event.button.button == SDL_BUTTON_LEFT) Input.Press(0, mousePosition(event.button.x, event.button.y));
        break;
      case SDL_MOUSEBUTTONUP:
        if (event.button.button == SDL_BUTTON_LEFT) Input.Release(0, mousePosition(event.button.x, event.button.y));
        break;
      case SDL_MOUSEMOTION:
        if (event.motion.state & SDL_BUTTON_LMASK) Input.Move(0, mousePosition(event.motion.x, event.motion.y));
        Input.Hover(mousePosition(event.motion.x, event.motion.y));
        break;
      case SDL_MOUSEWHEEL: Input.ScrollWheel(event.wheel.preciseY, event.wheel.preciseX); break;
      case SDL_FINGERDOWN: Input.Press(window->FingerIndex(event.tfinger.fingerId), fingerPosition()); break;
      case SDL_FINGERMOTION: Input.Move(window->FingerIndex(event.tfinger.fingerId), fingerPosition()); break;
      case SDL_FINGERUP: {
        int fingerIndex = window->FingerIndex(event.tfinger.fingerId);
        Input.Release(fingerIndex, fingerPosition());
        window->fingers[size_t(fingerIndex)] = -1;  // The next finger can get this index.
        break;
      }
      case SDL_KEYDOWN: {
        Key key = KeyOf(event.key.keysym);
        Input.PressKey(key, event.key.repeat, PhysicalKeyOf(event.key.keysym));
        if (key == Key('v') && event.key.keysym.mod & KMOD_CTRL) Paste();
        // Whatever is typed after Enter is handled in the next frame.
        if (key == Key::Enter && !event.key.repeat) return;
        break;
      }
      case SDL_KEYUP: Input.ReleaseKey(KeyOf(event.key.keysym), PhysicalKeyOf(event.key.keysym)); break;
      case SDL_TEXTINPUT: Input.Type(event.text.text); break;
      case SDL_APP_WILLENTERBACKGROUND: SetPaused(true); break;
      case SDL_APP_DIDENTERFOREGROUND: SetPaused(false); break;
      case SDL_WINDOWEVENT: HandleWindowEvent(event.window.event); break;
    }
  }
}

void Host::HandleWindowEvent(int event) {
  switch (event) {
    case SDL_WINDOWEVENT_MINIMIZED: SetPaused(true); [[fallthrough]];
    case SDL_WINDOWEVENT_HIDDEN: renderer->ShouldPaintScreen = false; break;
    case SDL_WINDOWEVENT_RESTORED: SetPaused(false); [[fallthrough]];
    case SDL_WINDOWEVENT_SHOWN:
    case SDL_WINDOWEVENT_EXPOSED:
      renderer->ShouldPaintScreen = true;
      renderer->IsStale = true;
      break;
    case SDL_WINDOWEVENT_FOCUS_GAINED: World.Focus(true); break;
    case SDL_WINDOWEVENT_FOCUS_LOST: World.Focus(false); break;
    case SDL_WINDOWEVENT_SIZE_CHANGED:
      SDL_GL_GetDrawableSize(window->window, &Screen.Width, &Screen.Height);
      graphics->SetScreen(Screen.Width, Screen.Height, true);
      renderer->IsStale = true;
      break;
  }
}

void Host::SetPaused(bool isPaused) {
  World.Pause(isPaused);
  Speakers.Pause(isPaused);
  // On a phone, no frames run while the game is in the background. That time doesn't count as game time.
  lastFrameTime = Clock::RealSeconds();
}

}  // namespace Engine
