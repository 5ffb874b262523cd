#pragma once

#include <functional>
#include <string>

#include "battle/hud/energy_bar.h"
#include "battle/view/battle_session.h"
#include "ui/event.h"

namespace App::Ui {

// A message that pops up in the middle of the screen during a battle.
class BattleMessage : public Engine::Component {
public:
  RequiredRef<Engine::Label> Label;
  float Duration = 0;  // Seconds until it closes by itself, or 0 to keep it open.
  FIELDS(Label, Duration)
  CALLABLE(OnEvent)

  void Open(const std::string& message);
  void Close();
  void OnEvent(const std::string& name);  // Called by the closing animation with "CloseFinished".
  void DeclareRequirements(Engine::TemplateRequirements& needs) const override;
};

// Counts down the last seconds in large red numbers.
class BattleCountDownTimeMessage final : public BattleMessage {
public:
  std::function<float()> SecRemaining;
  FIELDS_WITH_BASE(BattleMessage)
  void Frame() override;

private:
  int shownSeconds = -1;
};

// The clock in battles with a time limit. Counts down the last seconds, and announces when energy begins to recharge
// faster and when the time is up. Runs in battle time, so it stops while the battle is paused.
class BattleTimer final : public Engine::Component {
public:
  RequiredRef<Engine::Label> Timer;  // Its parent is the background plate.
  int CountDownSeconds = 10;
  RequiredRef<Engine::Object> BoostMessagePrefab, CountDownMessagePrefab;
  Color BoostEnergyBarColor;
  RequiredRef<Engine::Object> GameSceneCenterTr;
  FIELDS(Timer, CountDownSeconds, BoostMessagePrefab, CountDownMessagePrefab, BoostEnergyBarColor, GameSceneCenterTr)

  void Init(Vis::IBattleSession& session, Ref<NewEnergyBar> energyBar);
  void SetActive(bool active) { Timer->Owner()->Parent()->SetActive(active); }

private:
  int BattleElapsedTimeSec() const;  // In whole seconds.
  float BattleRemainingTimeSec() const { return battleDurationSec - float(BattleElapsedTimeSec()); }
  void UpdateTimer();
  void ShowClock();
  void ShowBoostTimeMessage();
  void ShowCountDownMessage();
  void ShowBattleEndedMessage();
  Ref<BattleMessage> CreateBattleTimeMessage(const Ref<Engine::Object>& messageTemplate);
  void OnEventReceived(const Lib::Ui::Evt::Event& event);

  Vis::IBattleSession* battleSession = nullptr;
  Ref<NewEnergyBar> energyBar;
  float battleDurationSec = 0;
  bool boostMessageDisplayed = false;
  Ref<BattleCountDownTimeMessage> countDownMessage;
  bool isOver = false;
};

}  // namespace App::Ui
