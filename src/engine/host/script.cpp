/*
 * Runs text scripts that play the game through simulated input and check what it shows. Run splits
 * the text into lines, and RunCommand takes words off the front of a line's list as it interprets
 * them, so a word left over at the end is an error. Input reaches the game when a frame runs,
 * which is why the input commands call host.NextFrame themselves. FindObject resolves names for
 * the commands, and TouchablePosition adds the check that a player could touch the object, too. A
 * failure is thrown as an exception, to which Run adds the script's name and line, and it ends the
 * script.
 */
#include "engine/host/script.h"

#include <fmt/format.h>
#include <fmt/ranges.h>

#include <algorithm>
#include <charconv>
#include <cstdio>
#include <fstream>
#include <sstream>

#include "engine/canvas/button.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "engine/canvas/scroll_view.h"
#include "engine/core/input.h"
#include "engine/host/host.h"
#include "engine/host/touch_checks.h"

namespace Engine {
namespace {

// The limit for `wait for`, in unscaled game time. It turns a wait for something that never
// appears into an error.
constexpr double maxWaitSeconds = 15;

// Splits at spaces, except in quotes. `tap "Play now" twice # again` becomes `tap`, `"Play now`
// and `twice`. A # starts a comment only at the beginning of a word, so `a#b` stays whole.
std::vector<std::string> SplitWords(std::string_view line) {
  std::vector<std::string> words;
  for (size_t position = 0; position < line.size();) {
    if (line[position] == ' ') {
      position++;
    } else if (line[position] == '#') {
      break;
    } else {
      bool isQuoted = line[position] == '"';
      // `find` returns npos if there is no further delimiter, and `min` turns that into the end of
      // the line. A string without a closing quote therefore extends to the end.
      size_t end = std::min(line.size(), line.find(isQuoted ? '"' : ' ', position + 1));
      // The opening quote is kept, to distinguish strings from names.
      words.emplace_back(line.substr(position, end - position));
      position = end + isQuoted;  // Also skips the closing quote.
    }
  }
  return words;
}

// The whole word has to be a number: `12` is one, but `12px` isn't. ParsePosition relies on this
// to tell coordinates from object names.
std::optional<float> ParseNumber(const std::string& word) {
  float value = 0;
  auto [end, error] = std::from_chars(word.data(), word.data() + word.size(), value);
  return error == std::errc() && end == word.data() + word.size() ? std::optional(value) : std::nullopt;
}

// Removes and returns the first word. `expected` describes it in the error message if the line is
// too short.
std::string TakeWord(std::vector<std::string>& words, const char* expected) {
  if (words.empty()) throw Error(fmt::format("expected {}", expected));
  std::string word = words.front();
  words.erase(words.begin());
  return word;
}

float ReadNumber(std::vector<std::string>& words, const char* expected) {
  std::string word = TakeWord(words, expected);
  if (std::optional<float> number = ParseNumber(word)) return *number;
  throw Error(fmt::format("expected {}, found {}", expected, word));
}

// Leaves the list unchanged if the word doesn't match, so callers can test for optional keywords.
bool TakeWordIf(std::vector<std::string>& words, std::string_view word) {
  if (words.empty() || words.front() != word) return false;
  words.erase(words.begin());
  return true;
}

// Returns the tool's output on one line.
std::string RunTool(const std::function<std::string(const Script::Arguments&)>& tool) {
  // Tools get no arguments here, unlike when they run as commands of their own. Because line feeds
  // are replaced, an expected text that spans two lines needs a semicolon between them.
  std::string output = tool({});
  std::ranges::replace(output, '\n', ';');
  return output;
}

Key ParseKey(const std::string& name) {
  constexpr std::pair<std::string_view, Key> keys[] = {{"Backspace", Key::Backspace},
                                                       {"Tab", Key::Tab},
                                                       {"Enter", Key::Enter},
                                                       {"Back", Key::Back},
                                                       {"Space", Key::Space},
                                                       {"Delete", Key::Delete},
                                                       {"Left", Key::Left},
                                                       {"Right", Key::Right},
                                                       {"Up", Key::Up},
                                                       {"Down", Key::Down},
                                                       {"Home", Key::Home},
                                                       {"End", Key::End},
                                                       {"F1", Key::F1}};
  for (auto [keyName, key] : keys) {
    if (keyName == name) return key;
  }
  // Other keys are named by their character, whose code is also the key's value. The host uses
  // Key('v') in the same way.
  if (name.size() == 1) return static_cast<Key>(name[0]);
  throw Error("there is no key " + name);
}

}  // namespace

void Script::RunFile(const std::filesystem::path& path) {
  std::ifstream file(path);
  if (!file) throw Error(fmt::format("Can't read the script {}", path.string()));
  std::ostringstream text;
  text << file.rdbuf();
  Run(text.str(), path.string());
}

// Stops at the first error or when the game quits. An error reads like `test.txt:3: tap Ok: there
// is no active object Ok`.
void Script::Run(std::string_view text, std::string_view name) {
  int lineNumber = 0;
  for (size_t lineStart = 0; lineStart < text.size() && !host.World.HasQuit;) {
    size_t lineEnd = std::min(text.size(), text.find('\n', lineStart));
    std::string_view line = text.substr(lineStart, lineEnd - lineStart);
    lineStart = lineEnd + 1;
    // Empty lines and comments count as well, so that the number matches the file.
    lineNumber++;
    try {
      if (Arguments words = SplitWords(line); !words.empty()) RunCommand(std::move(words));
    } catch (const std::exception& error) {
      throw Error(fmt::format("{}:{}: {}: {}", name, lineNumber, line, error.what()));
    }
  }
}

// The order of the branches matters: `wait for`, `tap any` and `tap first` have to be tested
// before plain `wait` and `tap`. Tools come last, so a built-in command takes precedence over a
// tool of the same name.
void Script::RunCommand(Arguments words) {
  std::string command = TakeWord(words, "a command");
  int finger = 0;
  // Takes `finger` and its number off the end of the line before the command sees its words.
  // `press 100 200 finger 1` leaves 100 and 200. Without this suffix, finger 0 is used.
  if (words.size() >= 2 && words[words.size() - 2] == "finger") {
    finger = int(ParseNumber(words.back()).value_or(0));
    words.resize(words.size() - 2);
  }
  if (command == "scene") {
    std::string scene = TakeWord(words, "a scene");
    if (!host.World.Assets.Has("Scenes/" + scene, ".json")) throw Error("there is no such scene");
    host.World.LoadScene(scene);
    host.NextFrame();  // The scene changes at the end of this frame.
    // Runs one frame in the new scene before the next command.
    host.NextFrame();
  } else if (command == "wait" && TakeWordIf(words, "for")) {
    WaitFor(words);
  } else if (command == "wait") {
    Wait(double(ReadNumber(words, "seconds")));
  } else if (command == "tap" && TakeWordIf(words, "any")) {
    auto number = size_t(ReadNumber(words, "a number"));
    TapAny(number, TakeWordIf(words, "twice") ? 2 : 1);
  } else if (command == "tap" && TakeWordIf(words, "first")) {
    // `exchange` empties the list, because TapFirst doesn't remove the names itself and the check
    // for unexpected words would fail.
    TapFirst(std::exchange(words, {}));
  } else if (command == "tap") {
    // Has to be a separate statement: the position's words come before `twice`, and C++ doesn't
    // specify the order in which a call's arguments are evaluated.
    Vector2 position = TouchablePosition(words);
    Tap(finger, position, TakeWordIf(words, "twice") ? 2 : 1);
  } else if (command == "fingers") {
    if (std::vector<std::string> problems = FindDeadTouchAreas(); !problems.empty())
      throw Error(fmt::format("these parts can't be touched:\n  {}", fmt::join(problems, "\n  ")));
  } else if (command == "press") {
    // Remembers the position, so that a later `move` or `release` can leave it out.
    fingers[finger] = TouchablePosition(words);
    Input.Press(finger, fingers[finger]);
    host.NextFrame();
  } else if (command == "move" || command == "release") {
    // A reference, so that a new position is also stored for the finger's next command. Unlike
    // `press`, these commands don't check what is at the position, because a finger may slide over
    // anything.
    Vector2& to = fingers[finger];
    if (!words.empty()) to = ParsePosition(words);
    if (command == "move") Input.Move(finger, to);
    else Input.Release(finger, to);
    if (finger == 0) Input.Hover(to);  // A mouse can also move with no button pressed.
    host.NextFrame();
  } else if (command == "drag") {
    Vector2 from = TouchablePosition(words);
    if (!TakeWordIf(words, "to")) throw Error("expected \"to\" and a position");
    Vector2 to = ParsePosition(words);
    Drag(finger, from, to, TakeWordIf(words, "in") ? double(ReadNumber(words, "seconds")) : 0.3);
  } else if (command == "swipes") {
    TrySwipes();
  } else if (command == "frames") {
    // `frames 20` makes each step 0.05 seconds. This lasts until the next `frames` or `swipes`
    // command.
    host.SetStep(1 / double(ReadNumber(words, "frames a second")));
  } else if (command == "type") {
    // Removes the opening quote that SplitWords kept. Words are never empty, so substr(1) can't
    // throw, even for an empty string in quotes.
    Input.Type(std::string_view(TakeWord(words, "a text in quotes")).substr(1));
    host.NextFrame();
  } else if (command == "key") {
    Key key = ParseKey(TakeWord(words, "a key"));
    Input.PressKey(key);
    // Runs a frame between pressing and releasing, so that the game sees the key held down.
    host.NextFrame();
    Input.ReleaseKey(key);
    host.NextFrame();
  } else if (command == "turn") {
    Input.ScrollWheel(ReadNumber(words, "steps of the wheel"));
    host.NextFrame();
  } else if (command == "shot") {
    std::filesystem::path file = TakeWord(words, "a file");
    // Without graphics, the command does nothing, so the same script also works in runs that can't
    // take screenshots.
    if (!host.HasGraphics()) return;
    if (file.has_parent_path()) std::filesystem::create_directories(file.parent_path());
    host.SaveScreenshot(file);
  } else if (command == "copies") {
    for (const auto& [path, count] : host.World.Templates.LiveCopies()) std::printf("%5d  %s\n", count, path.c_str());
  } else if (command == "tree") {
    PrintTree(words);
  } else if (command == "expect") {
    Expect(words);
  } else if (auto tool = Tools.find(command); tool != Tools.end()) {
    std::fputs(tool->second(std::exchange(words, {})).c_str(), stdout);
  } else {
    throw Error("there is no such command");
  }
  // Catches typing errors such as `tap Ok twcie`, which would otherwise count as a single tap.
  if (!words.empty()) throw Error("unexpected word " + words.front());
}

// Waits until an object exists, or until a tool's output contains a string.
void Script::WaitFor(Arguments& words) {
  std::string name = TakeWord(words, "what to wait for");
  double endTime = Time.UnscaledNow + maxWaitSeconds;
  auto tool = Tools.find(name);
  if (tool == Tools.end()) {
    while (!FindObject(name) && Time.UnscaledNow < endTime) host.NextFrame();
    // Looks again, because the loop also ends when the time is up.
    if (!FindObject(name)) throw Error(fmt::format("it doesn't exist after {} seconds", maxWaitSeconds));
    return;
  }
  std::string expectedText = TakeWord(words, "a text").substr(1);  // Without the opening quote.
  // Checks before running a frame, so a text that is already there costs no time.
  while (RunTool(tool->second).find(expectedText) == std::string::npos) {
    if (Time.UnscaledNow >= endTime)
      throw Error(fmt::format("\"{}\" isn't in its output after {} seconds: {}", expectedText, maxWaitSeconds,
                              RunTool(tool->second)));
    host.NextFrame();
  }
}

// Checks whether an object exists and what text it shows, or whether a tool's output contains a string.
void Script::Expect(Arguments& words) {
  bool shouldExist = !TakeWordIf(words, "no");
  std::string name = TakeWord(words, "an object");
  if (auto tool = Tools.find(name); tool != Tools.end()) {
    std::string output = RunTool(tool->second);
    std::string expectedText = TakeWord(words, "a text").substr(1);  // Without the opening quote.
    bool isFound = output.find(expectedText) != output.npos;
    // `no` inverts the check: the text must then be missing from the output.
    if (isFound != shouldExist) throw Error("its output is " + output);
    return;
  }
  Ref<Object> found = FindObject(name);
  if (bool(found) != shouldExist) throw Error(shouldExist ? "it doesn't exist" : "it exists");
  if (words.empty()) return;
  std::string text = TakeWord(words, "a text").substr(1);  // Without the opening quote.
  Ref<Label> label = found->FindInChildren<Label>();
  // An object's text has to match exactly, whereas a tool's output only has to contain the
  // expected text.
  if (!label || label->Text() != text) throw Error(fmt::format("its text is \"{}\"", label ? label->Text() : ""));
}

void Script::PrintTree(Arguments& words) {
  std::string tree;
  if (words.empty()) {
    for (const Ref<Object>& root : host.World.Roots()) tree += Describe(*root);
  } else {
    std::string name = TakeWord(words, "an object");
    Ref<Object> top = FindObject(name);
    if (!top) throw Error("there is no active object " + name);
    tree = Describe(*top);
  }
  std::fputs(tree.c_str(), stdout);
}

// Runs at least one frame, even for 0 seconds. With steps of 1/30, 0.1 seconds take three frames;
// without the tolerance, a sum slightly below 0.1 would cost a fourth.
void Script::Wait(double seconds) {
  double end = Time.UnscaledNow + seconds - 0.001;  // Tolerates rounding errors.
  do host.NextFrame();
  while (Time.UnscaledNow < end && !host.World.HasQuit);
}

// Simulates a device that reports the finger's position every 8 milliseconds, and the release together with the last
// position. All reports between two frames arrive together.
void Script::Drag(int finger, Vector2 from, Vector2 to, double seconds) {
  constexpr double reportInterval = 0.008;
  Input.Press(finger, from);
  double start = Time.UnscaledNow, reportedTime = 0;
  // Each frame is followed by the reports that were due during it. With frames of 33.3
  // milliseconds, the first one is followed by five, for 8 to 40 milliseconds, and the second by
  // four, up to 72. If `seconds` is 0, the loop is skipped, and so is the division by it.
  while (reportedTime < seconds) {
    host.NextFrame();
    while (reportedTime < std::min(seconds, Time.UnscaledNow - start)) {
      // The limit makes the last report land exactly on `to`. No frame runs between that report
      // and the release.
      reportedTime = std::min(seconds, reportedTime + reportInterval);
      Input.Move(finger, Lerp(from, to, float(reportedTime / seconds)));
    }
  }
  Input.Release(finger, to);
  // Continue until the game has received the release.
  do host.NextFrame();
  while (Input.Find(finger) && !Input.Find(finger)->IsOver());
}

// Tries nine combinations of frame rate and duration. At 10 frames a second, a swipe of 50
// milliseconds fits into a single frame, so the game gets all its movement at once.
void Script::TrySwipes() {
  std::vector<std::string> problems;
  int swipeCount = 0;
  for (int frameRate : {30, 15, 10}) {
    host.SetStep(1.0 / frameRate);
    for (double seconds : {0.05, 0.08, 0.12}) {
      auto swipe = [&](Vector2 from, Vector2 to) {
        Drag(0, from, to, seconds);
        swipeCount++;
      };
      for (const std::string& line : FindStuckLists(swipe, [&] { host.NextFrame(); }))
        problems.push_back(fmt::format("{} in {:.0f} ms at {} frames a second", line, seconds * 1000, frameRate));
    }
  }
  host.SetStep(HostOptions().Step);  // Back to the default.
  // The callback counts the swipes, so that a screen without lists fails instead of seeming to
  // pass.
  if (swipeCount == 0) throw Error("there is no list that can be scrolled");
  if (!problems.empty())
    throw Error(fmt::format("these lists don't follow the finger:\n  {}", fmt::join(problems, "\n  ")));
}

// Taps one of the buttons and toggles that can currently be touched. `number` selects which, and wraps around.
void Script::TapAny(size_t number, int times) {
  Vector2 screen(float(Screen.Width), float(Screen.Height));
  std::vector<std::pair<std::string, Vector2>> candidates;
  auto addCandidate = [&](const Component& target) {
    const Object& object = *target.Owner();
    Ref<Rectangle> rect = object.Get<Rectangle>();
    Ref<Canvas> canvas = object.FindInParents<Canvas>();
    Ref<Camera> camera = canvas ? canvas->ViewCamera() : nullptr;
    if (!rect || !camera) return;
    Vector2 pixel = camera->ToScreen(object.ToWorld(rect->Area().Center()));
    if (!Rect::Between({}, screen).Contains(pixel)) return;
    // Accepts a target only if it or one of its descendants is frontmost at its centre. Covered
    // buttons are left out instead of causing an error.
    if (Ref<Object> hit = Canvas::Pick(pixel).Object; hit && (hit.Get() == &object || hit->IsDescendantOf(object)))
      candidates.emplace_back(object.Path(), pixel);
  };
  for (const Ref<Button>& button : host.World.GetAll<Button>()) {
    if (button->IsInteractable()) addCandidate(*button);
  }
  for (const Ref<Toggle>& toggle : host.World.GetAll<Toggle>()) addCandidate(*toggle);
  if (candidates.empty()) {
    // Nothing can be tapped, perhaps during a transition, so report what is in the middle of the
    // screen. The frame below lets the game continue until the next attempt.
    Ref<Object> frontmost = Canvas::Pick(screen / 2).Object;
    std::printf("taps nothing, in front is %s\n", frontmost ? frontmost->Path().c_str() : "nothing");
    std::fflush(stdout);  // So that the line appears before any errors caused by the tap.
    return host.NextFrame();
  }
  // With three candidates, number 7 selects index 1. Buttons come before toggles.
  const auto& [path, pixel] = candidates[number % candidates.size()];
  std::printf("taps %s\n", path.c_str());
  std::fflush(stdout);
  Tap(0, pixel, times);
}

// Holds the finger down for about 0.05 seconds, which is two frames at 30 frames a second. One
// more frame delivers the release before the next tap begins.
void Script::Tap(int finger, Vector2 position, int times) {
  for (; times > 0; times--) {
    Input.Press(finger, position);
    Wait(0.05);
    Input.Release(finger, position);
    host.NextFrame();
  }
}

// Taps the first of these objects that can be touched, in the order given. It isn't an error if
// there is none; a frame runs all the same.
void Script::TapFirst(const Arguments& names) {
  for (const std::string& name : names) {
    if (!FindObject(name)) continue;
    Vector2 position;
    try {
      // TouchablePosition removes the words it reads, so it gets a list of its own. It may scroll
      // a list even if the object then turns out to be covered.
      Arguments arguments = {name};
      position = TouchablePosition(arguments);
    } catch (const Error&) {
      continue;  // This object can't be touched right now.
    }
    std::printf("taps %s\n", name.c_str());
    std::fflush(stdout);
    return Tap(0, position);
  }
  host.NextFrame();
}

Ref<Object> Script::FindObject(const std::string& name) const {
  // A name in quotes stands for the label that shows exactly this text. The result is the label's
  // object, not the button around it.
  if (name.starts_with('"')) {
    for (const Ref<Label>& label : host.World.GetAll<Label>()) {
      if (label->Text() == std::string_view(name).substr(1)) return label->Owner();
    }
    return nullptr;
  }
  // "/Canvas/Panel" is relative to the root of the scene, "Panel/Ok" to the first active Panel.
  size_t slash = name.find('/');
  if (slash == name.npos) return host.World.Find(name);
  Ref<Object> found;
  if (slash == 0) found = host.World.FindPath(name);
  else if (Ref<Object> top = host.World.Find(name.substr(0, slash))) found = top->FindPath(name.substr(slash + 1));
  // An inactive object at the path counts as missing, so `expect no` succeeds for a hidden panel.
  return found && found->IsActive() ? found : nullptr;
}

// Reads two numbers or one object name, and returns pixels measured from the bottom. On a screen
// 720 pixels high, `100 50` becomes (100, 670).
Vector2 Script::ParsePosition(Arguments& words) {
  std::string first = TakeWord(words, "a position");
  if (std::optional<float> x = ParseNumber(first))
    // Scripts measure from the top, the engine from the bottom.
    return {*x, float(Screen.Height) - ReadNumber(words, "pixels from the top")};
  Ref<Object> object = FindObject(first);
  if (!object) throw Error("there is no active object " + first);
  Ref<Canvas> canvas = object->FindInParents<Canvas>();
  // Objects outside a canvas are seen through the world's camera.
  Ref<Camera> camera = canvas ? canvas->ViewCamera() : host.World.Get<Camera>();
  if (!camera) throw Error("there is no camera for " + first);
  Ref<Rectangle> rect = object->Get<Rectangle>();
  Ref<Collider> collider = object->Get<Collider>();
  if (rect) return camera->ToScreen(object->ToWorld(rect->Area().Center()));
  // Aims at the middle of the collider, but keeps the object's own depth.
  return camera->ToScreen(collider ? Vector3(collider->WorldBounds().Center(), object->Position().z)
                                   : object->Position());
}

// Like ParsePosition, but first scrolls to the object if it is in a list. Throws if something else would receive the
// touch, because then a player couldn't touch the object, either.
Vector2 Script::TouchablePosition(Arguments& words) {
  // Only looks at the first word, because ParsePosition has to take it later.
  std::string name = words.empty() ? "" : words.front();
  Ref<Object> object = ParseNumber(name) ? nullptr : FindObject(name);
  Ref<ScrollView> list = object ? object->FindInParents<ScrollView>() : nullptr;
  // Has to happen before ParsePosition, which would otherwise return the place from before
  // scrolling.
  if (list && list->Owner() != object && object->Get<Rectangle>()) list->Show(*object->Get<Rectangle>());
  Vector2 pixel = ParsePosition(words);
  // Coordinates and objects outside a canvas are used without checking what is in front.
  if (!object || !object->FindInParents<Canvas>()) return pixel;
  Ref<Object> hit = Canvas::Pick(pixel).Object;
  if (!hit) throw Error(name + " can't be touched: nothing at its position accepts touches");
  // Some objects ignore touches, such as a hand pointing at a button. Check their parent instead.
  if (object->Get<IgnoreTouches>() && object->Parent()) object = object->Parent();
  Ref<Button> button = object->FindInParents<Button>();  // It is enough if another part of the same button is hit.
  // The hit object may also be an ancestor, for example when a label is named but the button
  // around it receives the touch.
  bool isSame = hit == object || hit->IsDescendantOf(*object) || object->IsDescendantOf(*hit) ||
                (button && hit->FindInParents<Button>() == button);
  if (!isSame) throw Error(name + " is covered by " + hit->Path());
  return pixel;
}

// Writes one line per object, indented by two spaces per level, then its children. An inactive
// child without components could read `  Spawn (off) at 1.00,2.50,0.00`.
std::string Script::Describe(const Object& tree, int depth) {
  std::string line(size_t(depth) * 2, ' ');
  // Marks objects that are switched off themselves. Those that are inactive because of a parent
  // have no mark of their own.
  line += tree.Name + (tree.IsActiveSelf() ? "" : " (off)");
  for (const Ref<Component>& component : tree.GetAll<Component>()) {
    if (Cast<Rectangle>(component.Get())) continue;  // Its position and size follow at the end of the line.
    line += " " + component->Class().Name + (component->IsEnabled() ? "" : "(off)");
    if (auto* label = Cast<Label>(component.Get())) line += fmt::format(" \"{}\"", label->Text());
    if (auto* image = Cast<Image>(component.Get()))
      line += fmt::format(" \"{}\"", image->GetSprite() ? image->GetSprite()->Path : image->Style());
    if (auto* renderer = Cast<Renderer>(component.Get()))
      line += fmt::format(" {}:{}", NameOf(renderer->Layer), renderer->Order);
  }
  Ref<Rectangle> rect = tree.Get<Rectangle>();
  Vector3 position = tree.LocalPosition();
  line += rect ? fmt::format(" at {:.0f},{:.0f} size {:.0f}x{:.0f}\n", position.x, position.y, rect->Size().x,
                             rect->Size().y)
               : fmt::format(" at {:.2f},{:.2f},{:.2f}\n", position.x, position.y, position.z);
  for (const Ref<Object>& child : tree.Children()) line += Describe(*child, depth + 1);
  return line;
}

}  // namespace Engine
