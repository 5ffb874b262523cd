#pragma once

#include <functional>
#include <string>

#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "engine/core/animator.h"
#include "inbox/banner.h"
#include "menu/landing_model.h"
#include "player/summoner_stage.h"
#include "ui/button.h"

namespace App::Ui {

// One of the ways from the lobby's first page. Its buttons are "BtnLanding_" and "BtnInfo_" with its id.
class LandingItem : public Engine::Component {
public:
  RequiredRef<Engine::Label> TitleText;
  Ref<Engine::Image> MainImage;
  RequiredRef<Lib::Ui::Comp::CButton> MainButton;
  Ref<Lib::Ui::Comp::CButton> InfoButton;
  RequiredRef<Engine::Object> PnlContent;
  Ref<Engine::Object> LockIcon;
  FIELDS(TitleText, MainImage, MainButton, InfoButton, PnlContent, LockIcon)

  std::function<void()> ClickAction;
  std::function<void()> InfoClickAction;

  const std::string& Id() const { return id; }
  void SetId(const std::string& newId);
  void ShowInfoButton(bool state);
  Vector3 GetContentPosition() const { return PnlContent->Position(); }
  void Created() override;

protected:
  void SetLocked(bool locked);  // Grey, with a padlock.

private:
  std::string id;
};

// A chapter of the campaign: the open one is large, and tells how far the player is.
class LandingLeagueItem final : public LandingItem {
public:
  RequiredRef<Engine::Object> ActiveChapter;  // What only the open one has.
  RequiredRef<Engine::Object> OtherChapter;   // What all others have.
  RequiredRef<Engine::Label> OtherTitleText;
  RequiredRef<Engine::Label> MissionRangeText;
  RequiredRef<Engine::Image> MissionRangeFill;
  RequiredRef<Engine::Object> CompletedText;
  RequiredRef<Engine::Animator> FinishAnimator;
  RequiredRef<SummonerStage> Summoner;  // The player, in front of the open one.
  Vector2 ActiveSize, OtherSize;
  FIELDS_WITH_BASE(LandingItem, ActiveChapter, OtherChapter, OtherTitleText, MissionRangeText, MissionRangeFill,
                   CompletedText, FinishAnimator, Summoner, ActiveSize, OtherSize)

  LandingModel::LeagueModel Model;
  void Refresh(const LandingModel::LeagueModel& model);

  // For a moment it looks as it did, or as it will.
  void SetCompletingState();
  void SetLockState() { Show(false, true, false); }
  void SetUnlockingState() { Show(true, false, false); }
  void PlayFinishedAnim();
  void EndFinishedAnim() { FinishAnimator->Owner()->SetActive(false); }

private:
  void Show(bool isActive, bool isLocked, bool isFinished);
};

class LandingArenaItem final : public LandingItem {
public:
  LandingModel::ArenaModel Model;
  void Refresh(const LandingModel::ArenaModel& model);
  void OnLanguageChanged();
};

// A live event with its own picture, and how long it still takes until it begins or ends.
class LandingEventItem final : public LandingItem {
public:
  RequiredRef<Engine::Label> CountdownText;  // With what lies around it.
  RequiredRef<Engine::Object> Countdown;
  RequiredRef<Engine::Label> StartsInText;
  RequiredRef<Engine::Object> PnlRibbon;  // Until it begins.
  RequiredRef<Engine::Object> PnlPortal;  // Stands in for the picture.
  RequiredRef<Banner> Picture;
  FIELDS_WITH_BASE(LandingItem, CountdownText, Countdown, StartsInText, PnlRibbon, PnlPortal, Picture)

  std::function<void(LandingEventItem&)> DestroyAction;  // The event is over: it is about to go by itself.

  EventModelPtr Model;
  void Refresh(const EventModelPtr& model);
  void Frame() override;

private:
  void OnModelChanged();
  bool wasInWaitingState = false;
};

}  // namespace App::Ui
