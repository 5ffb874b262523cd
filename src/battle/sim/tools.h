#pragma once

#include "battle/sim/skill_logic.h"

// Helpers that perks use to read the state of the entities in a skill event. A Selector returns the entity to read, or
// -1 if there is none. The other functions don't check for -1.
namespace App::Battle::Tools {

using Skills::SkillContext;
using Selector = int (*)(const SkillContext&);

inline int SelectSourceEntity(const SkillContext& context) { return context.Source; }
inline int SelectTargetEntity(const SkillContext& context) { return context.Target; }
inline int SelectEffectTargetEntity(const SkillContext& context) { return context.EffectTarget; }
inline int SelectSourcePlayer(const SkillContext& context) {  // The source's summoner.
  return context.Lookup->GetPlayer(context.Lookup->Team[context.Source]);
}

inline const UnitStats& GetStats(const SkillContext& context, Selector select) {
  return *context.Lookup->Stats[select(context)];
}
inline int GetMaxHealth(const SkillContext& context, Selector select) { return GetStats(context, select).Health; }
inline int GetCurrentHealth(const SkillContext& context, Selector select) {
  return context.Lookup->Health[select(context)];
}
inline int GetCurrentAttack(const SkillContext& context, Selector select) { return GetStats(context, select).Attack; }
inline float GetPos(const SkillContext& context, Selector select) { return context.Lookup->Position[select(context)]; }

// Returns the position that is `range` lane units in front of the entity.
inline float GetCustomRangePointF(const SkillContext& context, Selector select, float range) {
  return GetPos(context, select) + range * Forward(context.Lookup->Team[select(context)]);
}

// Returns the slot that stores the state of the running perk.
inline Components::PersistentSkillSpace& GetSkillSpace(const SkillContext& context) {
  return context.Lookup->ActiveSkill.Slot(context.Owner, context.SpaceId);
}

}  // namespace App::Battle::Tools
