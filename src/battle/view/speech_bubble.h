#pragma once

#include <string>

#include "battle/view/battle_session.h"
#include "engine/core/animator.h"
#include "engine/draw/sprite_renderer.h"
#include "engine/draw/world_text.h"

namespace App::Vis {

// What a summoner says, or the face that he makes: Prefabs/Battle/Taunts/SpeechBubble. It hangs on his point "speech", stays
// on the screen while the camera moves, and goes when its time in the battle is up.
class BattleSpeechBubble final : public Engine::Component {
public:
  void Init(Ref<Engine::Object> parent);
  void ShowTxt(const std::string& text, int seconds, Ref<IBattleSession> session, bool isPlayer);
  void ShowEmoticon(Ref<Engine::Object> emoticon, int seconds, Ref<IBattleSession> session, bool isPlayer);
  void SetSide(bool isPlayer);  // It opens towards the middle of the field; its words are never mirrored.

  void Created() override;
  void Late() override;
  void Declare(Engine::Needs& needs) const override;
  FIELDS(Named("Text", lblText), Named("Bubble", bubble), Named("Emoticon", pnlEmoticon), Named("Animator", animator))

private:
  void Show(int seconds, Ref<IBattleSession> session, bool isPlayer);
  void StayOnScreen();

  Ref<Engine::WorldText> lblText;
  Ref<Engine::SpriteRenderer> bubble;
  Ref<Engine::Object> pnlEmoticon;
  Ref<Engine::Animator> animator;
  Ref<IBattleSession> battleSession;
  int endTime = 0;  // Of the battle, in milliseconds.
  bool isPlayer = true;
  bool closing = false;
};

}  // namespace App::Vis
