#pragma once

#include <string>

#include "battle/view/battle_session.h"
#include "engine/core/animator.h"
#include "engine/draw/sprite_renderer.h"
#include "engine/draw/world_text.h"

namespace App::Vis {

// What a summoner says, or the face that he makes: Prefabs/Battle/Taunts/SpeechBubble. It hangs on his point "speech",
// stays on the screen while the camera moves, and goes when its time in the battle is up.
class BattleSpeechBubble final : public Engine::Component {
public:
  void Init(Ref<Engine::Object> parent);
  void ShowTxt(const std::string& words, int seconds, Ref<IBattleSession> session, bool isPlayer);
  void ShowEmoticon(Ref<Engine::Object> face, int seconds, Ref<IBattleSession> session, bool isPlayer);
  void SetSide(bool isPlayer);  // It opens towards the middle of the field; its words are never mirrored.

  void Created() override;
  void LateFrame() override;
  void Disabled() override { Owner()->Destroy(); }  // With its speaker, who may come again.
  void DeclareRequirements(Engine::TemplateRequirements& needs) const override;
  FIELDS(text, bubble, emoticon, animator)

private:
  void Show(int seconds, Ref<IBattleSession> session, bool isPlayer);
  void StayOnScreen();

  Ref<Engine::WorldText> text;
  Ref<Engine::SpriteRenderer> bubble;
  Ref<Engine::Object> emoticon;
  Ref<Engine::Animator> animator;
  Ref<IBattleSession> battleSession;
  int endTime = 0;  // Of the battle, in milliseconds.
  bool isPlayer = true;
  bool closing = false;
};

}  // namespace App::Vis
