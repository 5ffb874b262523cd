#pragma once

#include <string>

#include "battle/view/battle_session.h"
#include "battle/view/speech_bubble.h"
#include "framework/animation_help.h"
#include "ui/button.h"

namespace App::Vis {
class Visual;
}

namespace App::Ui {

// Lets the player taunt the opponent in a real-time match. A taunt is either a text key, such as "STR_TAUNT_HELLO", or
// the name of an emoticon, which is a template in Prefabs/Battle/Taunts. Both players see it above the sender's
// summoner.
class TauntController final : public Engine::Component {
public:
  RequiredRef<Lib::Ui::Comp::CButton> BtnTaunt;
  // Contains the available taunts. The name of each button is the ID of its taunt.
  RequiredRef<Engine::Object> PnlSpeechBubble;
  RequiredRef<Lib::Ui::Comp::CButton> SpeechBubbleCloser;
  FIELDS(BtnTaunt, PnlSpeechBubble, SpeechBubbleCloser)

  void InitSpeechBubble(Vis::IBattleSession& session, Ref<Vis::Visual> player, Ref<Vis::Visual> enemy);
  void Created() override;

private:
  void ShowHideSpeakBubble();
  void OnTauntClick(const std::string& tauntId);
  void OnTaunt(int summonerId, const std::string& tauntId);
  void ShowSpeechBubble(bool fromEnemy, const std::string& tauntId);

  Vis::IBattleSession* battleSession = nullptr;
  Ref<Vis::Visual> playerSummoner, enemySummoner;
  Ref<Vis::BattleSpeechBubble> playerSpeechBubble, enemySpeechBubble;
};

}  // namespace App::Ui
