#pragma once

#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "engine/canvas/scroll_view.h"
#include "map/chapter_heroes.h"
#include "rewards/chest_info.h"
#include "ui/window.h"

namespace App::Ui {

// "ChapterInfoWindow": shows the chest for finishing a campaign chapter, and the heroes that the chapter unlocks. Init
// expects the chapter number (1-based).
class ChapterInfoController final : public Lib::Ui::WindowController {
public:
  RequiredRef<Engine::Label> ChapterName;
  RequiredRef<Engine::Object> LblCardUnlocksTitle;
  RequiredRef<Engine::Object> LblChestClaimed;
  RequiredRef<ChapterHeroes> PnlCardsContent;
  RequiredRef<Engine::Object> PnlCards;
  RequiredRef<Engine::Image> ImgChestIcon;
  RequiredRef<ChestRewardInfo> ChestInfoTooltip;
  FIELDS_WITH_BASE(WindowController, ChapterName, LblCardUnlocksTitle, LblChestClaimed, PnlCardsContent, PnlCards,
                   ImgChestIcon, ChestInfoTooltip)

  using WindowController::Init;
  void Init(const std::any& param) override;

private:
  void SetChestReward(int chapter);
  void CreateUnlocks(int chapter);
};

// "ChapterLockedWindow": tells the player that the next chapter requires a higher arena league. Init expects the index
// of that league (0-based).
class ChapterLockedController final : public Lib::Ui::WindowController {
public:
  RequiredRef<Lib::Ui::Comp::CButton> BtnOpenArena;
  RequiredRef<Engine::Label> LblHint;
  FIELDS_WITH_BASE(WindowController, BtnOpenArena, LblHint)

  void Created() override;
  using WindowController::Init;
  void Init(const std::any& param) override;
};

}  // namespace App::Ui
