/*
 * Runs text scripts against a host without graphics, and checks both a complete widget script and
 * the errors that scripts throw. The fixture turns each logged error into a test failure, so a
 * script can't pass while the engine complains. Expected problems therefore have to arrive as
 * exceptions, whose text the tests compare.
 */
#include "engine/host/script.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/host/host.h"
#include "engine/system/log.h"

using namespace Engine;

namespace {

struct ScriptTest : testing::Test {
  ScriptTest() {
    // Members are initialized before this body runs, so errors are only noticed once the host and
    // the script exist. The destructor unsubscribes before either of them is destroyed.
    subscription = Logged.Add([](const std::string& text, const std::string& trace, Severity severity) {
      if (severity >= Severity::Error) ADD_FAILURE() << text << " in " << trace;
    });
  }
  ~ScriptTest() override { Logged.Remove(subscription); }
  Subscription subscription;
  Host host{{.IsHeadless = true, .HasGraphics = false, .Content = {SOURCE_DIR "/content", BINARY_DIR "/content"}}};
  // Must be declared after the host, which it is constructed from.
  Script script{host};
};

}  // namespace

TEST_F(ScriptTest, RunsWidgetScript) { script.RunFile(SOURCE_DIR "/tests/engine/host/widgets.txt"); }

TEST_F(ScriptTest, FindsUntouchableParts) {
  int sceneCount = 0;
  // Wraps the given JSON in a scene with a camera, an event system and a canvas, then runs the
  // fingers command on it. Returns the error text, or an empty string if there was no problem. The
  // counter gives each scene a new name, so no call gets the scene of an earlier one.
  auto findProblems = [&](const std::string& button) {
    std::string scene = "Fingers" + std::to_string(++sceneCount);
    host.World.Assets.AddText(
        "Scenes/" + scene + ".json",
        R"({"children": [{"name": "Camera", "at": [0, 0, -10], "Camera": {}}, {"name": "Events", "EventSystem": {}},
      {"name": "Canvas", "Canvas": {"Camera": "/Camera"}, "children": [)" +
            button + "]}]}");
    try {
      script.Run("scene " + scene + "\nfingers");
    } catch (const std::exception& error) {
      return std::string(error.what());
    }
    return std::string();
  };
  EXPECT_EQ(findProblems(R"({"button": "All of it", "name": "Whole"})"), "");
  // The price is placed 120 below its button and ignores touches itself, so a finger on it reaches
  // neither.
  EXPECT_THAT(
      findProblems(
          R"({"button": "", "name": "Chest", "children": [{"block": "button gold", "name": "Price", "at": [0, -120], "touch": false}]})"),
      testing::HasSubstr("/Canvas/Chest at Price (640 440): nothing is touched"));
  // The panel comes later and is shifted to the right, so it covers the right side of the button
  // but not all of it.
  EXPECT_THAT(
      findProblems(
          R"({"button": "", "name": "Under"}, {"block": "panel paper", "name": "Over", "at": [150, 0], "size": [200, 200]})"),
      testing::HasSubstr("/Canvas/Under at upper right"));
}

TEST_F(ScriptTest, ErrorsNameTheFailingLine) {
  const char* cases[][2] = {{"tap BtnNone", "s:2: tap BtnNone: there is no active object BtnNone"},
                            {"tap", "expected a position"},
                            {"tap 3 x", "expected pixels from the top, found x"},
                            {"wait x", "expected seconds"},
                            {"jump", "there is no such command"},
                            {"expect Name \"Bob\"", "its text is"},
                            {"expect no Name", "it exists"},
                            {"key Any", "there is no key Any"},
                            {"tap BtnPlay now", "unexpected word now"}};
  for (auto [line, what] : cases) {
    try {
      script.Run("scene Gallery/Widgets # comment\n" + std::string(line), "s");
      // Only reached if the faulty line threw nothing.
      ADD_FAILURE() << line;
    } catch (const std::exception& error) {
      EXPECT_NE(std::string(error.what()).find(what), std::string::npos) << error.what();
    }
  }
}
