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

// A tile on the lobby's home page. Its buttons are named "BtnLanding_" and "BtnInfo_", followed by its ID.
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
  void ShowInfoButton(bool isVisible);
  Vector3 GetContentPosition() const { return PnlContent->Position(); }
  void Created() override;

protected:
  void SetLocked(bool isLocked);  // Locked tiles are grey and show a padlock.

private:
  std::string id;
};

// A chapter of the campaign. The current chapter is larger and shows the player's progress.
class LandingLeagueItem final : public LandingItem {
public:
  RequiredRef<Engine::Object> ActiveChapter;  // Shown only for the current chapter.
  RequiredRef<Engine::Object> OtherChapter;   // Shown for all other chapters.
  RequiredRef<Engine::Label> OtherTitleText;
  RequiredRef<Engine::Label> MissionRangeText;
  RequiredRef<Engine::Image> MissionRangeFill;
  RequiredRef<Engine::Object> CompletedText;
  RequiredRef<Engine::Animator> FinishAnimator;
  RequiredRef<SummonerStage> Summoner;  // The player's summoner, in front of the current chapter.
  Vector2 ActiveSize, OtherSize;
  FIELDS_WITH_BASE(LandingItem, ActiveChapter, OtherChapter, OtherTitleText, MissionRangeText, MissionRangeFill,
                   CompletedText, FinishAnimator, Summoner, ActiveSize, OtherSize)

  LandingModel::LeagueModel Model;
  void Refresh(const LandingModel::LeagueModel& model);

  // Temporary states for the animation played by LandingChapterFinisher.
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

// A live event, with an image and the time until it starts or ends.
class LandingEventItem final : public LandingItem {
public:
  RequiredRef<Engine::Label> CountdownText;  // The time until the event ends, shown inside Countdown.
  RequiredRef<Engine::Object> Countdown;
  RequiredRef<Engine::Label> StartsInText;
  RequiredRef<Engine::Object> PnlRibbon;  // Visible until the event starts.
  RequiredRef<Engine::Object> PnlPortal;  // Shown if the image can't be loaded.
  RequiredRef<Banner> Picture;
  FIELDS_WITH_BASE(LandingItem, CountdownText, Countdown, StartsInText, PnlRibbon, PnlPortal, Picture)

  // Called when the event has ended, just before the tile destroys itself.
  std::function<void(LandingEventItem&)> DestroyAction;

  EventModelPtr Model;
  void Refresh(const EventModelPtr& model);
  void Frame() override;

private:
  void OnModelChanged();
  bool wasInWaitingState = false;
};

}  // namespace App::Ui
