#pragma once

#include <functional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "base/fields.h"
#include "engine/core/component.h"
#include "engine/core/reference.h"
#include "engine/sound/audio_clip.h"
#include "res/async_resource_factory.h"

namespace App::Vis {

// Defines a kind of unit, summoner or projectile: its body for each number of stars, its sounds, its projectile and its
// effects. Belongs to a template such as "Prefabs/Battle/Units/Prototypes/ID", whose name is used as the ID everywhere.
class Prototype final : public Engine::Component, public FigurePrototype {
public:
  struct CustomData {
    std::string Key;
    std::string Value;
    FIELDS(Key, Value)
  };
  struct StarsVisual {
    int Stars = 1;
    Ref<Engine::Object> BattleVisual;
    FIELDS(Stars, BattleVisual)
  };
  // An effect that runs while the animator is in a certain state.
  struct StateEffect {
    std::string State;
    std::string TransformName;  // The attachment point on the body.
    Ref<Engine::Object> EffectPrefab;
    FIELDS(State, TransformName, EffectPrefab)
  };
  using Sounds = std::vector<Ref<const Engine::AudioClip>>;

  // Returns the body for prototypes that have none. Set when the first battle is loaded.
  static inline std::function<Ref<Engine::Object>()> BattleVisualNotExistsFallback;

  // Selects alternative attachment points: with the preset "gold", "attack_gold" is used instead of "attack", if it
  // exists.
  std::string VisualPreset;
  std::vector<CustomData> CustomDatas;
  std::vector<StarsVisual> Stars;
  Sounds AttackSfx, ImpactSfx, DeathSfx, SummonSfx;  // One of the clips is played at random.
  Ref<Engine::Object> Projectile;                    // The prototype of this unit's projectiles.
  Ref<Engine::Object> AttackEffect, ImpactEffect, SummonEffect, AbilityEffect;
  // Introduces the unit when it fights for the first time. Null means "UnitIntro". Used only if `CustomDatas` contains
  // "intro" with the value "true".
  Ref<Engine::Object> IntroEffect;
  Ref<Engine::Object> DestructionComponent;  // An object with a DestructionComponent, which shows damage.
  bool DontUseGroundTouchEffect = false;
  float WalkSpeedMultiplier = 1;
  std::vector<StateEffect> StateEffects;

  const std::string& Id() const;
  const CustomData* GetCustomData(std::string_view key) const;  // Returns null if there is no such key.
  // Returns the first body if there is none for this number of stars.
  Ref<Engine::Object> GetBattleVisual(int stars) const override;
  void PrepareFigure(Engine::Object& figure) const override;

  FIELDS(VisualPreset, CustomDatas, Stars, AttackSfx, ImpactSfx, DeathSfx, SummonSfx, Projectile, AttackEffect,
         ImpactEffect, SummonEffect, AbilityEffect, IntroEffect, DestructionComponent, DontUseGroundTouchEffect,
         WalkSpeedMultiplier, StateEffects)
};

namespace PrototypeDefs {

enum class PrototypeType { UNIT, SKILL, CONSUMABLE };
enum class Faction { Villagers, Horde, Dwarves, Elves, Robots, Pirates, Misc, Dragons };
enum class Classes { Tank, Fighter, Ranger, Wildcard, Spell };
enum class WeaponType { Misc, Cutting, Blunt, Explosion, Small, Smack };
enum class SpecialUnit { Portal1, Wall1, Mine1 };
enum class Rarities { Common, Rare, Epic, Legendary, Ultimate };
ENUM_NAMES(Faction, Villagers, Horde, Dwarves, Elves, Robots, Pirates, Misc, Dragons)
ENUM_NAMES(Classes, Tank, Fighter, Ranger, Wildcard, Spell)
ENUM_NAMES(WeaponType, Misc, Cutting, Blunt, Explosion, Small, Smack)
ENUM_NAMES(SpecialUnit, Portal1, Wall1, Mine1)
ENUM_NAMES(Rarities, Common, Rare, Epic, Legendary, Ultimate)

inline std::span<const std::string_view> FactionList() { return EnumNames(Faction()); }
inline std::span<const std::string_view> RarityList() { return EnumNames(Rarities()); }
inline std::span<const std::string_view> ClassesList() { return EnumNames(Classes()); }
inline std::span<const std::string_view> WeaponTypeList() { return EnumNames(WeaponType()); }

}  // namespace PrototypeDefs

namespace PrototypeUtils {

Ref<const Engine::Sprite> GetPlaceholderIcon();
Ref<Engine::Object> GetPlaceholderPrototype();

// For tools: load all prototypes, starting with the summoners.
using Progress = std::function<void(int index, int total, const std::string& name)>;
std::vector<Ref<Prototype>> GetAllPrototypes(const Progress& onLoadProgress = {});
// Returns the prototypes that shoot projectiles.
std::vector<Ref<Prototype>> FindProjectilePrototypes(const Progress& onLoadProgress = {});
std::vector<Ref<Prototype>> FindPrototypesByCustomData(std::string_view key, std::string_view value,
                                                       const Progress& onLoadProgress = {});

}  // namespace PrototypeUtils

}  // namespace App::Vis
