#pragma once

#include <functional>
#include <string>

#include "battle/hud/energy_bar.h"
#include "battle/view/battle_session.h"
#include "ui/event.h"

namespace App::Ui {

// Words that pop up in the middle of a battle.
class BattleMessage : public Engine::Component {
public:
  RequiredRef<Engine::Label> Label;
  float Duration = 0;  // Seconds until it goes by itself; 0 is never.
  FIELDS(Label, Duration)
  CALLABLE(OnEvent)

  void Open(const std::string& message);
  void Close();
  void OnEvent(const std::string& name);  // Of its clips: "CloseFinished".
  void DeclareRequirements(Engine::TemplateRequirements& needs) const override;
};

// The last seconds, in large red numbers.
class BattleCountDownTimeMessage final : public BattleMessage {
public:
  std::function<float()> SecRemaining;
  FIELDS_WITH_BASE(BattleMessage)
  void Frame() override;

private:
  int shown = -1;
};

// The clock of battles that end by time. It announces when energy begins to come faster, counts the last seconds down,
// and says when the time is up. All of it in battle time: a pause stops it.
class BattleTimer final : public Engine::Component {
public:
  RequiredRef<Engine::Label> Timer;  // With the plate on which it lies.
  int CountDownSeconds = 10;
  RequiredRef<Engine::Object> BoostMessagePrefab, CountDownMessagePrefab;
  Color BoostEnergyBarColor;
  RequiredRef<Engine::Object> GameSceneCenterTr;
  FIELDS(Timer, CountDownSeconds, BoostMessagePrefab, CountDownMessagePrefab, BoostEnergyBarColor, GameSceneCenterTr)

  void Init(Vis::IBattleSession& session, Ref<NewEnergyBar> energyBar);
  void SetActive(bool active) { Timer->Owner()->Parent()->SetActive(active); }

private:
  int BattleElapsedTimeSec() const;  // Whole ones.
  float BattleRemainingTimeSec() const { return battleDurationSec - float(BattleElapsedTimeSec()); }
  void UpdateTimer();
  void ShowClock();
  void ShowBoostTimeMessage();
  void ShowCountDownMessage();
  void ShowBattleEndedMessage();
  Ref<BattleMessage> CreateBattleTimeMessage(const Ref<Engine::Object>& original);
  void OnEventReceived(const Lib::Ui::Evt::Event& event);

  Vis::IBattleSession* battleSession = nullptr;
  Ref<NewEnergyBar> energyBar;
  float battleDurationSec = 0;
  bool boostMessageDisplayed = false;
  Ref<BattleCountDownTimeMessage> countDown;
  bool isOver = false;
};

}  // namespace App::Ui
