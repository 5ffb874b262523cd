// The game.
//
//   vyx [--scene NAME] [--size 1280x720] [--headless] [--frames N] [--screenshot FILE]
//
// --headless runs without a window, each frame 1/30 s after the last. After N frames the program ends.

#include <cstdio>
#include <cstdlib>
#include <string>
#include <string_view>

#include "engine/host/host.h"
#include "engine/system/log.h"

int main(int count, char** arguments) {
  Engine::HostOptions options;
  options.Content = {CONTENT_DIR, BUILT_CONTENT_DIR};
  std::string scene = "Intro", screenshot;
  int frames = 0;
  for (int i = 1; i < count; ++i) {
    std::string_view name = arguments[i];
    const char* value = i + 1 < count ? arguments[i + 1] : "";
    if (name == "--headless") {
      options.IsHeadless = true;
      continue;
    }
    ++i;
    if (name == "--scene") scene = value;
    else if (name == "--size") std::sscanf(value, "%dx%d", &options.Width, &options.Height);
    else if (name == "--frames") frames = std::atoi(value);
    else if (name == "--screenshot") screenshot = value;
    else {
      std::fprintf(stderr, "vyx: \"%s\" is not an option.\n", arguments[i - 1]);
      return 2;
    }
  }

  Engine::Logged.Add([](const std::string& text, const std::string& trace, Engine::Severity severity) {
    const char* names[] = {"", "warning: ", "error: ", "exception: "};
    std::fprintf(stderr, "%s%s%s%s\n", names[size_t(severity)], text.c_str(), trace.empty() ? "" : " in ", trace.c_str());
  });
  try {
    Engine::Host host(options);
    host.World.LoadScene(scene);
    if (frames > 0) host.RunFrames(frames);
    else host.Run();
    if (!screenshot.empty()) host.SaveScreenshot(screenshot);
  } catch (const std::exception& error) {
    std::fprintf(stderr, "vyx: %s\n", error.what());
    return 1;
  }
}
