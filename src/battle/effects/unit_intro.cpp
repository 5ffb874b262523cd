#include "battle/effects/unit_intro.h"

#include "battle/effects/effect_manager.h"
#include "battle/sim/battle_logic.h"
#include "battle/view/activity.h"
#include "battle/view/battle_env.h"
#include "battle/view/battle_visual.h"
#include "battle/view/boss_intro.h"
#include "battle/view/cut_scenes.h"
#include "engine/core/frame_time.h"
#include "engine/core/input.h"
#include "figure/prototype.h"
#include "figure/visual.h"
#include "ui/ui_manager.h"

namespace App::Vis {

// Returns false if the unit has already been introduced or needs no introduction, for example because both players are
// human.
bool UnitIntroCSEffect::ShouldIntroduce(const BaseEffect& effect) const {
  using Battle::BattleModes;
  Ref<Visual> unit = effect.AttachedBody();
  Ref<BattleEnv> env = effect.Manager().CurrentEnv();
  const auto* intro = unit && unit->Prototype ? unit->Prototype->GetCustomData("intro") : nullptr;
  if (!intro || intro->Value != "true" || !env || !env->CutSceneContext) return false;
  BattleModes mode = env->CutSceneContext->BattleSession->BattleMode();
  bool areBothHuman = mode == BattleModes::Sync || mode == BattleModes::Hotseat;
  bool isSideIncluded = !PlayerOnly || unit->Side == Battle::CombatSide::Player;
  return !areBothHuman && isSideIncluded && !IntrodactibleUnits::IsKnown(unit->Prototype->Id());
}

void UnitIntroCSEffect::Run(BaseEffect& effect) {
  elapsedTime = elapsedUnitTime = 0;
  hasCloseUpStarted = isSlowedDown = false;
  if (!ShouldIntroduce(effect)) effect.Finish();
}

// Returns false during another cut scene or a tutorial lesson, after the decisive hit, and while the player is aiming a
// spell.
static bool CanPlayIntro(const CutSceneContext& context, const Lib::Act::ActivityManager& cutScenes) {
  Ref<Lib::Ui::ITutorial> tutorial = Lib::Ui::UiManager::Current()->Tutorial;
  return cutScenes.Activities.empty() && !context.BattleSession->BattleLogic()->IsDecided() &&
         !context.BattleVisual->UiGame->ExistsSpellCancel() && !(tutorial && tutorial->IsLessonActive());
}

void UnitIntroCSEffect::Update(BaseEffect& effect, float) {
  Visual& unit = *effect.AttachedBody();
  BattleEnv& env = *effect.Manager().CurrentEnv();
  const CutSceneContext& context = *env.CutSceneContext;
  Lib::Act::ActivityManager& cutScenes = *env.CutSceneActivityManager;
  IBattleSession& session = *context.BattleSession;
  bool isCloseUpOver = hasCloseUpStarted && cutScenes.Activities.empty();
  if (isCloseUpOver) return effect.Finish();
  bool hasPausedBattle = isSlowedDown && SlowDownCoef == 0;
  if (session.IsPaused() && !hasPausedBattle) return;  // Paused by something else, such as the pause menu.
  // The player is busy, for example dragging a card.
  if (!isSlowedDown && !hasCloseUpStarted && !Engine::Input.Touches().empty()) return;

  float previousTime = elapsedTime, previousUnitTime = elapsedUnitTime;
  elapsedTime += Engine::Time.Step;
  elapsedUnitTime += Engine::Time.Step * unit.AnimatorWrapper.GetSpeed();
  auto hasReached = [&](float offset, bool isRelative) {  // True in one frame only, and never for a negative offset.
    float previous = isRelative ? previousUnitTime : previousTime;
    float current = isRelative ? elapsedUnitTime : elapsedTime;
    return previous <= offset && offset < current;
  };
  bool slowsDown = hasReached(SlowDownTimeOffset, SlowDownTimeOffsetRelative);
  bool startsCloseUp = hasReached(AnimatedIntroTimeOffset, AnimatedIntroRelative);
  // Checked before the slow motion and again before the close-up, because another cut scene can begin between them.
  bool isStarting = (slowsDown || startsCloseUp) && !hasCloseUpStarted;
  if (isStarting && !(ShouldIntroduce(effect) && CanPlayIntro(context, cutScenes))) return effect.Finish();
  if (slowsDown) {
    isSlowedDown = true;
    if (SlowDownCoef == 0) session.Pause(/*logicOnly*/ true);
    else session.SetBattleSpeed(SlowDownCoef);
  }
  if (startsCloseUp) {
    hasCloseUpStarted = true;
    IntrodactibleUnits::Add(unit.Prototype->Id());
    CutScenes::CloseUp(context, cutScenes, &unit);
  }
  if (isSlowedDown && SlowUpTimeOffset > 0 && hasReached(SlowUpTimeOffset, SlowUpTimeOffsetRelative)) {
    isSlowedDown = false;
    CutScenes::ResumeBattle(session);
    bool hasCloseUp = hasCloseUpStarted || AnimatedIntroTimeOffset >= 0;
    if (hasCloseUp) return;  // The introduction ends with the close-up.
    IntrodactibleUnits::Add(unit.Prototype->Id());
    effect.Finish();
  }
}

// Resumes the battle if the unit dies before the close-up.
void UnitIntroCSEffect::Finish(BaseEffect& effect) {
  if (isSlowedDown && !hasCloseUpStarted)
    CutScenes::ResumeBattle(*effect.Manager().CurrentEnv()->CutSceneContext->BattleSession);
}

}  // namespace App::Vis
