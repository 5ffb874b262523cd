#pragma once

#include <string>

#include "res/poolable.h"
#include "ui/ui_context.h"

namespace Lib::Ui {

// Base class of views, the visible part of screens.
class Component : public Core::BehaviourGod {
public:
  virtual void SetParent(Ref<Engine::Object> parent);  // Keeps the view's position in the world.
};

// Base class of controllers, the logic of screens: of windows, scenes, sections, list items and small widgets.
class Controller : public Res::PoolableGameObject {
public:
  Ref<UiContext> Context;  // Null until it is injected.

  const std::string& Name() const { return Owner()->Name; }  // Windows and sections are found by this name.
  void InjectUiContext(Ref<UiContext> context) { Context = context; }

  // Called when the language changes, even if the screen is hidden or cached.
  virtual void LanguageChanged([[maybe_unused]] const std::string& locale) {}
};

}  // namespace Lib::Ui
