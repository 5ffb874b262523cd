/*
 * Shows the remaining battle time and announces the energy boost, the final countdown and the end
 * of the battle. Init has the battle's scheduler call UpdateTimer once per second of battle time,
 * and UpdateTimer decides what to show. Announcements are created from templates and destroy
 * themselves when their closing animation reports its end. The BattleFinished event stops further
 * updates.
 */
#include "battle/hud/battle_timer.h"

#include <algorithm>

#include "base/if_alive.h"
#include "battle/sim/battle_logic.h"
#include "battle/view/session_scheduler.h"
#include "battle/view/sound_handler.h"
#include "data/battle_rules.h"
#include "data/custom_settings.h"
#include "engine/core/coroutine.h"
#include "engine/core/template_requirements.h"
#include "engine/core/templates.h"
#include "res/sound_manager.h"
#include "ui/text_ext.h"
#include "ui_common/time_utils.h"

namespace App::Ui {

static void PlaySfx(std::string_view name) { Lib::Snd::SoundManager::Current()->PlaySfx(name); }

void BattleMessage::Open(const std::string& message) {
  Get<Engine::Animator>()->Trigger("Open_ScaleUp");
  Label->SetText(message);
  // Without a positive Duration, the message stays until something calls Close.
  if (Duration > 0) Engine::CallLater(this, Duration, [this] { Close(); });
}

// Only starts the animation. OnEvent destroys the message once the animation raises CloseFinished.
void BattleMessage::Close() { Get<Engine::Animator>()->Trigger("Close_ScaleDown"); }

void BattleMessage::OnEvent(const std::string& name) {
  if (name == "CloseFinished") Owner()->Destroy();
}

// Requires an event in the closing animation. Without it, the message would never be destroyed.
void BattleMessage::DeclareRequirements(Engine::TemplateRequirements& needs) const {
  needs.Trigger(Get<Engine::Animator>(), "Close_ScaleDown", "OnEvent", "CloseFinished");
}

void BattleCountDownTimeMessage::Frame() {
  // Drops the fraction, so 3.7 is shown as 3. Since the number is compared with the last one
  // shown, each tick is played once, although this runs every frame. At 0, the text is cleared
  // without a tick.
  int seconds = SecRemaining ? std::max(0, int(SecRemaining())) : 0;
  if (seconds == shownSeconds) return;
  shownSeconds = seconds;
  Label->SetText(seconds < 1 ? "" : std::to_string(seconds));
  if (seconds < 1) return;
  Get<Engine::Animator>()->Trigger("Tick");
  PlaySfx("TimeTick");
}

void BattleTimer::Init(Vis::IBattleSession& session, Ref<NewEnergyBar> bar) {
  battleSession = &session;
  energyBar = bar;
  // Converts milliseconds, so 180000 becomes 180.
  battleDurationSec = float(session.BattleConfig()->GlobalParams->TimeLimits.MatchDuration) / 1000;
  Lib::Ui::Evt::Event::Register<&BattleTimer::OnEventReceived>(this);
  constexpr float interval = 1;  // Seconds of battle time.
  session.BattleScheduler().Schedule(IfAlive(this, [this] { UpdateTimer(); }), interval, /*isRepeated*/ true);
  // Fills in the clock now instead of after the first interval. It needs the session stored above.
  UpdateTimer();
}

void BattleTimer::OnEventReceived(const Lib::Ui::Evt::Event& event) {
  if (event.Type != Lib::Ui::Evt::Types::BattleFinished) return;
  // The scheduled calls may go on, but UpdateTimer returns early from now on.
  isOver = true;
  SetActive(false);
  if (countDownMessage) countDownMessage->Close();
  // A battle that was decided before the time limit ends without this message.
  bool isTimeUp = float(battleSession->BattleLogic()->PlayTime) / 1000 >= battleDurationSec;
  if (isTimeUp) ShowBattleEndedMessage();
}

int BattleTimer::BattleElapsedTimeSec() const { return battleSession->BattleScheduler().BattleElapsedTime() / 1000; }

void BattleTimer::UpdateTimer() {
  if (isOver) return;
  ShowClock();
  if (!countDownMessage && BattleRemainingTimeSec() <= float(CountDownSeconds)) ShowCountDownMessage();
  auto phases = battleSession->BattleCustomSettings()->TimePhases;
  // The elapsed time is in whole seconds and must exceed the start, so a BoostStart of 120 shows
  // the message at 121.
  if (!boostMessageDisplayed && float(BattleElapsedTimeSec()) > phases->BoostStart) ShowBoostTimeMessage();
}

void BattleTimer::ShowClock() {
  float remainingSeconds = std::max(0.f, BattleRemainingTimeSec());
  Timer->SetEnabled(remainingSeconds > 0);
  if (remainingSeconds > 0)
    Timer->SetText(TimeUtils::FormatTime(remainingSeconds, TimeUtils::TimeMode::DIGITAL_BATTLE));
}

Ref<BattleMessage> BattleTimer::CreateBattleTimeMessage(const Ref<Engine::Object>& messageTemplate) {
  Ref<Engine::Object> message = Engine::Instantiate(messageTemplate, GameSceneCenterTr);
  message->SetLastSibling();
  // Overrides the template's own placement, so that the message is centred on its parent at normal
  // size.
  message->SetLocalPosition({});
  message->SetLocalScale({1, 1, 1});
  return message->Get<BattleMessage>();
}

void BattleTimer::ShowBoostTimeMessage() {
  // Set so that later updates don't announce the boost again.
  boostMessageDisplayed = true;
  CreateBattleTimeMessage(BoostMessagePrefab)
      ->Open("<size=100><sprite name=\"ico_crown\"></size><color=#FFD800FF>" +
             Lib::Ui::Translate("STR_BATTLE_TWICE_ENERGY"));
  energyBar->ActivateGlow(BoostEnergyBarColor);
  Vis::SoundHandler::PlayFanfare("Audio/Sfx/Battle/DoubleEnergy");
}

void BattleTimer::ShowCountDownMessage() {
  // The countdown replaces the clock. The remaining updates still arrive, because they come from
  // the scheduler.
  SetActive(false);
  countDownMessage = CreateBattleTimeMessage(CountDownMessagePrefab)->Get<BattleCountDownTimeMessage>();
  // Capturing `this` is safe, because the message is destroyed together with this screen.
  countDownMessage->SecRemaining = [this] { return BattleRemainingTimeSec(); };
  // Opens without text, because the message's Frame writes the number.
  countDownMessage->Open("");
}

void BattleTimer::ShowBattleEndedMessage() {
  // Shares the boost message's template; only the text differs.
  CreateBattleTimeMessage(BoostMessagePrefab)->Open(Lib::Ui::Translate("STR_BATTLE_ENDED"));
  PlaySfx("TimeUp");
}

}  // namespace App::Ui
