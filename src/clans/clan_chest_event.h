#pragma once

#include "data/chest_records.h"
#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "net/clan_actions.h"
#include "ui/button.h"

namespace App::Ui {

class ClanEventController;

// The clan chest, which members fill by winning arena battles. Shows the progress and the remaining time. When the time
// is up, contributors can claim the reward if the clan has earned one. State changes are based on the device's clock.
// The chest's data is part of the clan data requested by ClanController.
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
  void Refresh();  // Reads the chest's data from the clan and starts the countdown.
  void Close();    // Stops the countdown.
  void UpdateTexts() { UpdateEventDuration(); }

  // Returns the index of the first tier that requires more than this number of victories, or of the last tier if the
  // clan has reached them all.
  static int GetChestLevelIndex(int victories, const std::vector<Db::ClanChestTier>& tiers);

private:
  using EventState = Net::Api::ClanChestEvent::EventState;

  void ShowState(EventState state);
  void UpdateEventDuration();
  void ReloadClan();
  void OnClaimClick();
  void CloseEvent();

  void ShowProgress(int progress, int maxProgress, int chestLevel, int maxChestLevel);
  void ResetAppearance();
  void ShowLocked();
  void ShowClaim(bool isGoalReached, bool hasContributed);

  Ref<ClanEventController> clanEventCntr;
  Net::Api::ClanChestEvent clanChestData;
  bool amIParticipating = false;
  bool claimingReward = false;
  int64_t reloadedStartTime = 0;  // The start time of the chest that ReloadClan last reloaded the clan for.
  int64_t lastReloadTime = 0;     // When ReloadClan last reloaded the clan, in Unix milliseconds.
};

}  // namespace App::Ui
