#include "ui_common/window_closer.h"

#include <algorithm>
#include <utility>

#include "engine/canvas/canvas.h"
#include "engine/core/coroutine.h"
#include "engine/core/frame_time.h"
#include "ui/button.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"
#include "ui_common/ui_message_box.h"

namespace App::Ui {

static Engine::Coroutine WaitAndClose(Ref<Lib::Ui::WindowController> window) {
  Ref<Engine::Canvas> canvas = window->Get<Engine::Canvas>();
  co_await Engine::Until([canvas] { return canvas->IsEnabled(); });
  window->Context->WindowManager->CloseWindow(window->Name());
}

void CloseWhenVisible(Lib::Ui::WindowController& window) {
  if (window.Get<Engine::Canvas>()->IsEnabled()) window.Context->WindowManager->CloseWindow(window.Name());
  else Engine::Run(&window, WaitAndClose(&window));
}

namespace {

// Closes its window when the content has expired. Checks this once per second, but not while the game waits for the
// server: after a purchase, the window still has to show the result.
class ExpiryWatcher final : public Engine::Component {
public:
  std::function<bool()> IsStillValid;
  std::string ReasonKey;

  void Created() override { Lib::Ui::UiManager::Current()->OnTimerTick.Add<&ExpiryWatcher::CheckExpired>(this); }

private:
  void CheckExpired() {
    Lib::Ui::UiManager& ui = *Lib::Ui::UiManager::Current();
    Ref<Lib::Ui::WindowController> window = Get<Lib::Ui::WindowController>();
    bool isOpen = std::ranges::count(ui.WindowManager.Windows(), window) > 0;
    bool isGallery = !ui.Tutorial;  // The gallery has no tutorial. Its windows show samples.
    if (!IsStillValid || isGallery || !isOpen) return;
    if (ui.SceneCanvas->NetActionLoading->IsActive() || IsStillValid()) return;
    IsStillValid = nullptr;
    CloseWhenVisible(*window);
    if (!ReasonKey.empty()) ShowReason();
  }

  // If several windows show the same offer, one message is enough.
  void ShowReason() const {
    double now = Engine::Time.UnscaledNow;
    bool wasJustShown = ReasonKey == lastMessageKey && now <= lastMessageTime + 1;
    lastMessageKey = ReasonKey;
    lastMessageTime = now;
    if (!wasJustShown) UiMessageBox::OpenMessage("", Lib::Ui::Translate(ReasonKey));
  }

  static inline std::string lastMessageKey;
  static inline double lastMessageTime = 0;
};

}  // namespace

void CloseWhenExpired(Lib::Ui::WindowController& window, std::function<bool()> isValid, std::string reasonKey) {
  Ref<ExpiryWatcher> watcher = window.Owner()->GetOrAdd<ExpiryWatcher>();
  watcher->IsStillValid = std::move(isValid);
  watcher->ReasonKey = std::move(reasonKey);
}

std::function<void()> MakeCloseCallback(Lib::Ui::WindowController& window) {
  return [window = Ref(&window)] {
    if (window) CloseWhenVisible(*window);
  };
}

void WindowCloser::Created() { Get<Engine::Button>()->Clicked.Add<&WindowCloser::Close>(this); }

void WindowCloser::Close() {
  Ref<Lib::Ui::WindowController> window = Owner()->FindInParents<Lib::Ui::WindowController>();
  if (window && window->Context) window->Context->WindowManager->CloseWindow(window->Name());
}

}  // namespace App::Ui
