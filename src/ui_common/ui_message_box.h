#pragma once

#include <any>
#include <functional>
#include <string>
#include <string_view>

#include "data/reward.h"

// Functions that open the windows for messages and questions. Titles, messages and button texts can be plain text or
// text keys, such as "STR_LEAVE".
namespace App::Ui::UiMessageBox {

using Action = std::function<void()>;

void OpenMessage(const std::string& title, const std::string& message, Action onConfirm = {},
                 bool closeImmediately = false, int errorCode = -1, std::string_view button = "STR_OK");
void OpenSupportMessage(const std::string& message);  // "OK" opens the window for emailing the support team.
// `yes` is the text of the button that calls `onYes`. Set `isDestructive` if this makes the player give something up,
// such as clan membership: the button is then red and on the left.
void OpenYesNoMessage(const std::string& message, std::string_view yes, Action onYes, Action onNo = {},
                      bool isDestructive = false);
void OpenArenaLockedDialog();

// Tells the player that they can't afford something. If `onConfirm` is empty, "yes" leads to the shop, and `flow` (a
// shared_ptr<NotEnoughResFlow>) defines how the player gets back.
void OpenNotEnoughResources(const Db::Cost& cost, Action onConfirm = {}, Action onCancel = {}, std::any flow = {});
// Opens a shop category, such as "GemsShopCategory". Also works outside the lobby.
void GoToShop(const std::string& category, const std::any& flow = {});
// Opens the shop at the given category. Only works in the lobby; elsewhere, use GoToShop. This is a variable, because
// the code in this folder can't depend on the shop's code: the shop sets it on startup. Until then, the category is
// ignored.
extern std::function<void(const std::string& category, const std::any& flow)> OpenShop;

void OpenNewChestWindow(const Db::Reward& reward, const std::string& chestType, int chestStars, std::any chestParams);
void OpenPostBattleScreen(std::any battleParams);

bool HasChestsDropChances();  // Returns whether to offer the web page with the chests' drop chances.
void OpenChestsDropChances();

}  // namespace App::Ui::UiMessageBox
