#pragma once

#include "base/event.h"
#include "engine/core/object.h"

// The frame loop of the visual effects in this folder: a single scene object updates all their components.
namespace Quillon {

// Sends three events in each frame. The object that does this, "~FastUpdate", is created when a component is enabled,
// and destroyed with its scene. The listeners stay registered for the next such object.
class FastUpdate {
public:
  static inline ::Event<> BeforeUpdate, Update, AfterUpdate;
  static void Initialize();  // Creates the object if there is none.
};

enum class UpdateExecutionOrder { OnBeforeUpdate, OnUpdate, OnAfterUpdate };
ENUM_NAMES(UpdateExecutionOrder, OnBeforeUpdate, OnUpdate, OnAfterUpdate)

// Base class for the components. OnUpdate is called in each frame while the component is enabled. Override the
// functions Register... to change which of the three functions are called. GetDeltaTime returns real time, so slow
// motion in a battle doesn't affect these components.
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
