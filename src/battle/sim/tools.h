#pragma once

#include "battle/sim/skill_logic.h"

// What perks ask about those who take part in a skill event. A Selector says which of them is meant; -1 is nobody, and
// whoever asks for a value makes sure that there is somebody.
namespace App::Battle::Tools {

using Skills::SkillContext;
using Selector = int (*)(const SkillContext&);

inline int SelectSourceEntity(const SkillContext& context) { return context.Source; }
inline int SelectTargetEntity(const SkillContext& context) { return context.Target; }
inline int SelectEffectTargetEntity(const SkillContext& context) { return context.EffectTarget; }
inline int SelectSourcePlayer(const SkillContext& context) {  // Its summoner.
  return context.Lookup->GetPlayer(context.Lookup->Team[context.Source]);
}

inline const UnitStats& GetStats(const SkillContext& context, Selector of) {
  return *context.Lookup->Stats[of(context)];
}
inline int GetMaxHealth(const SkillContext& context, Selector of) { return GetStats(context, of).Health; }
inline int GetCurrentHealth(const SkillContext& context, Selector of) { return context.Lookup->Health[of(context)]; }
inline int GetCurrentAttack(const SkillContext& context, Selector of) { return GetStats(context, of).Attack; }
inline float GetPos(const SkillContext& context, Selector of) { return context.Lookup->Position[of(context)]; }

// The spot so far in front of it.
inline float GetCustomRangePointF(const SkillContext& context, Selector of, float range) {
  return GetPos(context, of) + range * Forward(context.Lookup->Team[of(context)]);
}

// What its unit remembers for the perk that runs now.
inline Components::PersistentSkillSpace& GetSkillSpace(const SkillContext& context) {
  return context.Lookup->ActiveSkill.Slot(context.Owner, context.SpaceId);
}

}  // namespace App::Battle::Tools
