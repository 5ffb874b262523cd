/*
 * Requests the reward of a finished quest and shows it when the response arrives. ClaimQuest saves
 * a snapshot of the user and, if the reward has no chest, switches the HUD counters to manual
 * updates before it sends the request. The response goes to ShowReward, which either opens the
 * chest window or plays the effects at the given position, and then the caller's callback runs.
 */
#include "quests/quest_claim.h"

#include "data/chest_records.h"
#include "data/user.h"
#include "net/card_actions.h"
#include "player/hud_helper.h"
#include "res/sound_manager.h"
#include "ui/game.h"
#include "ui/ui_manager.h"
#include "ui_common/card_memory.h"
#include "ui_common/chest_params.h"
#include "ui_common/input_lock.h"
#include "ui_common/text_utils.h"
#include "ui_common/ui_message_box.h"

namespace App::Ui {

using Lib::Ui::UiManager;

static void ShowReward(const Db::QuestDefinition& quest, const Db::Reward& reward, Vector3 position) {
  const Lib::Ui::UiContext& context = Game();
  Data::UserStatusData dataBeforeReward = Data::UserSnapshot::GetUserData();
  std::vector<std::string> receivedUnits;
  for (const auto& [id, count] : reward.Units) receivedUnits.push_back(id);
  Data::NewUnitsHelper::CheckForNewUnits(receivedUnits, dataBeforeReward.OwnedUnits);
  context.SoundManager->PlaySfx("QuestDone");
  // A chest reward ends here, without particles or flying texts. ClaimQuest tests for the same
  // chest, so in this case it hasn't switched the HUD counters to manual updates.
  if (const Db::SlotChestDefinition* chest = Player().Data.SlotChests.Find(quest.RewardChest)) {
    return UiMessageBox::OpenNewChestWindow(reward, chest->ChestType, chest->Stars,
                                            ChestParams{.UserStatusData = dataBeforeReward});
  }
  if (reward.Hard > 0) HudHelper::PlayGemsParticles(/*step*/ 0, position);
  if (reward.Soft > 0) HudHelper::PlayCoinsParticles(/*step*/ 0, position);
  for (const auto& [id, count] : reward.Units)
    HudHelper::PlayFlyingText(std::to_string(count) + "x " + TextUtils::GetUnitName(Player().Data.Units[id].Name),
                              position);
}

void ClaimQuest(const Db::QuestDefinition& quest, Vector3 position, std::function<void()> onClaimed) {
  Usr::User& user = Player();
  Data::UserSnapshot::Save();  // Lets ShowReward find out which cards are new.
  // Without a chest, gems and coins fly to the HUD, which counts them one by one.
  if (!user.Data.SlotChests.Contains(quest.RewardChest)) {
    if (quest.RewardHC > 0) HudHelper::EnableManualHcUpdate(quest.RewardHC, /*stepIndex*/ 0);
    if (quest.RewardSC > 0) HudHelper::EnableManualScUpdate(quest.RewardSC, /*stepIndex*/ 0);
  }
  // The quest is captured by reference, so its definition must stay alive until the response has
  // been handled. The position and the callback are stored in the lambda itself.
  auto onResponse = [&quest, position, onClaimed = std::move(onClaimed)](const auto& response) {
    ShowReward(quest, response.Reward, position);
    onClaimed();
  };
  user.Actions->Cards->ClaimQuestReward(quest.Id, WithInputLock(onResponse));
}

}  // namespace App::Ui
