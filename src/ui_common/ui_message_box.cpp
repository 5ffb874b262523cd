/*
 * Opens the game's messages, questions and reward windows, and leads the player to the shop. Most
 * functions pack their arguments into a parameter object and pass it to the window manager through
 * OpenWindow, together with options for the background and layer. When resources are missing, the
 * confirm button leads through GoToShop to the replaceable OpenShop function, after a change of
 * scene if necessary. Chest data takes another path: it is stored in the persistent data before
 * its window opens.
 */
#include "ui_common/ui_message_box.h"

#include "common/experimentation.h"
#include "data/globals.h"
#include "data/user.h"
#include "engine/system/device.h"
#include "net/session.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/main_frame.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"
#include "ui_common/chest_data.h"
#include "ui_common/message_windows.h"

namespace App::Ui::UiMessageBox {

using Lib::Ui::Translate;
using Lib::Ui::UiManager;
using Lib::Ui::WindowOptions;
namespace Window = KvUiConfig::Window;

static constexpr WindowOptions Plain = {.AddBg = false}, Dimmed = {}, InFront = {.ToFrontLayer = true};

// The parameters travel as std::any, which can only be read back as exactly the stored type.
// Changing a type here therefore means changing the window that reads it.
static void OpenWindow(const std::string& window, std::any params, WindowOptions options) {
  UiManager::Current()->WindowManager.OpenWindow(window, std::move(params), options);
}

// Opens a message, unless the same message is already open and neither of them has an action.
void OpenMessage(const std::string& title, const std::string& message, Action onConfirm, bool closeImmediately,
                 int errorCode, std::string_view button) {
  Ref<Lib::Ui::WindowController> openMessage = UiManager::Current()->WindowManager.GetWindow(Window::MessageWindow);
  // Only the message text is compared here. A different title, error code or button doesn't count
  // as a new message.
  if (openMessage && !onConfirm && openMessage->Get<MessageController>()->IsPlainMessage(message)) return;
  OpenWindow(Window::MessageWindow,
             MessageParams{.Title = title,
                           .Message = message,
                           .OnConfirmClick = std::move(onConfirm),
                           .CloseImmediately = closeImmediately,
                           .ErrorCode = errorCode,
                           .Button = std::string(button)},
             InFront);
}

void OpenSupportMessage(const std::string& message) {
  // Translates now and keeps its own copy of the text, because `message` is a reference that may
  // be gone when the player confirms.
  auto openEmailWindow = [text = Lib::Ui::TranslateIfKey(message)] {
    OpenWindow(Window::EmailSupportWindow, text, Dimmed);
  };
  // Since this passes an action, OpenMessage doesn't apply its check for duplicates.
  OpenMessage("", message, openEmailWindow, /*closeImmediately*/ true);
}

void OpenYesNoMessage(const std::string& message, std::string_view yes, Action onYes, Action onNo, bool isDestructive) {
  OpenWindow(Window::QuestionWindow,
             QuestionParams{.LblQuestion = message,
                            .OnConfirm = std::move(onYes),
                            .OnCancel = std::move(onNo),
                            .ConfirmText = std::string(yes),
                            .IsDestructive = isDestructive},
             InFront);
}

void OpenArenaLockedDialog() {
  const Db::Data& data = Player().Data;
  const std::vector<std::string>& missions = data.Globals.ArenaLockedLevelOrMission.Missions;
  // Only the first mission in the list is named. If the list is empty or the mission is unknown,
  // the text shows "?" in place of the number.
  const Db::Mission* mission = missions.empty() ? nullptr : data.Missions.Find(missions.front());
  std::string text =
      Translate("STR_UNLOCK_AFTER_MISSION", {{"mission", mission ? std::to_string(mission->Order) : "?"}});
  OpenWindow(Window::ArenaMessageWindow, MessageParams{Translate("STR_PVP"), text}, Dimmed);
}

// A variable rather than a function, so other code can assign its own way to open the shop. This
// default ignores the category and the flow, and does nothing without a main frame.
std::function<void(const std::string&, const std::any&)> OpenShop = [](const std::string&, const std::any&) {
  if (auto frame = UiManager::Current()->GetController<Lib::Ui::MainFrameController>()) frame->SetButtonActive("Shop");
};

void GoToShop(const std::string& category, const std::any& flow) {
  UiManager& ui = *UiManager::Current();
  if (ui.CurrentScene() == KvUiConfig::Scene::Map) return OpenShop(category, flow);
  ui.WindowManager.CloseAllWindows();
  // The lambda copies `category` and `flow`, even though they are references, so it can still use
  // them after GoToShop has returned.
  ui.LoadScene(KvUiConfig::Scene::Map, {.OnFinished = [=] { OpenShop(category, flow); },
                                        .UsedTransition = {{KvUiConfig::Transition::LoadingWithSplash}},
                                        .MainFrameSection = "Shop"});
}

void OpenNotEnoughResources(const Db::Cost& cost, Action onConfirm, Action onCancel, std::any flow) {
  // Gems take precedence: a cost with any hard currency leads to the gems category, even if it
  // includes coins too.
  bool needsGems = cost.Hard > 0;
  if (!onConfirm) {
    // The flow is only used by this default action. A caller that supplies its own `onConfirm`
    // must handle the way to the shop itself. Copies of a flow held as a shared_ptr still refer to
    // the same object.
    onConfirm = [category = needsGems ? "GemsShopCategory" : "CoinsShopCategory", flow = std::move(flow)] {
      GoToShop(category, flow);
    };
  }
  OpenWindow(Window::NotEnoughResourcesWindow,
             QuestionParams{QuestionDefs::Q_NOT_ENOUGH_RESOURCES,
                            Translate(needsGems ? "STR_WARNING_NOT_ENOUGH_GEMS" : "STR_WARNING_NOT_ENOUGH_COINS"),
                            std::move(onConfirm), std::move(onCancel)},
             Dimmed);
}

void OpenNewChestWindow(const Db::Reward& reward, const std::string& chestType, int chestStars, std::any chestParams) {
  Data::ChestData chest(reward, chestType);
  chest.LeveledCards = reward.LeveledCards;
  chest.Trophies = reward.Trophies;
  chest.ChestStars = chestStars;
  // Must come after all fields are set, because the chest is moved away here, and before
  // OpenWindow, so that the data is in place when the window opens.
  Game().PersistentData->PushData(KvUiConfig::DataKey::ChestData, std::move(chest));
  OpenWindow(Window::ChestRewardWindow, std::move(chestParams), Plain);
}

void OpenPostBattleScreen(std::any battleParams) {
  OpenWindow(Window::PostBattleWindow(), std::move(battleParams), Plain);
}

static const std::string& DropChancesPage() { return Game().Session->Services.ServerController.DropChancesPage; }

bool HasChestsDropChances() {
  // Both conditions must hold: the feature is enabled for the player, and there is a page to open.
  return Player().HasFeature(Experimentation::DropChanceWindow) && !DropChancesPage().empty();
}

void OpenChestsDropChances() {
  // Appends the player's profile ID after a question mark. Without a page, nothing happens.
  if (!DropChancesPage().empty()) Engine::Device.OpenUrl(DropChancesPage() + "?" + Player().Profile.Id);
}

}  // namespace App::Ui::UiMessageBox
