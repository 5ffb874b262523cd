#include "menu/promo_reward_window.h"

#include "kit/card_memory.h"
#include "kit/text_utils.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"

namespace App::Ui {

void PromoRewardController::Created() {
  WindowController::Created();
  BtnOK->Clicked.Add<&PromoRewardController::OnOkClick>(this);
}

void PromoRewardController::Init(const std::any& param) {
  data = std::any_cast<const PromoRewardData&>(param);
  LblMessage->Owner()->SetActive(!data.MessageText.empty());
  LblMessage->SetText(Lib::Ui::TranslateKey(data.MessageText));

  auto show = [](const Ref<Engine::Object>& prize, int count) {
    prize->SetActive(count > 0);
    prize->GetBelow<Engine::Label>(Engine::Look::AtAll)->SetText(TextUtils::GetNumberWithSpacing(count));
  };
  int cards = 0;
  std::vector<std::string> received;
  for (const auto& [id, count] : data.Reward.Units) {
    cards += count;
    received.push_back(id);
  }
  if (!received.empty()) Data::NewUnitsHelper::CheckForNewUnits(received, Data::UserSnapshot::GetUserData().OwnedUnits);
  show(Cards, cards);
  show(Coins, data.Reward.Soft);
  show(Gems, data.Reward.Hard);
  show(Experience, data.Reward.Experience);
  show(Gear, static_cast<int>(data.Reward.SummonerGear.size()));
}

void PromoRewardController::OnOkClick() {
  if (data.OnConfirm) data.OnConfirm();
  Context->WindowManager->CloseWindow(Name());
}

}  // namespace App::Ui
