#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace App::Ui {

// Describes how a player who can't afford something gets to the shop and back. Pass it to
// UiMessageBox::OpenNotEnoughResources as a shared_ptr.
struct NotEnoughResFlow {
  // These windows are hidden while the shop is open. All others except messages are closed.
  std::vector<std::string> OpenFromWindows;
  std::string Category;             // The category that the player was sent to. Set by the shop.
  std::function<void()> OnSuccess;  // Called when the player buys something from that category.
  std::function<void()> OnClose;    // Called when the player leaves the shop without such a purchase.

  // Hides the window while the player is in the shop and shows it again after a purchase. If the player leaves the shop
  // without a purchase or presses the back key there, the window is closed.
  static std::shared_ptr<NotEnoughResFlow> BackTo(const std::string& window);
};

}  // namespace App::Ui
