#pragma once

#include <string>

#include "battle/view/battle_session.h"
#include "engine/core/animator.h"
#include "engine/draw/sprite_renderer.h"
#include "engine/draw/world_text.h"

namespace App::Vis {

// A speech bubble that shows a summoner's words or an emoticon. Part of Prefabs/Battle/Taunts/SpeechBubble. The bubble
// is attached to the summoner's "speech" attachment point, stays on the screen while the camera moves, and closes after
// the given number of seconds of battle time.
class BattleSpeechBubble final : public Engine::Component {
public:
  void Init(Ref<Engine::Object> parent);
  void ShowTxt(const std::string& message, int seconds, Ref<IBattleSession> session, bool isPlayer);
  void ShowEmoticon(Ref<Engine::Object> newEmoticon, int seconds, Ref<IBattleSession> session, bool isPlayer);
  // Sets the side of the speaker. The bubble opens towards the middle of the field. Its text is never mirrored.
  void SetSide(bool isPlayer);

  void Created() override;
  void LateFrame() override;
  void Disabled() override { Owner()->Destroy(); }  // The speaker's body may be reused, so remove the bubble.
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
  int endTime = 0;  // In milliseconds of battle time.
  bool isPlayer = true;
  bool isClosing = false;
};

}  // namespace App::Vis
