#include "battle/hud/crowns.h"

#include "battle/view/sound_handler.h"
#include "engine/core/templates.h"
#include "framework/scene_objects.h"

namespace App::Ui {

using Battle::CombatSide;

void CrownStatusSlots::HideAllCrowns() {
  Kelvar::SetActive(Crowns, false);
  Kelvar::SetActive(Effects, false);
}

void CrownStatusSlots::ReceiveCrown(int crown) {
  auto index = size_t(crown - 1);
  Crowns.at(index)->SetActive(true);
  if (index < Effects.size()) Effects[index]->SetActive(true);
}

void CrownReceiveAnimation::Show(Ref<CrownStatusSlots> slots, int crown, bool isEnemy) {
  Ref<Vis::CustomParticlePool> particles = isEnemy ? ParticlePoolEnemy : ParticlePoolPlayer;
  particles->OnParticleFinish.Add(this, [this, slots, crown] {  // Called when the crown arrives.
    if (Owner()->IsDying()) return;
    if (slots) slots->ReceiveCrown(crown);
    Owner()->Destroy();
  });
  particles->Emit(/*destroyAfterEmit*/ false, slots->GetCrownTransform(crown));
}

void CrownController::Created() { SetActive(false); }

void CrownController::SetActive(bool active) {
  playerCrowns = enemyCrowns = 0;
  for (const Ref<CrownStatusSlots>& slots : {PlayerSlots, EnemySlots}) {
    slots->Owner()->SetActive(active);
    slots->HideAllCrowns();
  }
}

void CrownController::OnCrownChanged(CombatSide side, int amount, bool flippedSides) {
  if (side == CombatSide::Neutral) return;
  bool wonByEnemy = (side == CombatSide::Enemy) != flippedSides;
  int& shownCrowns = wonByEnemy ? enemyCrowns : playerCrowns;
  // The last crown ends the battle, and that has a sound of its own.
  bool isLast = size_t(amount) >= (wonByEnemy ? EnemySlots : PlayerSlots)->Crowns.size();
  if (shownCrowns < amount && !isLast)
    Vis::SoundHandler::PlayFanfare(wonByEnemy ? "Audio/Sfx/Battle/CrownLost" : "Audio/Sfx/Battle/CrownWon");
  while (shownCrowns < amount) OnCrownReceived(wonByEnemy, ++shownCrowns);
}

// Shows the new crown flying from the summoner who lost it to the crowns of the side that won it. `crownNumber` is
// 1-based.
void CrownController::OnCrownReceived(bool wonByEnemy, int crownNumber) {
  const auto& start = wonByEnemy ? PlayerCrownStart : EnemyCrownStart;
  Ref<Engine::Object> animation = Engine::Instantiate(CrownBigStatusPrefab, start);
  animation->SetLocalPosition({});
  animation->SetLocalScale({1, 1, 1});
  animation->Get<CrownReceiveAnimation>()->Show(wonByEnemy ? EnemySlots : PlayerSlots, crownNumber, wonByEnemy);
}

}  // namespace App::Ui
