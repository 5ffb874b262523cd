/*
 * Waits for something outside the game and runs a callback if the wait is given up. Begin puts the
 * wait on an object of its own; the long timer, the shorter one after focus returns, and the back
 * key all lead to GiveUp, while End drops the callback unused.
 */
#include "services/outside_wait.h"

#include <utility>

#include "engine/core/input.h"
#include "engine/core/routine.h"
#include "ui/ui_manager.h"

namespace App {

Ref<OutsideWait> OutsideWait::Begin(std::function<void()> giveUp, float grace) {
  Ref<Engine::Object> object = Engine::Object::New("OutsideWait");
  object->Keep();
  Ref<OutsideWait> wait = object->Add<OutsideWait>();
  wait->giveUp = std::move(giveUp);
  wait->grace = grace;
  Engine::CallLater(wait, Patience, [wait] { wait->GiveUp(); });
  return wait;
}

void OutsideWait::End() { Owner()->DestroyNow(); }

void OutsideWait::Focused(bool hasFocus) {
  if (hasFocus && grace > 0) Engine::CallLater(this, grace, [this] { GiveUp(); });
}

void OutsideWait::Frame() {
  Ref<Lib::Ui::UiManager> ui = Lib::Ui::UiManager::Current();
  if (ui && ui->SceneCanvas->NetActionLoading->IsActive()) ui->ShowNetActionLoading(true, "", true);  // As it is.
  // In the next frame: this press isn't for what the wait has covered.
  if (Engine::Input.WentDown(Engine::Key::Back)) Engine::CallLater(this, 0, [this] { GiveUp(); });
}

void OutsideWait::GiveUp() {
  // Take the callback out first, because End destroys the object that holds this component.
  std::function<void()> call = std::exchange(giveUp, nullptr);
  End();
  if (call) call();
}

}  // namespace App
