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

// The colours of a rarity, or of whatever else lies on cards: "coin", "gem", "xp", "gear".
struct RaritySettings {
  Color Frame;
  Color Background;
};

namespace CardSettings {
std::optional<RaritySettings> GetRaritySettings(std::string_view rarity);  // None for a name that has no colours.
}

// All that is seen of a card. Screens let BaseCardContentLoader::FillCard do most of it, and then switch what is
// special about theirs.
class CardView final : public Lib::Ui::Component {
public:
  static constexpr Vector2 Size = {190, 262};  // As its template is drawn.

  Ref<Engine::Image> UnitPortraitImg;
  Ref<Engine::Image> FrameImg, UltimateFrameImg;
  Ref<Engine::Object> Shadow, UltimateShadow;
  Ref<Engine::Image> BackgroundImg;
  Ref<Engine::Image> PlateImg;  // Below their name.
  Ref<Engine::Label> CardName;
  Ref<Engine::Label> CardLevel;
  Ref<Engine::Object> CardLevelGo;
  Ref<Engine::Label> EnergyTxt;
  Ref<Engine::Object> EnergyGo;
  Ref<Lib::Ui::Comp::CButton> CardButton;
  Ref<Engine::Object> CardCounterBarPrefab;
  Ref<Engine::Object> ShineContainer, GlowContainer, LockedContainer, RibbonNewContainer, UnlockedContainer,
      ComingSoonContainer;
  FIELDS(UnitPortraitImg, FrameImg, UltimateFrameImg, Shadow, UltimateShadow, BackgroundImg, PlateImg, CardName,
         CardLevel, CardLevelGo, EnergyTxt, EnergyGo, CardButton, CardCounterBarPrefab, ShineContainer, GlowContainer,
         LockedContainer, RibbonNewContainer, UnlockedContainer, ComingSoonContainer)

  void SetRarity(const std::string& rarity);
  void SetName(std::string_view name);  // Empty hides it.
  void ShowLevel(bool show);
  void SetLevelText(std::string_view text);
  void ShowEnergyEgg(bool show);
  void SetToGrayscale(bool set);
  void SetTooltip(const std::string& text);

  // A lock over a grey card. With controlEgg its cost is shown only while it isn't locked.
  void ShowLock(bool show, bool controlEgg);
  void HideLock();                              // The grey stays.
  void SetUnlockedText(std::string_view text);  // On the lock, when there is one.

  void ShowNewRibon(bool show);
  void ShowNewShineEffect(bool show);  // Ribbon, glow and shine.
  void ShowCardEffect(bool show);      // A glow; without it a shine and the ribbon.
  void ShowUnlocked(bool show);
  void ShowComingSoon(bool show);

  // The same things themselves, made when they are first asked for.
  Ref<Engine::Object> CardGlowGo() { return Overlay(glow); }
  Ref<Engine::Object> CardShineGo() { return Overlay(shine); }
  Ref<Engine::Object> LockGo() { return Overlay(lock); }
  Ref<Engine::Object> RibbonNewGo() { return Overlay(ribbon); }
  Ref<Engine::Object> UnlockedGo() { return Overlay(unlocked); }
  Ref<Engine::Object> ComingSoonGo() { return Overlay(comingSoon); }

  void SetParent(Ref<Engine::Object> parent) override;  // As large as there is room.
  void FlyFrom(Vector3 worldPosition);                  // It was there, and falls into its place.
  void MoveToFrontLayer();                              // Above the top window...
  void MoveToOriginalLayer();                           // ... and back.

  void Reset();
  void Created() override;

private:
  // Something that lies over a card in one of its states.
  struct OverlayDef {
    std::string_view Template;  // Among the UI's shared objects.
    Ref<Engine::Object> CardView::*Container;
    Ref<Engine::Object> Go = nullptr;
  };
  Ref<Engine::Object> Overlay(OverlayDef& overlay);
  void Show(OverlayDef& overlay, bool show);
  void DestroyOverlay(OverlayDef& overlay);
  void ResetTransform();                                        // Where it belongs, at once.
  std::vector<Ref<Engine::Object>> GetAttachedObjects() const;  // On the card and on its face.

  OverlayDef lock{"CardLocked", &CardView::LockedContainer};
  OverlayDef glow{"CardGlow", &CardView::GlowContainer};
  OverlayDef shine{"CardShine", &CardView::ShineContainer};
  OverlayDef ribbon{"CardRibbonNew", &CardView::RibbonNewContainer};
  OverlayDef unlocked{"CardUnlocked", &CardView::UnlockedContainer};
  OverlayDef comingSoon{"CardComingSoon", &CardView::ComingSoonContainer};
  std::vector<Ref<Engine::Object>> parts;  // Its own. What screens lay on it besides goes with a reset.
  Ref<Lib::Ui::TooltipController> tooltip;
  Ref<Engine::Canvas> canvas;
  Ref<Engine::Raycaster> canvasRaycaster;
};

}  // namespace App::Ui
