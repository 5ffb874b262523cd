#include "ui_common/web_view_window.h"

#include "base/if_alive.h"
#include "engine/draw/camera.h"
#include "engine/system/device.h"
#include "framework/rect_extensions.h"
#include "ui/ui_manager.h"

namespace App::Ui {

void WebViewWindowController::Created() {
  WindowController::Created();
  View->OpenFinished.Add<&WebViewWindowController::OnOpened>(this);
  BtnBack->Clicked.Add<&WebViewWindowController::Close>(this);
}

void WebViewWindowController::Init(const std::any& param) { address = std::any_cast<const std::string&>(param); }

void WebViewWindowController::OnOpened(Lib::Ui::Window&) {
  if (!Engine::WebView::Make) {  // This device doesn't support web views. Use its browser instead.
    Engine::Device.OpenUrl(address);
    return Close();
  }
  Rect area = Kelvar::GetScreenRect(*Page);
  webView = Engine::WebView::Make();
  webView->SetMargins(int(area.x), int(float(Engine::Screen.Height) - area.y - area.height),
                      int(float(Engine::Screen.Width) - area.x - area.width), int(area.y));
  webView->Closed = IfAlive(this, [this] { Close(); });
  webView->SetVisible(true);
  webView->Load(address);
}

void WebViewWindowController::Paused(bool isPaused) {
  if (isPaused && Context) CloseWindow(true);
}

// Defers the destruction of the web view to the next frame, because the web view itself may have called this function.
void WebViewWindowController::CloseWindow(bool immediately) {
  if (webView) webView->SetVisible(false);
  Engine::CallLater(this, 0, [this] { webView.reset(); });
  Context->WindowManager->CloseWindow(Name(), immediately);
}

}  // namespace App::Ui
