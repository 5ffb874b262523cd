#pragma once

#include <string>

#include "framework/behaviour_god.h"
#include "ui/ui_context.h"

namespace Lib::Ui {

// The half of a screen that is seen.
class Component : public Core::BehaviourGod {
public:
  virtual void SetParent(Ref<Engine::Object> parent);  // It stays where it is in the world.
};

// The half of a screen that thinks: of windows, scenes, sections, list items and small widgets.
class Controller : public Core::BehaviourGod {
public:
  Ref<UiContext> Context;  // None until it is injected.

  const std::string& Name() const { return Owner()->Name; }  // Windows and sections are looked up by it.
  void InjectUiContext(Ref<UiContext> context) { Context = context; }

  virtual void LanguageChanged([[maybe_unused]] const std::string& locale) {}  // Also comes to hidden and cached ones.
};

}  // namespace Lib::Ui
