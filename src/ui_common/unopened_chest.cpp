#include "ui_common/unopened_chest.h"

#include <algorithm>

#include "base/json.h"
#include "data/user.h"
#include "engine/system/log.h"
#include "engine/system/settings.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/ui_manager.h"
#include "ui_common/chest_params.h"
#include "ui_common/ui_message_box.h"

namespace App::Ui {

using Net::Api::MissionReward;
constexpr auto SettingKey = KvUiConfig::DataKey::UnopenedChest;

// Returns the cards that the player owns only because of this chest.
static std::vector<std::string> FindNewCards(const MissionReward& reward) {
  std::vector<std::string> newCards;
  for (const auto& [id, copies] : reward.Reward.Units) {
    const Usr::Data::CardInfo* card = Player().Profile.Cards.OwnedCards.Find(id);
    // The first copy of a new card isn't counted, so the player has fewer copies than were in the chest.
    if (card && card->Level == 1 && card->Count < copies) newCards.push_back(id);
  }
  return newCards;
}

void UnopenedChest::Keep(const MissionReward& reward) {
  if (!FindNewCards(reward).empty()) Game().DataSaver->Save(SettingKey, WriteRecord(reward).Write());
}

void UnopenedChest::Forget() {
  Game().DataSaver->DeleteKey(SettingKey);
  Game().DataSaver->Flush();  // Otherwise the chest would appear again if the game is closed right now.
}

bool UnopenedChest::Open(std::function<void()> onClosed) {
  std::string savedReward = Game().DataSaver->GetString(SettingKey);
  if (savedReward.empty()) return false;
  Engine::RunGuarded("the chest of the last battle", [&] {
    auto reward = ReadRecord<MissionReward>(Json::Parse(savedReward, SettingKey));
    std::vector<std::string> newCards = FindNewCards(reward);
    if (newCards.empty()) return;  // No new cards, for example because the chest belongs to another account.
    ChestParams params{.UserStatusData = Data::UserSnapshot::CreateData(), .OnWindowClose = std::move(onClosed)};
    std::erase_if(params.UserStatusData.OwnedUnits,
                  [&](const std::string& id) { return std::ranges::find(newCards, id) != newCards.end(); });
    UiMessageBox::OpenNewChestWindow(reward.Reward, reward.ChestType, /*chestStars*/ 0, params);
  });
  bool isOpen = Lib::Ui::UiManager::Current()->WindowManager.IsOpen(KvUiConfig::Window::ChestRewardWindow);
  if (!isOpen) Forget();
  return isOpen;
}

}  // namespace App::Ui
