/*
 * Closes windows on a click, on a callback, or when the thing they show no longer exists.
 * CloseOnceSeen closes at once if the window's canvas is enabled, and otherwise leaves it to a
 * routine that waits for the canvas. CloseWhenGone attaches a watcher that tests a condition on
 * each timer tick and goes the same way, with a message if a reason was given. The watchers share
 * the last reason and its time, so that windows closing together don't repeat the message.
 */
#include "kit/closes_window.h"

#include <algorithm>
#include <utility>

#include "engine/canvas/canvas.h"
#include "engine/core/frame_time.h"
#include "engine/core/routine.h"
#include "kit/ui_message_box.h"
#include "ui/button.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"

namespace App::Ui {

static Engine::Routine WaitAndClose(Ref<Lib::Ui::WindowController> window) {
  Ref<Engine::Canvas> canvas = window->Get<Engine::Canvas>();
  co_await Engine::Until([canvas] { return canvas->IsEnabled(); });
  window->Context->WindowManager->CloseWindow(window->Name());
}

void CloseOnceSeen(Lib::Ui::WindowController& window) {
  if (window.Get<Engine::Canvas>()->IsEnabled()) window.Context->WindowManager->CloseWindow(window.Name());
  else Engine::Run(&window, WaitAndClose(&window));
}

namespace {

// Looks once a second, and not while the server is asked: who has just bought the thing sees more than its end.
class Ends final : public Engine::Component {
public:
  // Empty before CloseWhenGone sets it and again once the window has been told to close; Look does
  // nothing then.
  std::function<bool()> IsThere;
  std::string Why;

  void Created() override { Lib::Ui::UiManager::Current()->OnTimerTick.Add<&Ends::Look>(this); }

private:
  void Look() {
    Lib::Ui::UiManager& ui = *Lib::Ui::UiManager::Current();
    // Found through the watcher's own object, so the watcher must lie on the same object as the
    // window.
    Ref<Lib::Ui::WindowController> window = Get<Lib::Ui::WindowController>();
    bool isOpen = std::ranges::count(ui.WindowManager.Windows(), window) > 0;
    bool isGallery = !ui.Tutorial;  // Whose windows show samples.
    // The condition is called last, so it is never evaluated for a window that isn't open or while
    // a server call is shown as running.
    if (!IsThere || isGallery || !isOpen || ui.SceneCanvas->NetActionLoading->IsActive() || IsThere()) return;
    // Cleared first, because closing may have to wait for the canvas, and later ticks must not
    // close or report again.
    IsThere = nullptr;
    CloseOnceSeen(*window);
    if (Why.empty()) return;
    // The exchange stores the new reason in either case. If two windows give the same reason at
    // 10.0 and 10.2, only the first opens a message; the same reason at 11.5 opens one again,
    // since more than a second has passed since 10.2.
    if (std::exchange(lastWhy, Why) != Why || Engine::Time.UnscaledNow > lastTime + 1)  // Several may show one thing.
      UiMessageBox::OpenMessage("", Lib::Ui::Translate(Why));
    lastTime = Engine::Time.UnscaledNow;
  }

  static inline std::string lastWhy;
  static inline double lastTime = 0;
};

}  // namespace

void CloseWhenGone(Lib::Ui::WindowController& window, std::function<bool()> isThere, std::string why) {
  // A window has one watcher: a second call replaces the condition and the reason.
  Ref<Ends> ends = window.Owner()->GetOrAdd<Ends>();
  ends->IsThere = std::move(isThere);
  ends->Why = std::move(why);
}

std::function<void()> Closes(Lib::Ui::WindowController& window) {
  return [window = Ref(&window)] {
    // The callback may be kept longer than the window, and then does nothing.
    if (window) CloseOnceSeen(*window);
  };
}

void ClosesWindow::Created() { Get<Engine::Button>()->Clicked.Add<&ClosesWindow::Close>(this); }

void ClosesWindow::Close() {
  Ref<Lib::Ui::WindowController> window = Owner()->GetAbove<Lib::Ui::WindowController>();
  // Closes without looking at the canvas. Does nothing if the button lies on no window, or the
  // window has no context yet.
  if (window && window->Context) window->Context->WindowManager->CloseWindow(window->Name());
}

}  // namespace App::Ui
