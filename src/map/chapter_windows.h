#pragma once

#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "engine/canvas/scroll_view.h"
#include "map/chapter_heroes.h"
#include "rewards/chest_info.h"
#include "ui/window.h"

namespace App::Ui {

// What a chapter of the campaign gives: "ChapterInfoWindow". Its parameter is the chapter's number, from 1.
class ChapterInfoController final : public Lib::Ui::WindowController {
public:
  Must<Engine::Label> ChapterName;
  Must<Engine::Object> LblCardUnlocksTitle;
  Must<Engine::Object> LblChestClaimed;
  Must<ChapterHeroes> PnlCardsContent;
  Must<Engine::Object> PnlCards;
  Must<Engine::Image> ImgChestIcon;
  Must<ChestRewardInfo> ChestInfoTooltip;
  FIELDS_AFTER(WindowController, ChapterName, LblCardUnlocksTitle, LblChestClaimed, PnlCardsContent, PnlCards,
               ImgChestIcon, ChestInfoTooltip)

  using WindowController::Init;
  void Init(const std::any& param) override;

private:
  void SetChestReward(int chapter);
  void CreateUnlocks(int chapter);
};

// The next chapter wants a player who has made a name in the arena: "ChapterLockedWindow". Its parameter is the league
// of the arena that it takes, from 0.
class ChapterLockedController final : public Lib::Ui::WindowController {
public:
  Must<Lib::Ui::Comp::CButton> BtnOpenArena;
  Must<Engine::Label> LblHint;
  FIELDS_AFTER(WindowController, BtnOpenArena, LblHint)

  void Created() override;
  using WindowController::Init;
  void Init(const std::any& param) override;
};

}  // namespace App::Ui
