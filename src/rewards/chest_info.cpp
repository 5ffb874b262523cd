/*
 * Fills in the view of a chest's contents, and shows or hides information when the player presses
 * something. Show reads the chest's record and hints and passes them to two setters, which can
 * also be called directly with known amounts. Both press handlers share one pattern: pressing
 * registers a close callback with the popover manager, and lifting the finger only reports the
 * release, so hiding is left to that callback.
 */
#include "rewards/chest_info.h"

#include "data/chest_records.h"
#include "data/user.h"
#include "ui/game.h"
#include "ui/ui_manager.h"
#include "ui_common/text_utils.h"

namespace App::Ui {

using Engine::Label;
using Lib::Ui::UiManager;

void ChestRewardInfo::Show(const std::string& chestId) {
  const Db::Data& data = Player().Data;
  const Db::SlotChestDefinition& chest = data.SlotChests[chestId];
  // A local, modifiable map, because the lambdas use [], which inserts a default hint for a rarity
  // that has none.
  std::map<std::string, Db::ChestHint> chestHints = data.Utils.GetChestHints(chestId);
  auto getGuaranteed = [&](const char* rarity) { return chestHints[rarity].Guaranteed; };
  // Becomes a bool when passed on, so any nonzero chance counts as possible.
  auto isPossible = [&](const char* rarity) { return chestHints[rarity].Chance; };
  SetGuaranteedReward(chest.MinSC, chest.MinHC, getGuaranteed("Common"), getGuaranteed("Rare"), getGuaranteed("Epic"),
                      getGuaranteed("Legendary"), getGuaranteed("Ultimate"));
  SetPossibleReward(isPossible("Rare"), isPossible("Epic"), isPossible("Legendary"), isPossible("Ultimate"));
}

void ChestRewardInfo::SetGuaranteedReward(int coins, int gems, int commons, int rares, int epics, int legendaries,
                                          int ultimates) {
  auto showCount = [](const Ref<Label>& label, int count) {
    // The label for ultimates is optional.
    if (!label) return;
    label->SetText(TextUtils::GetNumberWithSpacing(count));
    // Hides the whole row, not just the number, when the count is 0.
    label->Owner()->Parent()->SetActive(count > 0);
  };
  showCount(LblCoins, coins);
  showCount(LblGems, gems);
  showCount(LblCommons, commons);
  showCount(LblRares, rares);
  showCount(LblEpics, epics);
  showCount(LblLegendaries, legendaries);
  showCount(LblUltimates, ultimates);
}

void ChestRewardInfo::SetPossibleReward(bool rares, bool epics, bool legendaries, bool ultimates) {
  bool isAnyPossible = rares || epics || legendaries || ultimates;
  LblMayContain->SetActive(isAnyPossible);
  PnlPossibleReward->SetActive(isAnyPossible);
  LblPossibleRares->SetActive(rares);
  LblPossibleEpics->SetActive(epics);
  LblPossibleLegendaries->SetActive(legendaries);
  if (LblPossibleUltimates) LblPossibleUltimates->SetActive(ultimates);
}

void ChestInfoController::OnPointerDown(const Engine::PointerEvent&) {
  UiManager::Current()->PopoverManager.Open(this, [this] { PnlChestInfo->SetActive(false); });
  // Comes after Open, so a close callback that runs during Open can't leave the panel hidden.
  PnlChestInfo->SetActive(true);
}

void ChestInfoController::OnPointerUp(const Engine::PointerEvent&) {
  UiManager::Current()->PopoverManager.ReleaseTouch(*this);
}

void ChestInfoOpener::OnPointerDown(const Engine::PointerEvent&) {
  // The lambda is called to hide the information.
  UiManager::Current()->PopoverManager.Open(this, [this] {
    if (OnCloseAction) OnCloseAction();
  });
  if (OnOpenAction) OnOpenAction();
}

void ChestInfoOpener::OnPointerUp(const Engine::PointerEvent&) {
  UiManager::Current()->PopoverManager.ReleaseTouch(*this);
}

}  // namespace App::Ui
