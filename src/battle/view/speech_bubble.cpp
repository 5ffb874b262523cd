/*
 * Shows either a text or an emoticon in a bubble. ShowTxt and ShowEmoticon fill one kind of
 * content, clear the other and set the end time through Show. LateFrame then repositions the
 * bubble and, when the time is up, triggers the closing animation, whose end destroys the object.
 * Init has to come before them, because the bubble's direction depends on its parent's scale.
 */
#include "battle/view/speech_bubble.h"

#include <algorithm>

#include "battle/view/battle_env.h"
#include "battle/view/battle_visual.h"
#include "battle/view/session_scheduler.h"
#include "engine/core/template_requirements.h"
#include "figure/visual.h"
#include "framework/animation_help.h"

namespace App::Vis {

void BattleSpeechBubble::Created() {
  Get<AnimationHelpController>()->OnAnimEnd = [this] { Owner()->Destroy(); };
}

void BattleSpeechBubble::Init(Ref<Engine::Object> parent) {
  Owner()->SetParent(parent);
  Owner()->SetLocalPosition({});
}

void BattleSpeechBubble::ShowTxt(const std::string& message, int seconds, Ref<IBattleSession> session, bool forPlayer) {
  emoticon->SetActive(false);
  text->Value = message;
  Show(seconds, session, forPlayer);
}

void BattleSpeechBubble::ShowEmoticon(Ref<Engine::Object> newEmoticon, int seconds, Ref<IBattleSession> session,
                                      bool forPlayer) {
  if (emoticon->ChildCount() > 0) emoticon->Child(0)->Destroy();
  emoticon->SetActive(true);
  // Read before SetParent and then applied as the local scale, so the emoticon's original size
  // becomes relative to its new parent.
  Vector3 size = newEmoticon->Scale();
  newEmoticon->SetParent(emoticon);
  newEmoticon->SetLocalPosition({});
  newEmoticon->SetLocalScale(size);
  text->Value.clear();
  Show(seconds, session, forPlayer);
}

void BattleSpeechBubble::Show(int seconds, Ref<IBattleSession> session, bool forPlayer) {
  battleSession = session;
  endTime = session->BattleScheduler().BattleElapsedTime() + (seconds * 1000);
  SetSide(forPlayer);
}

void BattleSpeechBubble::SetSide(bool forPlayer) {
  isPlayer = forPlayer;
  float sideSign = isPlayer ? 1 : -1;
  Ref<Engine::Object> parent = Owner()->Parent();
  float facingSign = parent && parent->Scale().x < 0 ? -1 : 1;  // Bodies that face left are mirrored.
  // For an opponent with a mirrored parent, the factors are -1 and -1, so the local scale is 1 and
  // the parent's mirroring alone turns the bubble.
  Owner()->SetLocalScale({sideSign * facingSign, 1, 1});
  // Mirror the content a second time, so that it stays readable.
  for (Engine::Object* content : {text->Owner(), emoticon.Get()}) {
    Vector3 scale = content->LocalScale();
    // The absolute value drops the sign set by an earlier call, so calling SetSide again doesn't
    // flip the content back.
    content->SetLocalScale({sideSign * std::abs(scale.x), scale.y, scale.z});
  }
}

void BattleSpeechBubble::LateFrame() {
  if (!battleSession) return;
  Ref<Visual> speaker = Owner()->FindInParents<Visual>();
  if (speaker && speaker->IsDead()) return Owner()->Destroy();
  StayOnScreen();
  if (isClosing || battleSession->BattleScheduler().BattleElapsedTime() <= endTime) return;
  // Ensures that the animation is triggered once, while StayOnScreen keeps running until the
  // bubble is destroyed.
  isClosing = true;
  animator->Trigger("Close");
}

// Keeps the outer edge of the bubble on the screen, and its text below the summoners' health bars at the top. On wide
// screens, the camera is so close that they would otherwise overlap.
void BattleSpeechBubble::StayOnScreen() {
  constexpr float topBarHeight = 0.12f;  // Relative to the screen's height.
  BattleVisual* battle = battleSession->BattleVisual();
  if (!battle || !battle->Context.Env || !battle->Context.Env->BattleCamera) return;
  // Starts again from the attachment point, so that shifts don't add up and the bubble returns
  // when there is room.
  Owner()->SetLocalPosition({});
  Rect bounds = bubble->WorldBounds(), view = battle->Context.Env->BattleCamera->Main()->View();
  float shiftX = isPlayer ? std::max(0.f, view.x - bounds.x) : std::min(0.f, view.Max().x - bounds.Max().x);
  // If the view is 10 high and its top is at 5, the limit is 3.8, so a bubble that reaches up to 4
  // moves down by 0.2.
  float shiftY = std::min(0.f, view.Max().y - (topBarHeight * view.height) - bounds.Max().y);
  if (shiftX != 0 || shiftY != 0) Owner()->SetPosition(Owner()->Position() + Vector3(shiftX, shiftY, 0));
}

void BattleSpeechBubble::DeclareRequirements(Engine::TemplateRequirements& needs) const {
  needs.Component<AnimationHelpController>();
  needs.Trigger(animator, "Close", "OnAnimationEnd");
}

}  // namespace App::Vis
