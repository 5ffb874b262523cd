#pragma once

#include <string>

#include "res/poolable.h"
#include "ui/ui_context.h"

namespace Lib::Ui {

// Base class of views. A view is the visible part of a screen.
class Component : public Core::BehaviourGod {
public:
  virtual void SetParent(Ref<Engine::Object> parent);  // Keeps the view's world position.
};

// Base class of controllers, which contain the logic of windows, scenes, sections, list items and small widgets.
class Controller : public Res::PoolableGameObject {
public:
  Ref<UiContext> Context;  // Null until InjectUiContext is called.

  const std::string& Name() const { return Owner()->Name; }  // Windows and sections are looked up by this name.
  void InjectUiContext(Ref<UiContext> context) { Context = context; }

  // Called when the language changes, even if the screen is hidden or cached.
  virtual void LanguageChanged([[maybe_unused]] const std::string& locale) {}
};

}  // namespace Lib::Ui
