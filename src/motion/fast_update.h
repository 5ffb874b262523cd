#pragma once

#include "base/event.h"
#include "engine/core/object.h"

// What the effects kit runs on: one object calls all its components once a frame.
namespace Quillon {

// The three rounds of a frame. The object "~FastUpdate" comes with the first component and goes with its scene; the
// rounds stay.
class FastUpdate {
public:
  static inline ::Event<> BeforeUpdate, Update, AfterUpdate;
  static void Initialize();  // Makes the object when there is none.
};

enum class UpdateExecutionOrder { OnBeforeUpdate, OnUpdate, OnAfterUpdate };
ENUM_NAMES(UpdateExecutionOrder, OnBeforeUpdate, OnUpdate, OnAfterUpdate)

// A component of the kit. Its hooks run as long as it is on, in real time: slow motion in a battle doesn't slow them.
class UpdateInEditorCore : public Engine::Component {
public:
  void Enabled() override;   // Overriders call this...
  void Disabled() override;  // ... and this.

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
