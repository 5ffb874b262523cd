#include "services/service_timeout.h"

#include <utility>

#include "engine/core/coroutine.h"
#include "engine/core/input.h"
#include "ui/ui_manager.h"

namespace App {

Ref<ServiceTimeout> ServiceTimeout::Begin(std::function<void()> onTimeout, float gracePeriod) {
  Ref<Engine::Object> object = Engine::Object::New("ServiceTimeout");
  object->Keep();
  Ref<ServiceTimeout> timeout = object->Add<ServiceTimeout>();
  timeout->onTimeout = std::move(onTimeout);
  timeout->gracePeriod = gracePeriod;
  Engine::CallLater(timeout, MaxSeconds, [timeout] { timeout->Expire(); });
  return timeout;
}

void ServiceTimeout::End() { Owner()->DestroyNow(); }

void ServiceTimeout::FocusChanged(bool hasFocus) {
  if (hasFocus && gracePeriod > 0) Engine::CallLater(this, gracePeriod, [this] { Expire(); });
}

void ServiceTimeout::Frame() {
  Ref<Lib::Ui::UiManager> ui = Lib::Ui::UiManager::Current();
  // Restart the loading spinner's delay every frame, so that a hidden spinner stays hidden while the game waits for the
  // service. This also postpones the warning about blocked touch input.
  if (ui && ui->SceneCanvas->NetActionLoading->IsActive())
    ui->ShowNetActionLoading(/*invisible*/ true, /*owner*/ "", /*useDelay*/ true);
  // Wait for the next frame, so that the key press doesn't also close whatever is behind the input lock.
  if (Engine::Input.WasKeyPressed(Engine::Key::Back)) Engine::CallLater(this, 0, [this] { Expire(); });
}

void ServiceTimeout::Expire() {
  std::function<void()> callback = std::exchange(onTimeout, nullptr);
  End();
  if (callback) callback();
}

}  // namespace App
