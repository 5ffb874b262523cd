#pragma once

#include <filesystem>
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/vector.h"
#include "engine/core/object.h"

namespace Engine {

class Host;

// Plays the game like a person, following a script with one command per line:
//
//   scene Gallery/Widgets
//   wait 1.5                          seconds
//   wait for BtnFight                 waits up to 15 seconds for this object to exist and be active
//   tap BtnFight                      scrolls to it if it is in a list. Fails if something else would be touched.
//   tap BtnBuy twice                  the second tap hits whatever is there by then
//   tap any 7                         taps a button or toggle that can be touched. The number selects which one.
//                                     Add "twice" for two taps.
//   tap first BtnOk BtnFight          taps the first of these that can be touched, if any
//   fingers                           fails if any part of a button can't be pressed. Lists what is hit instead.
//   swipes                            fails if a list doesn't follow a quick swipe, or doesn't stop when touched.
//                                     Tests several frame rates, and then resets the frame rate to 30.
//   press Card1 / move 640 300 / release      on separate lines. Add "finger 1" for a second finger.
//   drag Card1 to 640 300 in 0.05     seconds, 0.3 by default
//   frames 10                         sets the frame rate, to simulate a slow phone. Only works without a window.
//   type "Hello" / key Enter / turn -3        text, a key, and mouse wheel steps
//   shot lobby.png                    saves a screenshot
//   tree Panel                        prints the object and its descendants. Without a name, prints the whole scene.
//   copies                            prints how many copies of each template exist
//   expect Panel / expect no Panel / expect Title "Arena"
//
// The game adds tools, which can be used like commands. `expect windows "Shop UI 2000"` fails if the output of the tool
// `windows` doesn't contain this string. `wait for battle "3 bodies"` waits until the output of `battle` contains the
// string. To match a line break in the output, use a semicolon.
//
// A position is the name or path of an object, the text of a label in quotes, or pixels from the upper left corner, as
// in a screenshot.
class Script {
public:
  explicit Script(Host& host) : host(host) {}
  void RunFile(const std::filesystem::path& path);
  // Runs all commands in `text`. Errors contain `name` and the line.
  void Run(std::string_view text, std::string_view name = "script");

  using Arguments = std::vector<std::string>;
  std::map<std::string, std::function<std::string(const Arguments& words)>> Tools;  // Their output is printed.

  static std::string Describe(const Object& tree, int depth = 0);

private:
  void RunCommand(Arguments words);
  void Wait(double seconds);
  void WaitFor(Arguments& words);
  void Expect(Arguments& words);
  void PrintTree(Arguments& words);
  void Tap(int finger, Vector2 position, int times = 1);
  void Drag(int finger, Vector2 from, Vector2 to, double seconds);
  void TrySwipes();
  Ref<Object> FindObject(const std::string& name) const;
  void TapAny(size_t number, int times);
  void TapFirst(const Arguments& names);
  Vector2 ParsePosition(Arguments& words);  // Reads a position, and removes its words from the list.
  Vector2 TouchablePosition(Arguments& words);

  Host& host;
  std::map<int, Vector2> fingers;  // Where `press`, `move` or `release` last put each finger.
};

}  // namespace Engine
