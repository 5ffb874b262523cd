#pragma once

#include <functional>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "engine/canvas/scroll_view.h"
#include "engine/core/coroutine.h"
#include "engine/core/object.h"
#include "engine/core/tween.h"
#include "ui_common/button_lock.h"

namespace Engine {
class SpriteRenderer;
}

namespace App::Tut {

class Part;

// Highlights the object that the player should use next in the tutorial: darkens the screen around it, points a hand at
// it, and disables all other buttons except those in messages.
class Spotlight : public Tracked {
public:
  struct Options {
    std::string Name;              // The name of an object on the UI canvas, or in the world if IsUI is false.
    std::string ParentName = {};   // The name of an ancestor, if several objects have the same name.
    std::string TouchTarget = {};  // The name of the child that can be touched. Empty for the whole object.
    std::string Pointer = {};      // The name of the child that the hand points at. Empty for the object itself.
    bool IsUI = true;
    bool Darkens = true;
    bool ToFront = true;       // Draws the object in front of the darkened screen.
    bool LastSibling = false;  // Draws the object in front of its siblings.
    bool WithoutMask = false;  // Disables the mask that would clip the object.
    std::string Glow = {};     // The name of a template in Prefabs/Ui/Tut that is added to the object.
    bool IsHopping = false;    // Plays the "Bump" animation every three seconds.
  };
  explicit Spotlight(Options options) : options(std::move(options)) {}
  ~Spotlight() { Hide(); }

  std::function<void()> OnLost;  // Called if the object disappears before the player has used it.

  void Show();
  void Hide();  // Restores everything, even if the object has been destroyed.
  Ref<Engine::Object> Target() const { return target; }

  // Creates a spotlight that is hidden when the lesson ends, if not before.
  static std::shared_ptr<Spotlight> CreateFor(Part& lesson, Options options);

private:
  Ref<Engine::Object> FindTarget() const;
  void Darken();
  void BringToFront();
  void BringFiguresToFront();
  void ShowPointer();
  void KeepHandOnScreen();
  void AddGlow();
  void EnableOnlyTarget();
  Engine::Coroutine WatchTarget();

  const Options options;
  Ref<Engine::Object> target, touchTarget, pointer, overlay, glow;
  // Disabled while the spotlight is shown, so that the object can't be scrolled away.
  Ref<Engine::ScrollView> scrollView;
  Engine::CoroutineHandle targetWatcher;
  Ui::EnableAllButtons otherButtons{false};
  Ref<Engine::Component> addedCanvas, addedRaycaster, mask;
  std::vector<std::pair<Ref<Engine::SpriteRenderer>, int>> figureParts;  // Sprites with their original drawing order.
  int canvasOrder = 0;
  int siblingIndex = -1;
  bool isShown = false;
  bool isTargetUsed = false;  // True if the player has tapped the object's button, or if it has none.
};

}  // namespace App::Tut
