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

// Plays the game as a person would, by a text with one command a line:
//
//   scene Gallery/Widgets
//   wait 1.5                          seconds
//   wait for BtnFight                 until it is there, for up to 15 seconds
//   tap BtnFight                      an error when something else gets the touch; lists scroll there
//   tap BtnBuy twice                  the second time on whatever lies there by then
//   tap any 7                         one of the buttons and switches within reach, always the same for a number; also "twice"
//   tap first BtnOk BtnFight          the first of them that a finger reaches, if any
//   fingers                           an error when a button doesn't answer all over; names what takes its touches
//   swipes                            an error when a list doesn't go along with a quick finger on any phone, or stand below it
//   press Card1 / move 640 300 / release      one after the other; add "finger 1" for a second one
//   drag Card1 to 640 300 in 0.05     seconds; 0.3 if left out
//   frames 10                         a second, from here on: a slow phone
//   type "Hello" / key Enter / turn -3        the mouse wheel
//   shot lobby.png                    a picture of the last frame
//   tree Panel                        what is on the screen, in words; all of it without a name
//   copies                            how many objects live of each template
//   expect Panel / expect no Panel / expect Title "Arena"
//
// and the game's own tools by their names: expect windows "Shop UI 2000" wants the tool's answer to say so,
// with a semicolon for a new line; wait for battle "3 bodies" waits until it does.
//
// Places are names of objects, paths, texts of labels in quotes, or pixels from the upper left, as in a screenshot.
class Script {
public:
  explicit Script(Host& host) : host(host) {}
  void RunFile(const std::filesystem::path& file);
  void Run(std::string_view text, std::string_view name = "script");  // An Error that names the line.

  using Arguments = std::vector<std::string>;
  std::map<std::string, std::function<std::string(const Arguments& words)>> Tools;  // What they answer is printed.

  static std::string Describe(const Object& tree, int depth = 0);

private:
  void Command(Arguments words);
  void Wait(double seconds);
  void Tap(int finger, Vector2 at, int times = 1);
  void Drag(int finger, Vector2 from, Vector2 to, double seconds);
  void TrySwipes();
  Ref<Object> Find(const std::string& name) const;
  void TapAny(size_t number, int times);
  void TapFirst(const Arguments& names);
  Vector2 ParsePosition(Arguments& words);  // Takes the words that name it.
  Vector2 TouchablePosition(Arguments& words);

  Host& host;
  std::map<int, Vector2> fingers;  // Where they are.
};

}  // namespace Engine
