// The game.
//
//   vyx [--scene NAME] [--size 1280x720] [--headless] [--frames N] [--screenshot FILE] [--script FILE]
//   vyx --check
//
// --headless runs without a window, each frame 1/30 s after the last. After N frames the program ends. A script plays
// it like a person, takes pictures and ends with an error when something isn't as it says: engine/host/script.h. --check reads all templates,
// scenes and animations and tells what is wrong with them.

#include <cstdio>
#include <cstdlib>
#include <string>
#include <string_view>

#include "engine/host/host.h"
#include "engine/host/script.h"
#include "figure/figure.h"
#include "framework/register.h"
#include "gallery.h"
#include "ui/register.h"

int main(int count, char** arguments) {
  Engine::HostOptions options;
  options.Content = {CONTENT_DIR, BUILT_CONTENT_DIR};
  std::string scene = "Intro", screenshot, script;
  int frames = 0;
  bool isCheck = false;
  for (int i = 1; i < count; ++i) {
    std::string_view name = arguments[i];
    const char* value = i + 1 < count ? arguments[i + 1] : "";
    if (name == "--headless" || name == "--check") {
      options.IsHeadless = true;
      if (name == "--check") isCheck = true, options.HasPictures = false;
      continue;
    }
    ++i;
    if (name == "--scene") scene = value;
    else if (name == "--size") std::sscanf(value, "%dx%d", &options.Width, &options.Height);
    else if (name == "--frames") frames = std::atoi(value);
    else if (name == "--screenshot") screenshot = value;
    else if (name == "--script") script = value;
    else {
      std::fprintf(stderr, "vyx: \"%s\" is not an option.\n", arguments[i - 1]);
      return 2;
    }
  }

  try {
    Engine::Host host(options);
    host.World.Classes.Add<App::Vis::Figure>("Figure");
    Kelvar::RegisterFramework(host.World);
    Lib::Ui::RegisterUi(host.World);
    RegisterGallery(host.World);
    if (isCheck) return host.World.Templates.CheckAll().empty() ? 0 : 1;
    host.World.LoadScene(scene);
    if (!script.empty()) Engine::Script(host).RunFile(script);
    else if (frames > 0) host.RunFrames(frames);
    else host.Run();
    if (!screenshot.empty()) host.SaveScreenshot(screenshot);
  } catch (const std::exception& error) {
    std::fprintf(stderr, "vyx: %s\n", error.what());
    return 1;
  }
}
