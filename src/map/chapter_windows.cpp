/*
 * Fills two windows about campaign chapters from the parameter given to Init. The first looks up
 * the chapter's chest and has ChapterHeroes build the cards, then sets the state and click action
 * of each card. The second names the arena league that is needed and has a button that closes it
 * and points to the arena.
 */
#include "map/chapter_windows.h"

#include "cards/card_utils.h"
#include "data/data.h"
#include "data/globals.h"
#include "data/user.h"
#include "progress/arena_utils.h"
#include "progress/world_map_utils.h"
#include "ui/game.h"
#include "ui/main_frame.h"
#include "ui/resource_lists.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"

namespace App::Ui {

using Lib::Ui::Translate;

void ChapterInfoController::Init(const std::any& param) {
  // The parameter must hold exactly an int; another type makes the cast throw.
  int chapter = std::any_cast<int>(param);
  ChapterName->SetText(Map::WorldMapUtils::GetLeagueName(chapter));
  SetChestReward(chapter);
  CreateUnlocks(chapter);
}

void ChapterInfoController::SetChestReward(int chapter) {
  const Db::Data& data = Player().Data;
  // Chapters count from 1 and the list from 0, so chapter 1 reads entry 0. A chapter without an
  // entry, 0 included, makes the call throw.
  const std::string& chestId = data.MapLeagueRewards.at(size_t(chapter - 1)).Reward;
  ImgChestIcon->SetSprite(
      Context->UiManager->Resources->GetSprite("chests", "battlechest_" + data.SlotChests[chestId].ChestType));
  LblChestClaimed->SetActive(Map::WorldMapUtils::IsLeagueFinished(chapter));
  ChestInfoTooltip->Show(chestId);
}

void ChapterInfoController::CreateUnlocks(int chapter) {
  const std::vector<Ref<CardController>>& heroes = PnlCardsContent->Show(chapter);
  for (const Ref<CardController>& hero : heroes) {
    // Being in the list only means that the chapter unlocks the hero; the player has the hero once
    // the hero's mission is finished.
    hero->View->ShowUnlocked(Player().IsMissionFinished(hero->Definition()->UnlockedInGame));
    constexpr bool showAsEnemy = true;  // The card can be viewed, but not upgraded.
    // Captures nothing and gets the card as an argument, so it doesn't depend on this window.
    hero->SelectAction = [](CardController& card) {
      card.ShowDetail(showAsEnemy, CardUtils::GetHeroMissionUnlockTxt(card));
    };
  }
  // A chapter without heroes hides both the panel and its title.
  PnlCards->SetActive(!heroes.empty());
  LblCardUnlocksTitle->SetActive(!heroes.empty());
}

void ChapterLockedController::Created() {
  // The base class does its own setup here, so the call must stay.
  WindowController::Created();
  BtnOpenArena->Clicked.Add(this, [this] {
    Context->WindowManager->CloseWindow(Name());
    // The main frame may be absent; the button then only closes the window.
    if (auto frame = Context->UiManager->GetController<Lib::Ui::MainFrameController>())
      frame->SetButtonActive("QxArena");
  });
}

void ChapterLockedController::Init(const std::any& param) {
  const Db::LeagueDefinition* league =
      ArenaUtils::GetLeagueDefinition(Db::Globals::FIRST_ARENA, std::any_cast<int>(param));
  // If no league has this index, the hint appears with an empty name.
  LblHint->SetText(Translate("STR_CHAPTER_LOCKED", {{"leagueName", league ? Translate(league->LeagueName) : ""}}));
}

}  // namespace App::Ui
