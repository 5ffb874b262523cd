#pragma once

#include <functional>
#include <memory>
#include <string>

namespace Engine {

// A page of the web in a part of the screen, above all that the game draws. Phones have them; elsewhere pages open in
// the browser.
class WebView {
public:
  virtual ~WebView() = default;
  virtual void SetMargins(int left, int top, int right, int bottom) = 0;  // To the screen's edges, in pixels.
  virtual void Load(const std::string& address) = 0;
  virtual void SetVisible(bool isVisible) = 0;
  std::function<void()> Closed;  // The page wants to be gone.

  static inline std::function<std::unique_ptr<WebView>()> Make;  // None where there are none.
};

}  // namespace Engine
