#pragma once

#include <memory>
#include <string>

#include "engine/canvas/rectangle.h"
#include "engine/system/web_view.h"
#include "ui/button.h"
#include "ui/window.h"

namespace App::Ui {

// Shows a web page. The window's parameter is the URL.
class WebViewWindowController : public Lib::Ui::WindowController {
public:
  RequiredRef<Engine::Rectangle> Page;  // The area for the web page.
  RequiredRef<Lib::Ui::Comp::CButton> BtnBack;
  FIELDS_WITH_BASE(WindowController, Page, BtnBack)

  void Created() override;
  using WindowController::Init;
  void Init(const std::any& param) override;
  void Paused(bool isPaused) override;
  void Destroyed() override { webView.reset(); }

private:
  void OnOpened(Lib::Ui::Window&);
  void Close() { CloseWindow(false); }
  void CloseWindow(bool immediately);

  std::string address;
  std::unique_ptr<Engine::WebView> webView;
};

}  // namespace App::Ui
