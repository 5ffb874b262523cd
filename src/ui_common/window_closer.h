#pragma once

#include <functional>
#include <string>

#include "engine/core/component.h"
#include "ui/game.h"

namespace Lib::Ui {
class WindowController;
}

namespace App::Ui {

// A window that waits for the one before it to go can't be closed yet. This one goes as soon as it has come.
void CloseWhenVisible(Lib::Ui::WindowController& window);

// What a window shows can end while somebody looks: at midnight, while the phone sleeps, when another one is faster.
// Then the window closes and says why.
//
//   CloseWhenExpired(*this, [this] { return Player().GetQuestProgress(quest); }, "STR_MISSED_QUEST");
void CloseWhenExpired(Lib::Ui::WindowController& window, std::function<bool()> isThere, std::string why);

// For an answer of the server that comes too late for what the window is about.
std::function<void()> MakeCloseCallback(Lib::Ui::WindowController& window);

// Makes a button close the window on which it lies.
class WindowCloser final : public Engine::Component {
public:
  void Created() override;

private:
  void Close();
};

}  // namespace App::Ui
