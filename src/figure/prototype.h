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

// What the game knows of a kind of unit, summoner or shot before there is one: which body it has at which star level,
// how it sounds, what it shoots. It sits on the template "Prefabs/Battle/Units/Prototypes/<card>", whose name is the
// kind's name everywhere.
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
  // Runs while the body's animation is in this state.
  struct StateEffect {
    std::string State;
    std::string TransformName;  // The body's point on which it hangs.
    Ref<Engine::Object> EffectPrefab;
    FIELDS(State, TransformName, EffectPrefab)
  };
  using Sounds = std::vector<Ref<const Engine::AudioClip>>;

  // For kinds without any body; there is one after the first battle.
  static inline std::function<Ref<Engine::Object>()> BattleVisualNotExistsFallback;

  std::string VisualPreset;  // Points named "attack_<preset>" then go before those named "attack".
  std::vector<CustomData> CustomDatas;
  std::vector<StarsVisual> Stars;
  Sounds AttackSfx, ImpactSfx, DeathSfx, SummonSfx;  // One of a list is heard, by chance.
  Ref<Engine::Object> Projectile;                    // The prototype of what it shoots.
  Ref<Engine::Object> AttackEffect, ImpactEffect, SummonEffect, AbilityEffect;
  Ref<Engine::Object> IntroEffect;  // Of the first time that it fights; none is "UnitIntro". "intro" has to be "true".
  Ref<Engine::Object> DestructionComponent;  // How it looks when it has been damaged.
  bool DontUseGroundTouchEffect = false;
  float WalkSpeedMultiplier = 1;
  std::vector<StateEffect> StateEffects;

  const std::string& Id() const;
  const CustomData* GetCustomData(std::string_view key) const;    // Null for none.
  Ref<Engine::Object> GetBattleVisual(int stars) const override;  // Else the first body that there is.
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

// For tools: all kinds there are, summoners first.
using Progress = std::function<void(int index, int total, const std::string& name)>;
std::vector<Ref<Prototype>> GetAllPrototypes(const Progress& onLoadProgress = {});
std::vector<Ref<Prototype>> FindProjectilePrototypes(const Progress& onLoadProgress = {});
std::vector<Ref<Prototype>> FindPrototypesByCustomData(std::string_view key, std::string_view value,
                                                       const Progress& onLoadProgress = {});

}  // namespace PrototypeUtils

}  // namespace App::Vis
