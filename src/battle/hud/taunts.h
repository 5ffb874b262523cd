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

// The player teases the opponent of a real-time match: by a word, a text's key such as "STR_TAUNT_HELLO", or by a face,
// a template below Prefabs/Battle/Taunts. Both see it above the summoner who says it.
class TauntController final : public Engine::Component {
public:
  RequiredRef<Lib::Ui::Comp::CButton> BtnTaunt;
  RequiredRef<Engine::Object> PnlSpeechBubble;  // What there is to say: each of its buttons has the taunt's name.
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
