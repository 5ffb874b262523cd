#pragma once

#include "battle/sim/skill_logic.h"

// Functions with which perks read the state of the entities in a skill event. A Selector chooses the entity. It returns
// -1 if there is none, so check that before you ask for a value.
namespace App::Battle::Tools {

using Skills::SkillContext;
using Selector = int (*)(const SkillContext&);

inline int SelectSourceEntity(const SkillContext& context) { return context.Source; }
inline int SelectTargetEntity(const SkillContext& context) { return context.Target; }
inline int SelectEffectTargetEntity(const SkillContext& context) { return context.EffectTarget; }
inline int SelectSourcePlayer(const SkillContext& context) {  // The summoner of the source.
  return context.Lookup->GetPlayer(context.Lookup->Team[context.Source]);
}

inline const UnitStats& GetStats(const SkillContext& context, Selector of) {
  return *context.Lookup->Stats[of(context)];
}
inline int GetMaxHealth(const SkillContext& context, Selector of) { return GetStats(context, of).Health; }
inline int GetCurrentHealth(const SkillContext& context, Selector of) { return context.Lookup->Health[of(context)]; }
inline int GetCurrentAttack(const SkillContext& context, Selector of) { return GetStats(context, of).Attack; }
inline float GetPos(const SkillContext& context, Selector of) { return context.Lookup->Position[of(context)]; }

// Returns the position at this distance in front of the entity.
inline float GetCustomRangePointF(const SkillContext& context, Selector of, float range) {
  return GetPos(context, of) + range * Forward(context.Lookup->Team[of(context)]);
}

// Returns the slot in which the unit stores the state of the perk that is running.
inline Components::PersistentSkillSpace& GetSkillSpace(const SkillContext& context) {
  return context.Lookup->ActiveSkill.Slot(context.Owner, context.SpaceId);
}

}  // namespace App::Battle::Tools
