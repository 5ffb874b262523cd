#pragma once

#include <functional>
#include <memory>
#include <string>

namespace Engine {

// A web page that covers part of the screen, in front of everything the game draws. Not supported on desktops, where
// pages open in the browser instead.
class WebView {
public:
  virtual ~WebView() = default;
  // Distances to the edges of the screen, in pixels.
  virtual void SetMargins(int left, int top, int right, int bottom) = 0;
  virtual void Load(const std::string& address) = 0;
  virtual void SetVisible(bool isVisible) = 0;
  std::function<void()> Closed;  // Called when the page asks to be closed.

  static inline std::function<std::unique_ptr<WebView>()> Make;  // Null if the device doesn't support web views.
};

}  // namespace Engine
