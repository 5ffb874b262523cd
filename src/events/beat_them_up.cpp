/*
 * Runs two windows of a score event. The event window shows the player's points, the ladder
 * rewards and a leaderboard position, which arrives later from a request or from the leaderboard
 * window. The reward window takes a battle result and the saved chest data, shows score and coins,
 * and can offer a rewarded video. Watching it leads to a request whose reply raises the displayed
 * coins.
 */
#include "events/beat_them_up.h"

#include "data/user.h"
#include "events/event_leaderboard.h"
#include "net/card_actions.h"
#include "net/leaderboard_actions.h"
#include "progress/event_window_opener.h"
#include "res/sound_manager.h"
#include "services/ad_controller.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"
#include "ui_common/input_lock.h"
#include "ui_common/text_utils.h"

namespace App::Ui {

using Lib::Ui::Translate;

void BeatThemUpController::Created() {
  EventController::Created();
  PlayerPosition->SetText("");
  LeaderBoardButton->Clicked.Add<&BeatThemUpController::HandleLeaderboardClick>(this);
}

void BeatThemUpController::DoCustomInit() {
  PlayerPoints->SetText(Translate("STR_TOTAL_SCORE") + ": " +
                        TextUtils::GetNumberWithSpacing(eventModel->Active().Progress));
  ShowLadderRewards();
  // The throttle is only asked while the event is ongoing. When either check fails, the position
  // label keeps its current text.
  if (!eventModel->IsOngoing() || !positionThrottle.TryAcquire()) return;
  constexpr bool positionOnly = true;
  Player().Actions->Leaderboards->GetEventLeaderboard(
      eventModel->Active().Id, Net::Api::LeaderboardTypes::LiveOps, positionOnly,
      IfAlive(this, [this](const auto& reply) { SetPlayerPosition(reply.PlayersPosition); }));
}

// Reached from both the server's reply and the leaderboard window's callback. Ranks start at 1, so
// 0 or less is shown as not ranked.
void BeatThemUpController::SetPlayerPosition(int position) {
  PlayerPosition->SetText(Translate("STR_YOUR_POSITION") + ": " +
                          (position < 1 ? Translate("STR_NOT_RANKED") : std::to_string(position)));
}

void BeatThemUpController::ShowLadderRewards() {
  constexpr size_t visibleRows = 3;
  const std::vector<Db::LadderRewards>& ladder = eventModel->Data().LadderRewards;
  if (FinalRewardPanel->ChildCount() > 0) return;  // The rewards never change, so they are created only once.
  for (size_t i = 0; i < ladder.size(); i++) {
    Ref<EventLeaderboardReward> row = factory->CreateLeadeboardReward(ladder[i], LeaderRewardItemPrefab);
    row->Owner()->SetParent(FinalRewardPanel, Engine::KeepTransform::Local);
    row->SetRewardShield(int(i));
    // The colors repeat when there are more rows than colors: with 3 colors, the row at index 3
    // gets the first one again. The check for an empty list also prevents a modulo by zero.
    if (!ColorForLeaderboardItems.empty()) row->SetColor(ColorForLeaderboardItems[i % ColorForLeaderboardItems.size()]);
  }
  // With 3 rewards the panel is disabled, with 4 it is enabled.
  LeaderboardPanel->SetEnabled(ladder.size() > visibleRows);  // Otherwise there is nothing to scroll.
}

void BeatThemUpController::HandleLeaderboardClick() {
  // Gives the leaderboard window a way to pass a position back to this window's label.
  EvtLeaderParams params{eventModel, IfAlive(this, [this](int position) { SetPlayerPosition(position); })};
  Context->WindowManager->OpenWindow(KvUiConfig::Window::EventLeaderboardWindow, std::move(params));
}

void BeatEmUpRewardController::Created() {
  WindowController::Created();
  if (DoubledCoinsEffect) DoubledCoinsEffect->SetActive(false);
  BtnOk->Clicked.Add(this, [this] {
    constexpr bool useSplash = false;
    EventWindowOpener::ReturnFromBattle(useSplash, Name(), battleResult->PostBattleModel->InputBattleParams->EventId);
  });
  BtnWatchAd->Button->Clicked.Add<&BeatEmUpRewardController::OnWatchAdClick>(this);
}

void BeatEmUpRewardController::Init(const std::any& param) {
  DestroyOnSceneLoad = false;  // Keep the window open until the next scene has been loaded.
  // The cast needs exactly this type, including the const. A caller that passes a shared_ptr to a
  // non-const BattleResult would cause std::bad_any_cast.
  battleResult = std::any_cast<std::shared_ptr<const Vis::BattleResult>>(param);
  // Copied into the member before the entry is popped, because DoubleReward needs the coin count
  // again later.
  if (const auto* savedChestData = Context->PersistentData->GetData<Data::ChestData>(KvUiConfig::DataKey::ChestData))
    chestData = *savedChestData;
  Context->PersistentData->PopAny(KvUiConfig::DataKey::ChestData);
  SetCoins(chestData.SC);
  LblScore->SetText(TextUtils::GetNumberWithSpacing(battleResult->PostBattleModel->DamageDone));
  constexpr bool useGrayscale = true;
  // Without coins there is nothing to double, so the button is hidden even if a video is
  // available.
  if (chestData.SC > 0 && AdHelper::CanShowRewardedVideo()) BtnWatchAd->Initialize(useGrayscale);
  else BtnWatchAd->Owner()->SetActive(false);
}

void BeatEmUpRewardController::SetCoins(int coins) { LblCoins->SetText(TextUtils::GetNumberWithSpacing(coins)); }

void BeatEmUpRewardController::OnWatchAdClick() {
  AdHelper::ShowRewardedVideo(Ads::AdPlaces::RV_BeatThemUp, IfAlive(this, [this] { DoubleReward(); }));
}

void BeatEmUpRewardController::DoubleReward() {
  Player().Actions->Cards->DoubleReward("beat_them_up",
                                        WithInputLock(this, [this](const Net::Api::DoubleRewardResponse& reply) {
                                          Context->SoundManager->PlaySfx("ChestItemReveal");
                                          BtnWatchAd->Owner()->SetActive(false);
                                          if (DoubledCoinsEffect) DoubledCoinsEffect->SetActive(true);
                                          // The reply's amount is added to the chest's coins: 100
                                          // from the chest and 100 from the reply show 200.
                                          // Without a reward in the reply, the label stays at the
                                          // chest's amount.
                                          SetCoins(chestData.SC + (reply.Reward ? reply.Reward->Soft : 0));
                                        }));
}

}  // namespace App::Ui
