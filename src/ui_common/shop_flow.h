#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace App::Ui {

// Who can't pay visits the shop and comes back. UiMessageBox::OpenNotEnoughResources takes a shared_ptr to it.
struct NotEnoughResFlow {
  std::vector<std::string> OpenFromWindows;  // These stay open meanwhile.
  std::string Category;                      // The shelf. The shop fills it in.
  std::function<void()> OnSuccess;           // They bought something from that shelf...
  std::function<void()> OnClose;             // ... or left without.

  // The window is hidden meanwhile and seen again after the purchase. It closes with the shop, or by the back key there.
  static std::shared_ptr<NotEnoughResFlow> BackTo(const std::string& window);
};

}  // namespace App::Ui
