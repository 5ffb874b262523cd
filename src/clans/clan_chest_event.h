#pragma once

#include "data/chest_records.h"
#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "net/clan_actions.h"
#include "ui/button.h"

namespace App::Ui {

class ClanEventController;

// The chest that the clan fills by winning: how full it is, how long it stays open, and in the end what everybody who
// helped may take. It follows the clock by itself; the server's word comes with the clan.
class ClanChestEventController final : public Engine::Component {
public:
  using Label = Ref<Engine::Label>;

  RequiredRef<Lib::Ui::Comp::CButton> BtnClaim;
  RequiredRef<Engine::Image> ImgBarFill, ImgBarBg, ImgChestIcon, ImgDescBanner;
  RequiredRef<Engine::Object> ImgLock;
  RequiredRef<Engine::Label> LblProgress, LblChestLevel, LblEndsIn, LblClaimTitle, LblDesc, LblNotParticipate;
  RequiredRef<Engine::Object> PnlNotParticipate, PnlProgress, PnlClaim, PnlVictoryEffect;
  FIELDS(BtnClaim, ImgBarFill, ImgBarBg, ImgChestIcon, ImgDescBanner, ImgLock, LblProgress, LblChestLevel, LblEndsIn,
         LblClaimTitle, LblDesc, LblNotParticipate, PnlNotParticipate, PnlProgress, PnlClaim, PnlVictoryEffect)

  void Init(ClanEventController& clanEvents);
  void Refresh();  // Takes over what the clan says, and follows the clock from now on.
  void Close();    // Nobody looks.
  void UpdateTexts() { UpdateEventDuration(); }

  // Which of the tiers a clan is on with so many victories: the first that it hasn't reached, else the last.
  static int GetChestLevelIndex(int victories, const std::vector<Db::ClanChestTier>& tiers);

private:
  using EventState = Net::Api::ClanChestEvent::EventState;

  void Refresh(EventState state);
  void UpdateEventDuration();
  void ReloadClan();
  void OnClaimClick();
  void CloseEvent();

  void ShowProgress(int progress, int maxProgress, int chestLevel, int maxChestLevel);
  void ShowRunning();
  void ShowLocked();
  void ShowClaim(bool success, bool canClaim);

  Ref<ClanEventController> clanEventCntr;
  Net::Api::ClanChestEvent clanChestData;
  bool amIParticipating = false;
  bool claimingReward = false;
  int64_t reloadedStartTime = 0;  // The start for which the clan was asked for last...
  int64_t lastReloadTime = 0;     // ... and when.
};

}  // namespace App::Ui
