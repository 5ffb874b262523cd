#pragma once

#include <functional>
#include <string>

#include "engine/core/component.h"
#include "ui/game.h"

namespace Lib::Ui {
class WindowController;
}

namespace App::Ui {

// Closes a window. If it is still waiting for another window to close, first waits until it has appeared, because
// WindowManager::CloseWindow ignores waiting windows.
void CloseWhenVisible(Lib::Ui::WindowController& window);

// Closes the window once `isValid` returns false. For windows that show an offer, quest or event, which can end
// while the player is looking at it. `reasonKey` is the text key of the message to show afterwards, or empty for no
// message.
//
//   CloseWhenExpired(*this, [this] { return Player().GetQuestProgress(quest); }, "STR_MISSED_QUEST");
void CloseWhenExpired(Lib::Ui::WindowController& window, std::function<bool()> isValid, std::string reasonKey);

// Returns a callback that closes the window. Pass it as ResponseHandler::OnOutdated, which is called if the request was
// too late, for example because the offer in the window has ended.
std::function<void()> MakeCloseCallback(Lib::Ui::WindowController& window);

// Makes a button close the window that contains it.
class WindowCloser final : public Engine::Component {
public:
  void Created() override;

private:
  void Close();
};

}  // namespace App::Ui
