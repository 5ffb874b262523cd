/*
 * Writes damaged content files into a temporary folder, loads each one during a frame of a
 * headless host and compares what is logged. Every load goes through the logs helper, which
 * empties the collected text, runs one frame with a Loader component and returns the messages of
 * that frame.
 */
#include <gtest/gtest.h>

#include <filesystem>

#include "base/files.h"
#include "engine/core/coroutine.h"
#include "engine/draw/camera.h"
#include "engine/draw/font.h"
#include "engine/draw/material.h"
#include "engine/host/host.h"
#include "engine/sound/audio_clip.h"
#include "engine/system/log.h"

using namespace Engine;

namespace {

class Loader final : public Component {
public:
  std::function<void()> Load;
  void Frame() override { Load(); }
};

}  // namespace

// Each broken file causes an error that names the file and the position, and the game continues.
TEST(Host, ContinuesWithBrokenFiles) {
  // The process ID keeps simultaneous test runs out of each other's folders.
  std::filesystem::path folder = std::filesystem::temp_directory_path() / ("vyx_broken_" + std::to_string(getpid()));
  for (const char* name : {"Prefabs", "Sprites", "Audio", "Fonts", "Animations", "Materials"})
    std::filesystem::create_directories(folder / name);
  auto write = [&](const char* name, const char* text) { IOUtils::Save(text, (folder / name).string()); };
  // The text ends on its second line, which is the line that the error must name.
  write("Prefabs/Cut.json", "{\n  \"children\": [");
  // Contains two mistakes, a misspelt field and an unknown layer. Both must be reported, so
  // reading has to go on after the first.
  write("Prefabs/Odd.json", R"({"children": [{"name": "Eye", "Camera": {"Sice": 5, "Layers": ["Heaven"]}}]})");
  write("Sprites/Cut.png", "\x89PNG");
  write("Audio/Noise.ogg", "no sound");
  // This description is valid JSON. The font file that it refers to is broken, so the error must
  // name the .ttf file.
  write("Fonts/Worn.json", R"({"Files": ["Fonts/Worn"]})");
  write("Fonts/Worn.ttf", "no letters");
  write("Animations/Stiff.json", R"({"clips": {"Idle": {"Body.y": [[0, 0], [0, 1]]}}})");
  write("Materials/Torn.json", R"({"Values": {"_Gray": 1}})");

  HostOptions options{.Width = 64, .Height = 64, .IsHeadless = true, .Content = {folder}};
  Host host(options);
  World& world = host.World;
  std::string log;
  Subscription listening =
      Logged.Add([&](const std::string& text, const std::string&, Severity) { log += text + "\n"; });
  // Loading happens inside a component's frame, as in a game, so the host has to cope with the
  // error. The log is cleared first, so the result holds only the messages of this call.
  auto logs = [&](std::function<void()> load) {
    log.clear();
    Ref<Loader> loader = Object::New("Loader")->Add<Loader>();
    loader->Load = std::move(load);
    host.RunFrames(1);
    // Otherwise this loader would run again in the next call and repeat its errors there.
    loader->Owner()->DestroyNow();
    return log;
  };
  EXPECT_EQ(logs([&] { world.Templates.Load("Prefabs/Cut"); }), "Prefabs/Cut, line 2: incomplete JSON\n");
  EXPECT_EQ(logs([&] { Instantiate(world.Templates.Load("Prefabs/Odd")); }),
            "Prefabs/Odd: /Odd/Eye: Camera.Sice: there is no such field\n"
            "Prefabs/Odd: /Odd/Eye: Camera: there is no render layer \"Heaven\"\n"
            "there is no render layer \"Heaven\"\n");
  EXPECT_NE(logs([&] { world.Assets.Load<Sprite>("Sprites/Cut"); }).find("Sprites/Cut.png"), log.npos);
  EXPECT_NE(logs([&] { world.Assets.Load<AudioClip>("Audio/Noise")->Length(); }).find("Audio/Noise.ogg"), log.npos);
  EXPECT_NE(logs([&] { world.Assets.Load<Font>("Fonts/Worn"); }).find("Fonts/Worn.ttf"), log.npos);
  EXPECT_NE(
      logs([&] { world.Assets.Load<Animation>("Animations/Stiff"); }).find("Animations/Stiff.clips.Idle.Body.y: "),
      log.npos);
  EXPECT_NE(logs([&] {
              world.Assets.Load<Material>("Materials/Torn");
            }).find("Material \"Materials/Torn\" has no value \"_Gray\""),
            log.npos);
  // Returns null for a file of another kind.
  EXPECT_EQ(logs([&] { EXPECT_FALSE(world.Assets.Load<Sprite>("Materials/Torn")); }), "");
  // A loader that does nothing logs nothing, so the messages above come from the files, and the
  // earlier errors don't recur.
  EXPECT_EQ(logs([] {}), "");
  // The listener refers to the local log, which is destroyed before the host. Messages during the
  // host's shutdown must no longer reach it.
  Logged.Remove(listening);
  std::filesystem::remove_all(folder);
}
