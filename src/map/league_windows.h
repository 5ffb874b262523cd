#pragma once

#include <functional>
#include <string>

#include "data/reward.h"
#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "engine/core/coroutine.h"
#include "engine/draw/camera.h"
#include "framework/animation_help.h"
#include "map/chapter_heroes.h"
#include "ui/window.h"

// Windows for entering a new league. In the campaign: the flight through the portal, the reward, and the introduction
// to the next chapter. In the arena: a message.
namespace App::Ui {

struct FinishChapterParams {  // The parameter of "FinishLeagueRewardWindow".
  Db::Reward Reward;
  std::string ChestVisual;  // The chest type.
  std::function<void()> OnWindowClose;
};

// Shows the flight through the portal, and then the league's chest, if there is one.
class FinishLeagueRewController final : public Lib::Ui::WindowController {
public:
  RequiredRef<AnimationHelpController> Portal;  // Sends event 0 when the light appears, and 1 at the end of the flight.
  RequiredRef<AnimationHelpController> WhiteOut;  // The white light. The window closes when its animation ends.
  FIELDS_WITH_BASE(WindowController, Portal, WhiteOut)

  using WindowController::Init;
  void Init(const std::any& param) override;

private:
  void OnPortalTransitionEvent(int index);

  FinishChapterParams chapterParams;
};

struct LeagueIntroParam {  // The parameter of "LeagueIntroWindow".
  std::string LeagueName;
  bool OpenedFromChest = false;  // If true, the window fades in from white.
  bool LastChapter = false;      // The player has finished the last chapter, so there is no next one.
};

// Shows the new chapter's land, then the chapter's number and the heroes that it unlocks. After the last chapter,
// congratulates the player instead. A tap closes the window.
class LeagueIntroWindowController final : public Lib::Ui::WindowController {
public:
  float TimeToTapAppears = 2;
  RequiredRef<Engine::Label> Title, LandName, LeagueName, TapToContinue, NextLeagueUnlock;
  RequiredRef<Engine::Object> ImgWhiteOut, LastChapterPanel;
  RequiredRef<Engine::Object> Land;  // The image, and the overlay that darkens it when the heroes appear.
  RequiredRef<Engine::Image> ImgLand;
  RequiredRef<ChapterHeroes> CardPanel;
  FIELDS_WITH_BASE(WindowController, TimeToTapAppears, Title, LandName, LeagueName, TapToContinue, NextLeagueUnlock,
                   ImgWhiteOut, LastChapterPanel, Land, ImgLand, CardPanel)

  using WindowController::Init;
  void Init(const std::any& param) override;

private:
  void ShowLand(int chapter);
  Engine::Coroutine WaitForTouch();
};

// "LeagueTransitionWindow": tells the player that they have reached a higher arena league.
class LeagueTransitionController final : public Lib::Ui::WindowController {
public:
  RequiredRef<Lib::Ui::Comp::CButton> BtnOk;
  RequiredRef<Engine::Image> ImgLeagueIcon;
  RequiredRef<Engine::Label> Subtitle;
  FIELDS_WITH_BASE(WindowController, BtnOk, ImgLeagueIcon, Subtitle)

  void Created() override;
  using WindowController::Init;
  void Init(const std::any& param) override;
};

// A full-screen animation. Disables the scene and UI cameras while it plays, then destroys itself.
class LeagueIntro final : public Engine::Component {
public:
  void Created() override;
  void Destroyed() override;

private:
  Engine::Coroutine WaitForFinish();

  Ref<Engine::Camera> mainCamera;
  Ref<Engine::Object> uiCamera;
};

}  // namespace App::Ui
