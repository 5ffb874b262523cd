#pragma once

#include "base/event.h"
#include "engine/core/object.h"

// The update loop for the visual effects in this folder: a single scene object updates all of their components.
namespace Quillon {

// Sends three events every frame, driven by a scene object named "~FastUpdate". The object is created when a component
// is enabled, and destroyed with its scene. Listeners stay registered and are called again by the next "~FastUpdate".
class FastUpdate {
public:
  static inline ::Event<> BeforeUpdate, Update, AfterUpdate;
  static void Initialize();  // Creates the object if it doesn't exist.
};

enum class UpdateExecutionOrder { OnBeforeUpdate, OnUpdate, OnAfterUpdate };
ENUM_NAMES(UpdateExecutionOrder, OnBeforeUpdate, OnUpdate, OnAfterUpdate)

// Base class for components that are updated by FastUpdate. OnUpdate is called every frame while the component is
// enabled. To receive OnBeforeUpdate or OnAfterUpdate as well, override RegisterOnBeforeUpdate or
// RegisterOnAfterUpdate. GetDeltaTime returns real time, so slow motion in a battle doesn't affect these components.
class UpdateInEditorCore : public Engine::Component {
public:
  void Enabled() override;  // Overrides of Enabled and Disabled must call these.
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
