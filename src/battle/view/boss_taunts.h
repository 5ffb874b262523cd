#pragma once

#include <span>
#include <string>
#include <string_view>

#include "battle/view/battle_session.h"
#include "figure/visual.h"
#include "framework/behaviour_god.h"

namespace App::Vis {

// Makes the enemy summoner greet the player. In live events, and in missions that have a reward icon on the map, it
// also taunts the player: when either summoner is hit for the first time or has lost half of its health, when the enemy
// casts a spell or summons a legendary or ultimate card, and when the player has lost.
class BossTauntsController final : public Tracked {
public:
  void Init(Ref<IBattleSession> session, Visual& player, Visual& enemy);

private:
  using Texts = std::span<const std::string_view>;
  // Taunts that are shown at most once per battle. Set when a taunt is triggered, even if another one suppresses it.
  struct ShownTaunts {
    bool AtFirstHit = false;
    bool AtHalfHealth = false;
  };
  bool CanActivate() const;
  void OnHit(ShownTaunts& shownTaunts, float health, Texts firstHitTexts, Texts halfHealthTexts);
  void OnUnitCreated(Battle::IVisualUnit* unit, Battle::IVisualUnit* summoner);
  void ShowTaunt(Texts texts);
  void PlayVoice() const;

  Ref<IBattleSession> battleSession;
  Ref<Visual> enemySummoner;
  ShownTaunts playerTaunts, opponentTaunts;
  double nextTauntTime = 0;  // When the next taunt is allowed.
};

// The backdrop for introducing a boss or a unit. Shows the name of the boss or unit.
class BossIntroController final : public Core::BehaviourGod {
public:
  // Shows the name of this boss or unit, and hides all others. Each name is a child object called "<bossId>Text".
  void Set(const std::string& bossId);
  FIELDS(Named("TextContainer", textContainer))

private:
  Ref<Engine::Object> textContainer;
};

}  // namespace App::Vis
