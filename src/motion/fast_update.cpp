/*
 * Sends the shared per-frame events from one scene object and connects components to them.
 * Enabling a component makes sure the object exists and registers its callbacks; from then on each
 * frame runs the three events in a fixed order, so work in BeforeUpdate is done before any Update
 * listener runs.
 */
#include "motion/fast_update.h"

#include "engine/core/frame_time.h"

namespace Quillon {

namespace {

class FastUpdateMono final : public Engine::Component {
public:
  void Frame() override {
    FastUpdate::BeforeUpdate();
    FastUpdate::Update();
    FastUpdate::AfterUpdate();
  }
};

Ref<Engine::Object> updater;

}  // namespace

void FastUpdate::Initialize() {
  // A second object would send every event twice per frame.
  if (updater) return;
  updater = Engine::Object::New("~FastUpdate");
  updater->Add<FastUpdateMono>();
}

float UpdateInEditorCore::GetDeltaTime() { return Engine::Time.UnscaledStep; }

void UpdateInEditorCore::Enabled() {
  UpdateInEditorCore::Disabled();  // Avoids adding the listeners twice.
  FastUpdate::Initialize();
  if (RegisterOnBeforeUpdate()) FastUpdate::BeforeUpdate.Add<&UpdateInEditorCore::OnBeforeUpdate>(this);
  if (RegisterOnUpdate()) {
    // In the order of UpdateExecutionOrder.
    ::Event<>* events[] = {&FastUpdate::BeforeUpdate, &FastUpdate::Update, &FastUpdate::AfterUpdate};
    ::Event<>& chosenEvent = *events[int(OnUpdateExecutionOrder())];
    chosenEvent.Add<&UpdateInEditorCore::OnUpdate>(this);
  }
  if (RegisterOnAfterUpdate()) FastUpdate::AfterUpdate.Add<&UpdateInEditorCore::OnAfterUpdate>(this);
}

void UpdateInEditorCore::Disabled() {
  FastUpdate::BeforeUpdate.Remove<&UpdateInEditorCore::OnBeforeUpdate>(this);
  FastUpdate::AfterUpdate.Remove<&UpdateInEditorCore::OnAfterUpdate>(this);
  // Removes OnUpdate from all three events, because OnUpdateExecutionOrder is virtual and may give
  // another answer than it did in Enabled.
  for (::Event<>* event : {&FastUpdate::BeforeUpdate, &FastUpdate::Update, &FastUpdate::AfterUpdate})
    event->Remove<&UpdateInEditorCore::OnUpdate>(this);
}

}  // namespace Quillon
