#pragma once

#include <array>
#include <string_view>

// Names shared by the battle code, JSON templates and animations. They are case-sensitive.
namespace App::Vis::Defs {

// Missions with few units, which need only small object pools.
inline constexpr std::array<std::string_view, 1> LessUnitsMissionIds = {"l00_t00_tut1001"};

// Attachment points of a body, for effects, health bars and projectiles.
namespace Poi {
inline constexpr std::string_view Attack = "attack";
inline constexpr std::string_view AttackEnd = "attackEnd";
inline constexpr std::string_view Pivot = "pivot";
inline constexpr std::string_view Impact = "impact";
inline constexpr std::string_view Center = "center";
inline constexpr std::string_view UiCenter = "uiCenter";
inline constexpr std::string_view UiPivot = "uiPivot";
inline constexpr std::string_view TopCenter = "topCenter";
inline constexpr std::string_view BottomCenter = "bottomCenter";
inline constexpr std::string_view StatusIcon = "statusIcon";
inline constexpr std::string_view SfxVisual = "SfxVisual";
inline constexpr std::string_view Bar = "bar";
inline constexpr std::string_view Head = "Unit-Head";
inline constexpr std::string_view Ground = "ground";  // The point on the lane where the body appears to stand.
// At the same position as `Ground`, but scaled up for large bodies, to enlarge the effects that are attached to it.
inline constexpr std::string_view Size = "size";
}  // namespace Poi

// Triggers of a body's animator.
namespace Triggers {
inline constexpr std::string_view Attack = "Attack";
inline constexpr std::string_view Idle = "Idle";
inline constexpr std::string_view Move = "Move";
inline constexpr std::string_view Flee = "Flee";
inline constexpr std::string_view Daze = "Daze";
inline constexpr std::string_view Die = "Die";
inline constexpr std::string_view Summon = "Summon";
inline constexpr std::string_view Cast = "Cast";
}  // namespace Triggers

// Kinds of effects. Currently unused.
namespace Eff {
inline constexpr std::string_view Impact = "Impact";
inline constexpr std::string_view Splash = "Splash";
inline constexpr std::string_view Flash = "Flash";
inline constexpr std::string_view Die = "Die";
inline constexpr std::string_view Hex = "Hex";
inline constexpr std::string_view Transparency = "Transparency";
inline constexpr std::string_view Summon = "Summon";
inline constexpr std::string_view StaffAbility = "StaffAbility";
inline constexpr std::string_view Attack = "Attack";
inline constexpr std::string_view Cast = "Cast";
inline constexpr std::string_view AbilityComplex = "AbilityComplex";
inline constexpr std::string_view AnimState = "AnimState";
inline constexpr std::string_view Status = "Status";
inline constexpr std::string_view UnitCast = "UnitCast";
inline constexpr std::string_view WorldPosition = "WorldPosition";
inline constexpr std::string_view HP = "HP";
inline constexpr std::string_view Collectible = "Collectible";
inline constexpr std::string_view Wave = "Wave";
inline constexpr std::string_view Fade = "Fade";
inline constexpr std::string_view Text = "Text";
inline constexpr std::string_view Flip = "Flip";
}  // namespace Eff

namespace AnimEvents {
inline constexpr std::string_view StartEffect = "StartEffect";
inline constexpr std::string_view StopEffect = "StopEffect";
}  // namespace AnimEvents

namespace CustomVisual {
inline constexpr std::string_view Eyes = "Eyes";
inline constexpr std::string_view Hair = "Hair";
}  // namespace CustomVisual

}  // namespace App::Vis::Defs
