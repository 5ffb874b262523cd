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

// Shows the player the one thing to do: the screen gets dark around it, a hand points at it, and no other button works.
class Spotlight : public Tracked {
public:
  struct On {
    std::string Name;              // Of an object on the screen, or in the world behind it.
    std::string ParentName = {};   // Of one above it, where several have that name.
    std::string TouchTarget = {};  // What of it can be touched; empty is all of it.
    std::string Pointer = {};      // Where on it the hand points; empty is the thing itself.
    bool IsUI = true;
    bool Darkens = true;
    bool ToFront = true;       // Out of the dark.
    bool LastSibling = false;  // Before its neighbours.
    bool WithoutMask = false;  // What it lies in would cut it off.
    std::string Glow = {};     // A template of Prefabs/Ui/Tut that lies on it.
    bool IsHopping = false;    // Now and then, by its animator's trigger "Bump".
  };
  explicit Spotlight(On what) : what(std::move(what)) {}
  ~Spotlight() { Hide(); }

  std::function<void()> OnLost;  // The thing has gone, and the player hadn't used it.

  void Show();
  void Hide();  // All is as it was, also when the thing itself has gone.
  Ref<Engine::Object> Target() const { return target; }

  // One that ends with the lesson, if not before.
  static std::shared_ptr<Spotlight> CreateFor(Part& lesson, On what);

private:
  Ref<Engine::Object> FindTarget() const;
  void Darken();
  void BringToFront();
  void LiftFigures();
  void Point();
  void KeepHandOnScreen();
  void Glow();
  Engine::Coroutine Watch();

  const On what;
  Ref<Engine::Object> target, touchTarget, pointer, overlay, glow;
  Ref<Engine::ScrollView> scroll;  // In which it lies, and mustn't slip away.
  Engine::CoroutineHandle watch;
  Ui::EnableAllButtons buttons{false};
  Ref<Engine::Component> addedCanvas, addedRaycaster, mask;
  std::vector<std::pair<Ref<Engine::SpriteRenderer>, int>> figures;  // And the order in which they usually stand.
  int canvasOrder = 0;
  int siblingIndex = -1;
  bool isShown = false;
  bool isUsed = false;  // Or has no button, by which one could see that.
};

}  // namespace App::Tut
