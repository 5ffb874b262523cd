/*
 * Fills the rows that show a quest's task, progress and reward. QuestBaseItem::Refresh works out
 * whether the quest is claimed or completed, then calls the virtual SetClaimed or InitClaim and
 * finally InitReward, which the main and daily rows adapt to their own layout. A main row shows
 * gems, coins and cards side by side, while a daily row has one icon and one label. Rows are
 * reused, so the state methods must show parts again that an earlier quest has hidden.
 */
#include "quests/quest_items.h"

#include <algorithm>

#include "data/chest_records.h"
#include "data/user.h"
#include "engine/core/world.h"
#include "res/async_resource_factory.h"
#include "ui/game.h"
#include "ui/resource_lists.h"
#include "ui/ui_manager.h"
#include "ui_common/text_utils.h"

namespace App::Ui {

using Lib::Ui::UiManager;

static std::string FormatAmount(int amount) { return "x" + TextUtils::GetNumberWithSpacing(amount); }
static void ShowImage(Engine::Image& image, const std::string& path) {
  image.SetSprite(Engine::World::Current().Assets.Load<const Engine::Sprite>(path));
}

void QuestBaseItem::Refresh(const QuestsModel::QuestProgress& quest, int) {
  // The row keeps a copy because SetProgress reads it below and the details button passes it to
  // the quest window later.
  QProgress = quest;
  const Db::QuestDefinition& definition = *quest.Def;
  IsClaimed = QuestsUtils::IsQuestClaimed(definition.Id);
  // Claimed quests are loaded without progress, so IsQuestCompleted alone would report them as
  // unfinished if a task needs a count above 0.
  IsCompleted = IsClaimed || QuestsUtils::IsQuestCompleted(definition.Id);
  // Leave the text empty if the task refers to something that isn't in the game database.
  std::string text;
  if (!definition.Tasks.empty())
    Engine::RunGuarded("the quest \"" + definition.Id + "\"",
                       [&] { text = QuestsUtils::GetTaskDescription(definition.Tasks[0]).Text; });
  LblDesc->SetText(text);
  if (ImgTask && !definition.QuestIcon.empty()) ShowImage(*ImgTask, "Sprites/Quests/" + definition.QuestIcon);
  if (IsClaimed) {
    SetClaimed();
  } else {
    if (!definition.Tasks.empty()) SetProgress(definition.Tasks[0]);
    InitClaim(IsCompleted);
  }
  // Runs for claimed quests too. In a main row, SetClaimed has hidden the reward panel by then.
  InitReward(definition);
}

void QuestBaseItem::SetProgress(const QuestsUtils::Task& task) {
  // At least 1, so that the division below can't be by zero. A count of 5 with progress 7 gives
  // "5/5" and a full bar, and a count of 0 without progress gives "0/1" and an empty bar.
  int requiredCount = std::max(task.Count, 1);
  int doneCount = std::clamp(QProgress.Progress.empty() ? 0 : QProgress.Progress[0], 0, requiredCount);
  LblProgress->SetText(TextUtils::GetNumberWithSpacing(doneCount) + "/" +
                       TextUtils::GetNumberWithSpacing(requiredCount));
  ImgBarFill->SetFill(float(doneCount) / float(requiredCount));
}

// The claim button and the progress panel exclude each other: a quest shows how far it is until
// its reward can be claimed.
void QuestBaseItem::InitClaim(bool canClaim) {
  ImgTick->SetActive(false);
  BtnClaim->Owner()->SetActive(canClaim);
  PnlProgress->SetActive(!canClaim);
  if (PnlReady) PnlReady->SetActive(canClaim);
  if (BtnDetails) BtnDetails->Owner()->SetActive(!canClaim);
}

void QuestBaseItem::SetClaimed() {
  IsClaimed = true;
  PnlProgress->SetActive(false);
  ImgTick->SetActive(true);
  BtnClaim->Owner()->SetActive(false);
  if (PnlReady) PnlReady->SetActive(false);
  if (BtnDetails) BtnDetails->Owner()->SetActive(false);
}

// For an unknown chest, the icon isn't touched, so a daily row keeps the card or resource it has
// already set.
bool QuestBaseItem::SetChestIcon(const std::string& chestId, Engine::Image& icon) {
  const Db::SlotChestDefinition* chest = Player().Data.SlotChests.Find(chestId);
  if (!chest) return false;
  icon.Owner()->SetActive(true);
  icon.SetSprite(UiManager::Current()->Resources->GetSprite("chests", "battlechest_" + chest->ChestType));
  return true;
}

// Returns true as soon as the portrait has been requested, not when it is visible. An unknown card
// returns false and leaves the icon unchanged, which lets callers fall back to another reward.
bool QuestBaseItem::SetCardIcon(const std::string& cardId, Engine::Image& icon) {
  if (!Player().Data.Units.Contains(cardId)) return false;
  icon.Owner()->SetActive(true);
  icon.Owner()->Name = cardId;  // Checked when the portrait has loaded: by then, the row may show another quest.
  Ref<AsyncResourceFactory> factory = Game().AsyncFactory;
  constexpr int stars = 1;
  constexpr bool isSquare = true;
  Engine::Run(factory, factory->GetCardPortrait(
                           cardId, stars,
                           [image = Ref(&icon), cardId](const Ref<const Engine::Sprite>& portrait) {
                             // The first check covers an icon that was destroyed while the
                             // portrait was loading.
                             if (image && image->Owner()->Name == cardId) image->SetSprite(portrait);
                           },
                           &icon, isSquare));
  return true;
}

void QuestBaseItem::SetResourceReward(const Db::QuestDefinition& quest, Engine::Label& amount, Engine::Image& icon) {
  static constexpr const char* gemImages[] = {"shop_gems_pile", "shop_gems_bag", "shop_gems_sack"};
  static constexpr const char* coinImages[] = {"shop_coins_pile", "shop_coins_pack", "shop_coins_safe"};
  // If a quest gives both gems and coins, the gems win. If it gives neither, the label and the
  // icon stay as they are.
  if (quest.RewardHC < 1 && quest.RewardSC < 1) return;
  bool isGems = quest.RewardHC >= 1;
  amount.SetText(FormatAmount(isGems ? quest.RewardHC : quest.RewardSC));
  // The new name also makes SetCardIcon's callback drop a portrait that is still loading for the
  // row's earlier quest, which would otherwise replace this image.
  icon.Owner()->Name = isGems ? "hc" : "sc";
  // Harder quests get a bigger picture: a "Normal" quest with gems has index 1 and shows
  // "shop_gems_bag". Both arrays need an entry for each index from 0 to 2.
  ShowImage(icon, std::string("Sprites/Shop/") +
                      (isGems ? gemImages : coinImages)[QuestsUtils::GetDifficultyIndex(quest.Category)]);
}

void MainQuestItemController::Refresh(const QuestsModel::QuestProgress& quest, int index) {
  QuestBaseItem::Refresh(quest, index);
  ImgBg->SetEnabled(index % 2 == 0);
  // Read after the base class has refreshed the row, because InitClaim or SetClaimed decides there
  // whether the button is active. The text gets a different width beside the button.
  bool hasButton = BtnClaim->Owner()->IsActiveSelf();
  LblDesc->Get<Engine::Rectangle>()->SetWidth(hasButton ? TextWidthBesideButton : TextWidth);
}

void MainQuestItemController::SetClaimed() {
  QuestBaseItem::SetClaimed();
  PnlReward->SetActive(false);
}

void MainQuestItemController::InitClaim(bool canClaim) {
  QuestBaseItem::InitClaim(canClaim);
  // Brings back the panel if the row showed a claimed quest before.
  PnlReward->SetActive(true);
}

void MainQuestItemController::InitReward(const Db::QuestDefinition& quest) {
  // Switches the label's parent, so that whatever else is in it disappears together with an amount
  // of 0.
  auto showAmount = [](Engine::Label& label, int amount) {
    label.Owner()->Parent()->SetActive(amount > 0);
    label.SetText(FormatAmount(amount));
  };
  showAmount(*LblGems, quest.RewardHC);
  showAmount(*LblCoins, quest.RewardSC);
  // False for an unknown card as well, in which case the chest is shown below if there is one.
  bool hasCard = !quest.RewardCard.empty() && SetCardIcon(quest.RewardCard, *ImgCard);
  // A card without an amount counts as one, so RewardAmount 0 gives "x1".
  showAmount(*LblCards, hasCard ? std::max(quest.RewardAmount, 1) : 0);
  // SetChestIcon can show the icon but doesn't hide it, so a reused row would otherwise keep the
  // chest of its previous quest.
  ImgChest->Owner()->SetActive(false);
  // If the reward is a card, don't show its chest, which is only the wrapping.
  if (!quest.RewardChest.empty() && !hasCard) SetChestIcon(quest.RewardChest, *ImgChest);
}

void DailyQuestItemController::SetClaimed() {
  QuestBaseItem::SetClaimed();
  BtnWhole->Owner()->SetActive(false);
}

void DailyQuestItemController::InitClaim(bool canClaim) {
  QuestBaseItem::InitClaim(canClaim);
  BtnWhole->Owner()->SetActive(canClaim);
}

// Shows the quest's reward, or the best one if there are several.
void DailyQuestItemController::InitReward(const Db::QuestDefinition& quest) {
  // The order sets the priority, because later rewards overwrite the same icon and label. A quest
  // with 100 coins and 3 copies of a known card ends up with the card and "x3".
  SetResourceReward(quest, *LblAmount, *ImgIcon);
  if (!quest.RewardCard.empty() && SetCardIcon(quest.RewardCard, *ImgIcon))
    LblAmount->SetText(FormatAmount(std::max(quest.RewardAmount, 1)));
  // A chest has no amount, so the text of a resource or card set above must be cleared.
  if (!quest.RewardChest.empty() && SetChestIcon(quest.RewardChest, *ImgIcon)) LblAmount->SetText("");
}

}  // namespace App::Ui
