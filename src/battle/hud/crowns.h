#pragma once

#include <array>
#include <vector>

#include "battle/sim/stats.h"
#include "engine/core/object.h"
#include "motion/custom_particle_pool.h"

namespace App::Ui {

// One side's crowns. They stay dark until they are won.
class CrownStatusSlots final : public Engine::Component {
public:
  std::vector<Ref<Engine::Object>> Crowns, Effects;  // Each effect makes the crown with the same index shine.
  FIELDS(Required(Crowns), Effects)

  void HideAllCrowns();
  void ReceiveCrown(int crown);  // `crown` is 1-based.
  Ref<Engine::Object> GetCrownTransform(int crown) const { return Crowns.at(size_t(crown - 1))->Parent(); }
};

// Animates a newly won crown: it flies from the summoner who lost it to the other side's crowns, and lights one up.
// Crowns won by the player are larger and have rays.
class CrownReceiveAnimation final : public Engine::Component {
public:
  RequiredRef<Vis::CustomParticlePool> ParticlePoolPlayer, ParticlePoolEnemy;
  FIELDS(ParticlePoolPlayer, ParticlePoolEnemy)

  void Show(Ref<CrownStatusSlots> slots, int crown, bool isEnemy);
};

// Shows the crowns of both sides in battles that count them.
class CrownController final : public Engine::Component {
public:
  RequiredRef<CrownStatusSlots> PlayerSlots, EnemySlots;
  RequiredRef<Engine::Object> CrownBigStatusPrefab;
  RequiredRef<Engine::Object> PlayerCrownStart, EnemyCrownStart;  // Where a crown appears when this summoner loses it.
  FIELDS(PlayerSlots, EnemySlots, CrownBigStatusPrefab, PlayerCrownStart, EnemyCrownStart)

  void SetActive(bool active);
  void OnCrownChanged(Battle::CombatSide side, int amount, bool flippedSides);
  void Created() override;

private:
  void OnCrownReceived(bool isEnemy, int crown);
  int playerCrowns = 0, enemyCrowns = 0;
};

}  // namespace App::Ui
