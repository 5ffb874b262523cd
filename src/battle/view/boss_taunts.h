#pragma once

#include <span>
#include <string>
#include <string_view>

#include "battle/view/battle_session.h"
#include "figure/visual.h"
#include "framework/behaviour_god.h"

namespace App::Vis {

// Lets the enemy's summoner greet, and make fun of the player in battles against bosses and in events: when one of the
// two is hit for the first time, when half of their health is gone, when he casts, calls a legend, or wins.
class BossTauntsController final : public Tracked {
public:
  void Init(Ref<IBattleSession> session, Visual& player, Visual& enemy);

private:
  using Texts = std::span<const std::string_view>;
  // Each is said once in a battle, even if another taunt drowns it.
  struct ShownTaunts {
    bool AtFirstHit = false;
    bool AtHalfHealth = false;
  };
  bool CanActivate() const;
  void OnHit(ShownTaunts& said, float health, Texts atFirst, Texts atHalf);
  void OnUnitCreated(Battle::IVisualUnit* unit, Battle::IVisualUnit* summoner);
  void ShowTaunt(Texts texts);
  void PlayVoice() const;

  Ref<IBattleSession> battleSession;
  Ref<Visual> enemySummoner;
  ShownTaunts player, opponent;
  double timestamp = 0;  // Until then he's silent.
};

// Shows the name of one boss on the backdrop on which all of them stand.
class BossIntroController final : public Core::BehaviourGod {
public:
  void Set(const std::string& bossId);  // "<boss id>Text".
  FIELDS(Named("TextContainer", textContainer))

private:
  Ref<Engine::Object> textContainer;
};

}  // namespace App::Vis
