#pragma once

#include <any>
#include <functional>
#include <string>
#include <string_view>

#include "data/reward.h"

// One call for each of the small windows that tell or ask something.
namespace App::Ui::UiMessageBox {

using Action = std::function<void()>;

void OpenMessage(const std::string& title, const std::string& message, Action onConfirm = {},
                 bool closeImmediately = false, int errorCode = -1, std::string_view button = "STR_OK");
void OpenSupportMessage(const std::string& message);  // "OK" opens an email to the support team.
// `yes` is what happens then, "STR_LEAVE". Where that gives something up, it is red and stands on the left.
void OpenYesNoMessage(const std::string& message, std::string_view yes, Action onYes, Action onNo = {},
                      bool givesUp = false);
void OpenArenaLockedDialog();

// The player can't pay. Without an action "yes" leads to the shop; `flow` is what the shop is told about what for.
void OpenNotEnoughResources(const Db::Cost& cost, Action onConfirm = {}, Action onCancel = {}, std::any flow = {});
// Opens the shop on one of its shelves, "GemsShopCategory", from a battlefield, too.
void GoToShop(const std::string& category, const std::any& flow = {});
// How that is done in the lobby. The shop puts in a better way than its door.
extern std::function<void(const std::string& category, const std::any& flow)> OpenShop;

void OpenNewChestWindow(const Db::Reward& reward, const std::string& chestType, int chestStars, std::any chestParams);
void OpenPostBattleScreen(std::any battleParams);

bool HasChestsDropChances();  // Else there is no such page, and its buttons hide.
void OpenChestsDropChances();

}  // namespace App::Ui::UiMessageBox
