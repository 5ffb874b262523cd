#pragma once

#include "base/event.h"
#include "engine/core/object.h"

// The frame loop of the visual effects in this folder: one scene object updates all of their components.
namespace Quillon {

// Sends three events in each frame, with the help of a scene object called "~FastUpdate". This object is created when a
// component is enabled, and destroyed with its scene. Listeners stay registered, so the next such object calls them
// too.
class FastUpdate {
public:
  static inline ::Event<> BeforeUpdate, Update, AfterUpdate;
  static void Initialize();  // Creates the object if there is none.
};

enum class UpdateExecutionOrder { OnBeforeUpdate, OnUpdate, OnAfterUpdate };
ENUM_NAMES(UpdateExecutionOrder, OnBeforeUpdate, OnUpdate, OnAfterUpdate)

// Base class for components that FastUpdate updates. OnUpdate is called in each frame while the component is enabled.
// If you need OnBeforeUpdate or OnAfterUpdate, too, override RegisterOnBeforeUpdate or RegisterOnAfterUpdate.
// GetDeltaTime returns real time, so slow motion in a battle doesn't affect these components.
class UpdateInEditorCore : public Engine::Component {
public:
  void Enabled() override;  // Overrides of Enabled and Disabled have to call these.
  void Disabled() override;

protected:
  virtual UpdateExecutionOrder OnUpdateExecutionOrder() const { return UpdateExecutionOrder::OnUpdate; }
  virtual bool RegisterOnBeforeUpdate() const { return false; }
  virtual bool RegisterOnUpdate() const { return true; }
  virtual bool RegisterOnAfterUpdate() const { return false; }
  virtual void OnBeforeUpdate() {}
  virtual void OnUpdate() {}
  virtual void OnAfterUpdate() {}
  static float GetDeltaTime();
};

}  // namespace Quillon
