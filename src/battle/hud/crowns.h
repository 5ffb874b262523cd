#pragma once

#include <array>
#include <vector>

#include "battle/sim/stats.h"
#include "engine/core/object.h"
#include "motion/custom_particle_pool.h"

namespace App::Ui {

// The crowns of one side, dark until they are won.
class CrownStatusSlots final : public Engine::Component {
public:
  std::vector<Ref<Engine::Object>> Crowns, Effects;  // Each crown with what shines on it.
  FIELDS(Required(Crowns), Effects)

  void HideAllCrowns();
  void ReceiveCrown(int crown);  // From 1 on.
  Ref<Engine::Object> GetCrownTransform(int crown) const { return Crowns.at(size_t(crown - 1))->Parent(); }
};

// The great crown above a summoner who was just beaten down that far. Its sparks fly to the winner's row, and light it
// up.
class CrownReceiveAnimation final : public Engine::Component {
public:
  RequiredRef<Vis::CustomParticlePool> ParticlePoolPlayer, ParticlePoolEnemy;
  FIELDS(ParticlePoolPlayer, ParticlePoolEnemy)

  void Show(Ref<CrownStatusSlots> slots, int crown, bool isEnemy);
};

// Counts the crowns that both sides win, where battles are decided by them.
class CrownController final : public Engine::Component {
public:
  RequiredRef<CrownStatusSlots> PlayerSlots, EnemySlots;
  RequiredRef<Engine::Object> CrownBigStatusPrefab;
  // Places on the health bars, one for each crown.
  std::vector<Ref<Engine::Object>> PlayerCrownStartContainer, EnemyCrownStartContainer;
  FIELDS(PlayerSlots, EnemySlots, CrownBigStatusPrefab, Required(PlayerCrownStartContainer),
         Required(EnemyCrownStartContainer))

  void SetActive(bool active);
  void OnCrownChanged(Battle::CombatSide side, int amount, bool flippedSides);
  void Created() override;

private:
  void OnCrownReceived(bool isEnemy, int crown);
  int playerCrowns = 0, enemyCrowns = 0;
};

}  // namespace App::Ui
