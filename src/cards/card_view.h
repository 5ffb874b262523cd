#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/color.h"
#include "cards/card_counter_bar.h"
#include "ui/button.h"
#include "ui/tooltip.h"

namespace App::Ui {

// A card's colours, which depend on its rarity. For cards that show a reward other than a unit, the rarity is "coin",
// "gem", "xp" or "gear".
struct RaritySettings {
  Color Frame;
  Color Background;
};

namespace CardSettings {
std::optional<RaritySettings> GetRaritySettings(std::string_view rarity);  // Unset if the rarity is unknown.
}

// The visible part of a card. BaseCardContentLoader::FillCard sets most of it. Screens then add extras, such as a
// lock or a ribbon.
class CardView final : public Lib::Ui::Component {
public:
  static constexpr Vector2 Size = {190, 262};  // The size of the card in its template file.

  Ref<Engine::Image> UnitPortraitImg;
  Ref<Engine::Image> FrameImg, UltimateFrameImg;
  Ref<Engine::Object> Shadow, UltimateShadow;
  Ref<Engine::Image> BackgroundImg;
  Ref<Engine::Image> PlateImg;  // The background of the name.
  Ref<Engine::Label> CardName;
  Ref<Engine::Label> CardLevel;
  Ref<Engine::Object> CardLevelGo;
  Ref<Engine::Label> EnergyTxt;
  Ref<Engine::Object> EnergyGo;
  Ref<Engine::Object> ShieldWall;  // Shown on cards with the perk "Shield Wall".
  Ref<Lib::Ui::Comp::CButton> CardButton;
  Ref<Engine::Object> CardCounterBarPrefab;
  Ref<Engine::Object> ShineContainer, GlowContainer, LockedContainer, RibbonNewContainer, UnlockedContainer,
      ComingSoonContainer;
  FIELDS(UnitPortraitImg, FrameImg, UltimateFrameImg, Shadow, UltimateShadow, BackgroundImg, PlateImg, CardName,
         CardLevel, CardLevelGo, EnergyTxt, EnergyGo, ShieldWall, CardButton, CardCounterBarPrefab, ShineContainer,
         GlowContainer, LockedContainer, RibbonNewContainer, UnlockedContainer, ComingSoonContainer)

  void SetRarity(const std::string& rarity);
  void SetName(std::string_view name);
  void ShowLevel(bool show);
  void SetLevelText(std::string_view text);
  void ShowEnergyEgg(bool show);
  void ShowShieldWall(bool show);
  void SetToGrayscale(bool isGray);
  void SetTooltip(const std::string& text);

  // Shows the card as locked or unlocked. A locked card is grey and covered with a lock. With `controlEgg`, its energy
  // cost is hidden, too.
  void ShowLock(bool show, bool controlEgg);
  void HideLock();                              // Removes only the lock. The card stays grey.
  void SetUnlockedText(std::string_view text);  // No-op if the card has no lock.

  void ShowNewRibon(bool show);
  void ShowNewShineEffect(bool show);  // Shows or hides a shine, a glow and the ribbon.
  void ShowCardEffect(bool show);      // If true, shows a glow. Otherwise shows a shine and the ribbon.
  void ShowUnlocked(bool show);
  void ShowComingSoon(bool show);

  // The overlays' objects. Created lazily.
  Ref<Engine::Object> CardGlowGo() { return GetOverlay(glow); }
  Ref<Engine::Object> CardShineGo() { return GetOverlay(shine); }
  Ref<Engine::Object> LockGo() { return GetOverlay(lock); }
  Ref<Engine::Object> RibbonNewGo() { return GetOverlay(ribbon); }
  Ref<Engine::Object> UnlockedGo() { return GetOverlay(unlocked); }
  Ref<Engine::Object> ComingSoonGo() { return GetOverlay(comingSoon); }

  void SetParent(Ref<Engine::Object> parent) override;  // Also scales the card to fit into its parent.
  void FlyFrom(Vector3 worldPosition);                  // Animates the card from `worldPosition` to its own position.
  void MoveToFrontLayer();                              // Draws the card above the top window.
  void MoveToOriginalLayer();                           // Undoes MoveToFrontLayer.

  void Reset();
  void Created() override;

private:
  // An overlay that indicates the card's state, such as the lock.
  struct OverlayDef {
    std::string_view Template;  // The name of an object in ResourceLists.
    Ref<Engine::Object> CardView::*Container;
    Ref<Engine::Object> Instance = nullptr;
  };
  Ref<Engine::Object> GetOverlay(OverlayDef& overlay);  // Creates the overlay's object if necessary.
  void ShowOverlay(OverlayDef& overlay, bool show);
  void DestroyOverlay(OverlayDef& overlay);
  void ResetTransform();  // Stops all animations and returns the card to its normal position.
  std::vector<Ref<Engine::Object>> GetAttachedObjects() const;  // The children of the card and of its button.

  OverlayDef lock{"CardLocked", &CardView::LockedContainer};
  OverlayDef glow{"CardGlow", &CardView::GlowContainer};
  OverlayDef shine{"CardShine", &CardView::ShineContainer};
  OverlayDef ribbon{"CardRibbonNew", &CardView::RibbonNewContainer};
  OverlayDef unlocked{"CardUnlocked", &CardView::UnlockedContainer};
  OverlayDef comingSoon{"CardComingSoon", &CardView::ComingSoonContainer};
  // The template's own children. Reset destroys all others, which were added by screens.
  std::vector<Ref<Engine::Object>> originalChildren;
  Ref<Lib::Ui::TooltipController> tooltip;
  Ref<Engine::Canvas> canvas;
  Ref<Engine::Raycaster> canvasRaycaster;
};

}  // namespace App::Ui
