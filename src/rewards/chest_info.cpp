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
  std::map<std::string, Db::ChestHint> hints = data.Utils.GetChestHints(chestId);
  auto guaranteed = [&](const char* rarity) { return hints[rarity].Guaranteed; };
  auto isPossible = [&](const char* rarity) { return hints[rarity].Chance; };
  SetGuaranteedReward(chest.MinSC, chest.MinHC, guaranteed("Common"), guaranteed("Rare"), guaranteed("Epic"),
                      guaranteed("Legendary"), guaranteed("Ultimate"));
  SetPossibleReward(isPossible("Rare"), isPossible("Epic"), isPossible("Legendary"), isPossible("Ultimate"));
}

void ChestRewardInfo::SetGuaranteedReward(int coins, int gems, int commons, int rares, int epics, int legendaries,
                                          int ultimates) {
  auto show = [](const Ref<Label>& label, int count) {
    if (!label) return;
    label->SetText(TextUtils::GetNumberWithSpacing(count));
    label->Owner()->Parent()->SetActive(count > 0);
  };
  show(LblCoins, coins);
  show(LblGems, gems);
  show(LblCommons, commons);
  show(LblRares, rares);
  show(LblEpics, epics);
  show(LblLegendaries, legendaries);
  show(LblUltimates, ultimates);
}

void ChestRewardInfo::SetPossibleReward(bool rares, bool epics, bool legendaries, bool ultimates) {
  bool isAny = rares || epics || legendaries || ultimates;
  LblMayContain->SetActive(isAny);
  PnlPossibleReward->SetActive(isAny);
  LblPossibleRares->SetActive(rares);
  LblPossibleEpics->SetActive(epics);
  LblPossibleLegendaries->SetActive(legendaries);
  if (LblPossibleUltimates) LblPossibleUltimates->SetActive(ultimates);
}

void ChestInfoController::OnPointerDown(const Engine::PointerEvent&) {
  UiManager::Current()->PopoverManager.Open(this, [this] { PnlChestInfo->SetActive(false); });
  PnlChestInfo->SetActive(true);
}

void ChestInfoController::OnPointerUp(const Engine::PointerEvent&) {
  UiManager::Current()->PopoverManager.ReleaseTouch(*this);
}

void ChestInfoOpener::OnPointerDown(const Engine::PointerEvent&) {
  UiManager::Current()->PopoverManager.Open(this, [this] {
    if (OnCloseAction) OnCloseAction();
  });
  if (OnOpenAction) OnOpenAction();
}

void ChestInfoOpener::OnPointerUp(const Engine::PointerEvent&) {
  UiManager::Current()->PopoverManager.ReleaseTouch(*this);
}

}  // namespace App::Ui
