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

// Battles with two human players have no introductions.
bool UnitIntroCSEffect::IsNew(const BaseEffect& effect) const {
  using Battle::BattleModes;
  Ref<Visual> unit = effect.AttachedBody();
  Ref<BattleEnv> env = effect.Manager().CurrentEnv();
  const auto* intro = unit && unit->Prototype ? unit->Prototype->GetCustomData("intro") : nullptr;
  if (!intro || intro->Value != "true" || !env || !env->CutSceneContext) return false;
  BattleModes mode = env->CutSceneContext->BattleSession->BattleMode();
  return mode != BattleModes::Sync && mode != BattleModes::Hotseat &&
         (!PlayerOnly || unit->Side == Battle::CombatSide::Player) &&
         !IntrodactibleUnits::IsKnown(unit->Prototype->Id());
}

void UnitIntroCSEffect::Run(BaseEffect& effect) {
  time = unitTime = 0;
  isShown = isSlow = false;
  if (!IsNew(effect)) effect.Finish();
}

static bool CanPlayIntro(const CutSceneContext& scene, const Lib::Act::ActivityManager& scenes) {
  Ref<Lib::Ui::ITutorial> tutorial = Lib::Ui::UiManager::Current()->Tutorial;
  return scenes.Activities.empty() && !scene.BattleSession->BattleLogic()->IsDecided() &&
         !scene.BattleVisual->UiGame->ExistsSpellCancel() && !(tutorial && tutorial->IsLessonActive());
}

void UnitIntroCSEffect::Update(BaseEffect& effect, float) {
  Visual& unit = *effect.AttachedBody();
  BattleEnv& env = *effect.Manager().CurrentEnv();
  const CutSceneContext& scene = *env.CutSceneContext;
  Lib::Act::ActivityManager& scenes = *env.CutSceneActivityManager;
  IBattleSession& session = *scene.BattleSession;
  if (isShown && scenes.Activities.empty()) return effect.Finish();
  bool hasPausedBattle = isSlow && SlowDownCoef == 0;
  if (session.IsPaused() && !hasPausedBattle) return;  // Paused by something else, such as the pause menu.
  // The player is busy, for example with dragging a card.
  if (!isSlow && !isShown && !Engine::Input.Touches().empty()) return;

  float previousTime = time, previousUnitTime = unitTime;
  time += Engine::Time.Step;
  unitTime += Engine::Time.Step * unit.AnimatorWrapper.GetSpeed();
  auto isReached = [&](float offset, bool isRelative) {
    float previous = isRelative ? previousUnitTime : previousTime;
    float current = isRelative ? unitTime : time;
    return previous <= offset && offset < current;
  };
  bool slowsDown = isReached(SlowDownTimeOffset, SlowDownTimeOffsetRelative),
       startsCloseUp = isReached(AnimatedIntroTimeOffset, AnimatedIntroRelative);
  bool isStarting = (slowsDown || startsCloseUp) && !isShown;
  if (isStarting && !(IsNew(effect) && CanPlayIntro(scene, scenes))) return effect.Finish();
  if (slowsDown) {
    isSlow = true;
    if (SlowDownCoef == 0) session.Pause(true);
    else session.SetBattleSpeed(SlowDownCoef);
  }
  if (startsCloseUp) {
    isShown = true;
    IntrodactibleUnits::Add(unit.Prototype->Id());
    CutScenes::CloseUp(scene, scenes, &unit);
  }
  if (isSlow && SlowUpTimeOffset > 0 && isReached(SlowUpTimeOffset, SlowUpTimeOffsetRelative)) {
    isSlow = false;
    CutScenes::ResumeBattle(session);
    if (isShown || AnimatedIntroTimeOffset >= 0) return;
    IntrodactibleUnits::Add(unit.Prototype->Id());  // The introduction consisted of the slow motion only.
    effect.Finish();
  }
}

// If the unit dies before the close-up, the battle has to continue.
void UnitIntroCSEffect::Finish(BaseEffect& effect) {
  if (isSlow && !isShown) CutScenes::ResumeBattle(*effect.Manager().CurrentEnv()->CutSceneContext->BattleSession);
}

}  // namespace App::Vis
