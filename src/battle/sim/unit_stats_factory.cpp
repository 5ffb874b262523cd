/*
 * Turns the game data for a unit, its level and its perks into the stats that a battle uses. The
 * public creators go through CreateUnitFromDefinition into Create and then adjust the result for a
 * player's card or an enemy. Create caps the level, settles the list of perks, scales the values,
 * and then follows the perks to build the units and effects they can bring into play, calling
 * itself for summoned units. A shared chain of summoners stops endless recursion. Faulty data ends
 * in an exception rather than in partly filled stats.
 */
#include "battle/sim/unit_stats_factory.h"

#include <fmt/format.h>

#include <algorithm>

#include "battle/sim/arithmetic.h"
#include "battle/sim/trait_decoder.h"
#include "data/battle_rules.h"
#include "data/data.h"
#include "data/globals.h"
#include "data/spell_kinds.h"

namespace App::Battle {

namespace {

bool Contains(const auto& list, const auto& item) { return std::ranges::find(list, item) != std::ranges::end(list); }

bool IsOneOf(std::string_view text, std::initializer_list<std::string_view> texts) { return Contains(texts, text); }

// The position of the name is cast to the enum, so EnumNames has to list the names in the order of
// the values, starting from 0 and without gaps.
UnitTypes ParseUnitType(const Db::UnitDefinition& definition) {
  auto names = EnumNames(UnitTypes());
  auto found = std::ranges::find(names, definition.UnitType);
  if (found == names.end()) {
    throw BattleConfigException(
        fmt::format("Unit {} has the unknown type \"{}\".", definition.Id, definition.UnitType));
  }
  return static_cast<UnitTypes>(found - names.begin());
}

// A perk consists of one or more entries, each with a type. Returns the values of `member` in all entries of the given
// types, in the order of the perks and without duplicates.
std::vector<std::string> CollectFromPerks(const Db::Data& data, std::span<const std::string> perks,
                                          std::initializer_list<std::string_view> types, std::string_view member) {
  std::vector<std::string> values;
  auto collect = [&](JsonView entry) {
    // Entries of a perk that have another type, or no text as their type, are skipped, since one
    // perk can mix several kinds of entries.
    if (!entry["Type"].IsText() || !IsOneOf(entry["Type"].RawText(), types)) return;
    // A missing field counts as empty and isn't collected.
    std::string value = entry[member].IsNull() ? "" : entry[member].Text();
    if (!value.empty() && !Contains(values, value)) values.push_back(std::move(value));
  };
  for (const std::string& perk : perks) {
    const Json* construct = data.PerkConstructs.Find(perk);
    // A perk without a construct isn't an error here; it just contributes nothing.
    if (!construct) continue;
    JsonView composition = (*construct)["Composition"];
    if (composition.IsNull()) collect(*construct);  // The perk consists of a single entry.
    for (auto [name, entry] : composition) {
      if (!entry.IsObject())
        throw BattleConfigException(
            fmt::format("Perk {}: expected objects in \"Composition\", found {}.", perk, entry.Describe()));
      collect(entry);
    }
  }
  return values;
}

float FloatOr(JsonView value, float defaultValue) { return value.IsNull() ? defaultValue : value.Float(); }

// Creates the effect of a card that lets the player place its unit anywhere on the lane.
std::shared_ptr<EffectStats> CreatePlacement(const std::shared_ptr<UnitStats>& stats) {
  auto effect = std::make_shared<EffectStats>();
  effect->Name = effect->Id = effect->Type = EffectStats::SUMMON_UNIT;
  effect->Friendly = true;
  effect->Positional = true;
  effect->Duration = 50;  // Milliseconds until the unit appears.
  effect->Cost = stats->Cost;
  effect->Count = stats->Count;
  effect->Cooldown = stats->SummonCooldown;
  effect->PlacedUnit = stats;
  return effect;
}

// Perks act in list order, so if a unit has both auras, the later one wins. The bonuses for
// movement and attack are added up first and applied once at the end: Quick listed twice gives 1 +
// 0.3 + 0.3 = 1.6, not 1.3 * 1.3.
void UpdateStatsFromPerks(const std::shared_ptr<UnitStats>& stats) {
  float movementFactor = 1;
  float attackFactor = 1;
  for (const std::string& perk : stats->Perks) {
    if (IsOneOf(perk, {"Shieldwall1", "Shieldwall2", "_Protector"})) stats->ProjectileBlocker = true;
    // Shortens whatever cooldown Create has chosen: 8000 ms become 6000 ms.
    if (perk == "Prepared") stats->SummonCooldown = Round(float(stats->SummonCooldown) * 0.75F);
    if (perk == "#Spawn") stats->CanLeaveBattlefield = stats->Spawn = true;
    if (perk == "Boomerang1") stats->ProjectilePenetrating = stats->ProjectileLooping = true;
    if (perk == "Healing_Aura") stats->Aura = AuraTypes::HealingAura;
    if (perk == "Fire_Aura") stats->Aura = AuraTypes::FireAura;
    if (perk == "Quick") movementFactor += 0.3F;
    if (perk == "Tempest") attackFactor += 0.2F;
    if (IsOneOf(perk, {"Molerider1", "Molerider2", "ManualBomb", "Moving_Front"})) stats->CanLeaveBattlefield = true;
    if (perk == "_SummonUnit") {
      stats->Placeable = true;
      stats->EffectStats = CreatePlacement(stats);
    }
    if (perk == "Featherweight") stats->Featherweight = true;
    if (perk == "Fragile") stats->Fragile = true;
  }
  stats->TimeCoefMovement *= movementFactor;
  stats->TimeCoefAttack *= attackFactor;
}

// Returns true if opponents can't target the unit.
bool IsShrouded(const Db::UnitDefinition& definition) {
  // Looks at the perks in the definition, not at the unlocked ones, so the result doesn't depend
  // on the unit's level.
  if (definition.PrototypeId == "Suicider1") {
    return std::ranges::find(definition.Perks, "ManualBomb", &Db::UnitPerk::Perk) != definition.Perks.end();
  }
  return IsOneOf(definition.PrototypeId, {"Mine1", "Barrel1"});
}

// An overflow error on its own doesn't tell which unit caused it, so the ID is added for whoever
// has to correct the data.
BattleConfigException MakeUnitError(const std::string& unit, const IntOverflow& error) {
  return BattleConfigException(fmt::format("Unit {}: {}", unit, error.what()));
}

}  // namespace

// HasRandomDecks is read once here, so it keeps its value for the lifetime of the factory.
UnitStatsFactory::UnitStatsFactory(const Db::Data& data, const Db::CustomSettings& settings)
    : KeywordDecoder(data), HasRandomDecks(data.RandomDecks.Enabled), data(data), settings(settings) {}

std::shared_ptr<UnitStats> UnitStatsFactory::CreateUnit(const Usr::Data::PublicUnit& card,
                                                        bool withEquippedPerks) const {
  const Db::UnitDefinition& definition = data.Units[card.Id];
  std::span<const std::string> perks = card.EquippedPerks;
  // `first(0)` is an empty span, so the unit gets just the perks that its level unlocks.
  auto stats = CreateUnitFromDefinition(definition, withEquippedPerks ? perks : perks.first(0), card.Level);
  // Unlike card.Level, stats->Level is capped at the maximum for the card's rarity.
  int ratedLevel = withEquippedPerks ? card.Level : stats->Level;
  // Example: a card of level 12 whose rarity allows 10 is rated as level 12 with its equipped
  // perks, but as level 10 without them. Its other stats are those of level 10 in both cases.
  stats->ProgressionRatio = CalculateProgressionRatio(ratedLevel, definition.Rarity);
  return stats;
}

// The try block covers the whole function, because the multiplications below can overflow even if
// the unit itself was created without trouble.
std::shared_ptr<UnitStats> UnitStatsFactory::CreateEnemyUnit(const Db::EnemyDefinition::EnemyUnit& unit,
                                                             float powerCoef) const try {
  const Db::UnitDefinition& definition = data.Units[unit.UnitId];
  auto stats = CreateUnitFromDefinition(definition, unit.ExtraPerks, unit.Level);
  // For `powerCoef` and the overrides below, 0 means that the value isn't set.
  float power = powerCoef > 0.001F ? powerCoef : 1;
  // The modifiers have no "not set" value, unlike the overrides: a DamageModifier of 0 gives an
  // attack of 0. Rounding happens once, after both factors: 101 * 1.5 * 1.5 is rounded from
  // 227.25, not from an intermediate result.
  stats->Attack = Round(power * (unit.DamageModifier * float(stats->Attack)));
  stats->Health = Round(power * (unit.HealthModifier * float(stats->Health)));
  if (unit.EnergyOverride != 0) stats->Cost = unit.EnergyOverride;
  // The override is in seconds and the stats are in milliseconds, so 5 becomes 5000.
  if (unit.CooldownOverride != 0) stats->SummonCooldown = unit.CooldownOverride * 1000;
  if (unit.MovementSpeedOverride > 0.001F) stats->Speed = unit.MovementSpeedOverride / 1000.0F;
  stats->ProgressionRatio = CalculateProgressionRatio(stats->Level, definition.Rarity);
  stats->HPBar = unit.UnitClass != Db::EnemyDefinition::EnemyUnit::UnitClasses::Regular;
  if (unit.WeightModifier > 0.001F) stats->AIWeightModifier = unit.WeightModifier;
  return stats;
} catch (const IntOverflow& error) {
  throw MakeUnitError(unit.UnitId, error);
}

// Builds the unit anew from its definition instead of rescaling `stats`. Extra perks and an
// enemy's modifiers and overrides are therefore lost, and HPBar is the one value carried over. The
// lookup needs OriginalId, because Id holds the prototype's ID.
std::shared_ptr<UnitStats> UnitStatsFactory::CreateFromDifferentLevel(const UnitStats& stats, int newLevel) const {
  auto newStats = CreateUnitFromDefinition(data.Units[stats.OriginalId], {}, newLevel);
  newStats->HPBar = stats.HPBar;
  return newStats;
}

std::shared_ptr<UnitStats> UnitStatsFactory::CreateUnitFromDefinition(const Db::UnitDefinition& definition,
                                                                      std::span<const std::string> extraPerks,
                                                                      int level) const try {
  // Each top-level unit starts with an empty chain. Overflows in summoned units also surface here,
  // so the error names the top-level unit.
  SummonChain summoners;
  return Create(definition, extraPerks, level, summoners);
} catch (const IntOverflow& error) {
  throw MakeUnitError(definition.Id, error);
}

std::shared_ptr<UnitStats> UnitStatsFactory::Create(const Db::UnitDefinition& definition,
                                                    std::span<const std::string> extraPerks, int level,
                                                    SummonChain& summoners) const {
  // The chain holds the definitions that are being built at this moment, compared by address. If A
  // summons B and B summons A, the third call finds A in the chain and throws instead of recursing
  // forever.
  if (Contains(summoners, &definition)) {
    throw BattleConfigException(fmt::format("Unit {} summons itself, directly or through other units.", definition.Id));
  }
  size_t oldChainLength = summoners.size();
  // An extra perk may summon the unit's own kind: summoned units have no extra perks, so the chain ends there.
  if (extraPerks.empty()) summoners.push_back(&definition);

  const Db::DBUtils& utils = data.Utils;
  const std::string& rarity = definition.Rarity;
  // From here on the capped level is used, also for the perks that are unlocked. There is no lower
  // limit.
  level = std::min(level, data.Globals.GetMaxUnitLevel(rarity));
  auto stats = std::make_shared<UnitStats>();
  stats->Perks = utils.GetUnlockedPerkIds(definition, level);
  stats->Perks.insert(stats->Perks.end(), extraPerks.begin(), extraPerks.end());
  // Done after the extra perks have been added, so that an extra perk can replace an unlocked one
  // and vice versa.
  stats->Perks = TrimPerks(std::move(stats->Perks));

  // The settings for damage, projectile range, movement and card cost are read without a check and
  // must be present. LimitedUsage is the one that may be missing.
  const Db::GenericCoefSetting& damageSetting = definition.Ranged ? *settings.RangedDamage : *settings.MeleeDamage;
  float rangeCoef = settings.ProjectileRange->Coef;
  stats->Name = definition.Name;
  // Variants of a unit can share a prototype, so Id alone doesn't lead back to the definition.
  // OriginalId does.
  stats->Id = definition.PrototypeId;
  stats->OriginalId = definition.Id;
  stats->Level = level;
  stats->Stars = utils.GetStarsFromLevel(level, rarity);
  stats->Attack = Round(damageSetting.Coef * float(utils.ScaleAttack(definition, level)));
  stats->Health = utils.ScaleHealth(definition, level);
  stats->Range = definition.Range * (definition.Ranged ? rangeCoef : 1);
  // The data gives speeds per second and the battle counts in milliseconds, hence the division
  // here and the multiplication by 1000 for the times below.
  stats->Speed = definition.MovementSpeed / 1000.0F * settings.Movement->Coef;
  stats->AttackCooldown = Round(definition.AttackCooldown * 1000.0F);
  stats->AttackTiming = Round(definition.AttackSpeed * 1000.0F);
  stats->AttackTimingEnd = Round(definition.AttackDuration * 1000.0F);
  stats->StunDuration = Round(definition.StunDuration * 1000.0F);
  // A positive FastCooldown replaces the unit's own cooldown when random decks are enabled: 2
  // seconds give 2000 ms for each card. The Prepared perk still shortens this later, to 1500 ms.
  bool hasFastCooldown = HasRandomDecks && data.RandomDecks.FastCooldown > 0;
  stats->SummonCooldown =
      hasFastCooldown ? Round(data.RandomDecks.FastCooldown * 1000.0F) : ToMilliseconds(definition.Cooldown);
  stats->Ranged = definition.Ranged;
  stats->Splash = definition.Splash;
  stats->SplashRange = definition.SplashRange;
  // Uses the same coefficient as the range of ranged units. If it is 2, both the range and the
  // speed double, so a projectile still takes the same time to cross the full range.
  stats->ProjectileSpeed = definition.ProjectileSpeed / 1000.0F * rangeCoef;
  stats->AICooldown = Round(definition.PowerScore * 1000.0F);
  stats->TimeCoefAttack = 1;
  stats->TimeCoefMovement = 1;
  // -1 means that the card can be used without limit.
  stats->Count = settings.LimitedUsage && settings.LimitedUsage->Enabled ? definition.UsageLimit : -1;
  // A card costs at least 1, even if the coefficient or a reduction would bring it down to 0.
  stats->Cost = std::max(1, Scale(settings.CardCost->Coef, utils.ScaleCost(definition, level, extraPerks)));
  stats->Targettable = !IsShrouded(definition);
  stats->EffectOnly = data.Spells.Contains(definition.PrototypeId);
  if (data.Spells.Contains(definition.Id)) {
    // Needed before Perks[0] is read below: the first perk of a spell card names the spell it
    // casts.
    if (definition.Perks.empty()) throw BattleConfigException(fmt::format("Spell card {} has no perk.", definition.Id));
    stats->EffectStats = CreateSkill(level, definition.Perks[0].Perk, rarity);
    if (!stats->EffectStats) {
      throw BattleConfigException(
          fmt::format("Spell card {}: its first perk {} isn't a spell.", definition.Id, definition.Perks[0].Perk));
    }
  }
  stats->AIWeightModifier = 1;
  stats->BuilderRange = definition.BuilderRange;
  stats->AIHint = CalculateAIHint(definition);
  // The three groups use separate bits, so they can be combined: normal (2), rare (32) and elves
  // (4096) give 4130. A name that isn't in its list throws.
  stats->TraitMask = TraitDecoder::GetTraitForFaction(definition.Faction) |
                     TraitDecoder::GetTraitForSize(definition.UnitSize) | TraitDecoder::GetTraitForRarity(rarity);
  stats->KeywordMask = KeywordDecoder.DecodeKeywords(definition.Keywords);
  stats->Structure = IsOneOf(definition.Id, {"Wall1", "Mine1", "Portal1"});
  stats->UnitType = ParseUnitType(definition);

  // Expresses the level as a ratio, because summoned units and spells can have another rarity with
  // a different range of levels.
  float levelRatio = utils.GetRatioFromLevel(rarity, level);
  AddSummons(*stats, levelRatio, summoners);
  AddCastableEffects(*stats, levelRatio);
  std::vector<std::string> manualSkills = CollectFromPerks(data, stats->Perks, {"CastEffect"}, "SkillName");
  // A unit has one manual effect at most, so further manual skills are ignored. The effect's power
  // is derived from Attack, which must be set by now.
  if (!manualSkills.empty()) stats->ManualEffect = CreateUnitCastEffect(manualSkills[0], stats->Attack);
  // Has to follow the assignments above: it changes the cooldown and the time coefficients, and
  // CreatePlacement copies the cost, the count and the cooldown.
  UpdateStatsFromPerks(stats);
  // Takes this unit off the chain again. Otherwise, two units that both summon a third one would
  // look like a cycle, although none of them summons itself. After an exception the chain is
  // discarded, so it needs no cleanup there.
  summoners.resize(oldChainLength);
  return stats;
}

// Collects the replaced perks before it removes any, so the order of the list doesn't matter. If C
// replaces B and B replaces A, a list with all three keeps just C, because B still counts as a
// replacer while it is being replaced.
std::vector<std::string> UnitStatsFactory::TrimPerks(std::vector<std::string> perks) const {
  std::vector<std::string> replacedPerks;
  for (const std::string& perk : perks) replacedPerks.push_back(data.Perks[perk].ReplacesPerk);
  std::erase_if(perks, [&](const std::string& perk) { return Contains(replacedPerks, perk); });
  return perks;
}

// Summoned units are built along with their summoner, including the units that they can summon in
// turn. CollectFromPerks removes duplicates, so a unit that several perks summon is built once
// here.
void UnitStatsFactory::AddSummons(UnitStats& stats, float levelRatio, SummonChain& summoners) const {
  std::vector<std::string> unitIds =
      CollectFromPerks(data, stats.Perks,
                       {"TimedSpawnUnit", "SpawnUnit", "TransformUnit", "TimedTransformUnit", "TransformUnitAoE",
                        "TimedTransformUnitAoE"},
                       "UnitId");
  for (const std::string& id : unitIds) {
    const Db::UnitDefinition& summoned = data.Units[id];
    int level = data.Utils.GetLevelFromRatio(summoned.Rarity, levelRatio);
    // Passing no extra perks is what puts the summoned unit on the chain in Create and so
    // guarantees that the recursion ends.
    stats.SummonableUnits.push_back(Create(summoned, /*extraPerks*/ {}, level, summoners));
  }
}

void UnitStatsFactory::AddCastableEffects(UnitStats& stats, float levelRatio) const {
  for (const std::string& id : CollectFromPerks(data, stats.Perks, {"TimedCastSpell", "CastSpell"}, "SpellType")) {
    // Unlike the first perk of a spell card, an ID that isn't a spell is no error here and is
    // skipped.
    if (!data.Spells.Contains(id)) continue;
    const std::string& rarity = data.Units[id].Rarity;  // `Units` also contains spell cards.
    int level = data.Utils.GetLevelFromRatio(rarity, levelRatio);
    auto effect = CreateSkill(level, id, rarity);
    // CreateSkill may add a number to the ID before it looks it up, so it can return null even
    // though the ID was found above.
    if (effect) stats.CastableEffects.push_back(std::move(effect));
  }
}

std::shared_ptr<EffectStats> UnitStatsFactory::CreateSkill(int level, std::string skillId,
                                                           std::string_view rarity) const {
  // A spell's type consists of the letters in its ID: "Meteor1" has the type "Meteor". An ID without a number, such as
  // "Meteor", refers to "Meteor1".
  auto isLetter = [](char c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z'); };
  auto firstLetter = std::ranges::find_if(skillId, isLetter);
  // Takes the first run of letters and copies it, so the type stays valid when `skillId` grows in
  // the next line.
  std::string type(firstLetter, std::find_if_not(firstLetter, skillId.end(), isLetter));
  if (type == skillId) skillId += "1";
  const Db::SpellDefinition* spell = data.Spells.Find(skillId);
  // The caller decides what a missing spell means: Create throws, while AddCastableEffects leaves
  // it out.
  if (!spell) return nullptr;

  const Db::DBUtils& utils = data.Utils;
  auto effect = std::make_shared<EffectStats>();
  effect->Id = skillId;
  effect->Type = type;
  effect->Name = spell->Name;
  effect->Friendly = Db::SpellKind::OfType(type).IsFriendly;
  effect->VisualLevel = utils.GetStarsFromLevel(level, rarity);
  // Uses the ID with its number, so a spell also needs an entry of that name in Units, which holds
  // its cost.
  effect->Cost = utils.ScaleCost(data.Units[skillId], level);
  effect->Power = utils.ScaleSkillAttack(level, spell->Value, rarity);
  effect->ChargeUpTime = 2000;
  effect->Duration = Round(utils.ScaleSpellTime(*spell, level) * 1000.0F);
  effect->Count = -1;
  effect->Cooldown = Round(utils.ScaleSpellCooldown(*spell, level) * 1000.0F);
  effect->Range = utils.ScaleSpellAoE(*spell, level);
  effect->Positional = type == "Hurricane" || skillId == "MonkeyAcid";
  return effect;
}

std::shared_ptr<EffectStats> UnitStatsFactory::CreateUnitCastEffect(const std::string& skillId, int attack) const {
  const Json& construct = data.PerkConstructs[skillId];
  // The default is in seconds like the data: the 0.5 for Frequency becomes 500 ms.
  auto readMilliseconds = [&](const char* name, float defaultValue) {
    return Round(FloatOr(construct[name], defaultValue) * 1000.0F);
  };
  // The other fields have defaults, but this one must be given, because it decides whether the
  // player has to aim the skill.
  if (construct["AutoAim"].IsNull()) {
    throw BattleConfigException(fmt::format("Perk {} lacks the field \"AutoAim\".", skillId));
  }
  auto effect = std::make_shared<EffectStats>();
  effect->Name = effect->Id = effect->Type = skillId;
  effect->VisualLevel = 1;
  effect->Friendly = Db::SpellKind::OfType(skillId).IsFriendly;
  // Without a Ratio the effect has the unit's full attack. A ratio of 1.5 and an attack of 200
  // give 300.
  effect->Power = Scale(FloatOr(construct["Ratio"], 1), attack);
  effect->Duration = readMilliseconds("Duration", 0);
  effect->Count = -1;  // Unlimited uses.
  effect->Cooldown = readMilliseconds("Cooldown", 0);
  effect->Frequency = readMilliseconds("Frequency", 0.5F);
  effect->Autoaim = construct["AutoAim"].Bool();
  // A skill that doesn't aim by itself needs a position.
  effect->Positional = !effect->Autoaim;
  effect->Range = FloatOr(construct["Radius"], 0);
  effect->LogicOnly = skillId == "MeteorSwarm";  // Only its meteors are visible.
  return effect;
}

// Rates how useful a unit is. AIs use the rating to choose cards and targets.
float UnitStatsFactory::CalculateAIHint(const Db::UnitDefinition& definition) const {
  // Goes through the perks of the definition, including those that aren't unlocked yet, so the
  // rating is the same at each level and ignores extra perks. Example: a splash unit with Sniper1
  // and no Hint in the data gets 2 + 1 = 3.
  float hint = definition.Splash ? 2 : 1;
  for (const auto& [perk, star] : definition.Perks) {
    const Json* construct = data.PerkConstructs.Find(perk);
    float perkBonus = construct ? FloatOr((*construct)["Hint"], 0) : 0;
    // These bonuses come on top of the Hint in the data, so giving one of these perks a Hint
    // raises the rating twice.
    if (perk == "Sniper1") perkBonus += 1;
    if (IsOneOf(perk, {"Healer1", "Boomerang1", "Mortar1"})) perkBonus += 0.5F;
    if (IsOneOf(perk, {"Healing_Aura", "Fire_Aura", "Molerider1", "Molerider2"})) perkBonus += 0.3F;
    hint += perkBonus;
  }
  return hint;
}

// Lets a rarer unit rank above a more common one at the same ratio: at a ratio of 0.5, an Epic
// unit gets 0.7 and a Rare one 0.6. The comparison is case-sensitive, unlike the one in
// TraitDecoder, and other rarities get no bonus.
float UnitStatsFactory::CalculateProgressionRatio(int level, std::string_view rarity) const {
  float rarityBonus = 0;
  if (rarity == "Rare") rarityBonus = 0.1F;
  if (rarity == "Epic") rarityBonus = 0.2F;
  if (rarity == "Legendary") rarityBonus = 0.3F;
  if (rarity == "Ultimate") rarityBonus = 0.4F;
  return data.Utils.GetRatioFromLevel(rarity, level) + rarityBonus;
}

}  // namespace App::Battle
