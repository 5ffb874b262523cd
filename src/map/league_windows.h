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

// From one league to the next: through the portal, past the reward, and what waits on the other side.
namespace App::Ui {

struct FinishChapterParams {  // "FinishLeagueRewardWindow"
  Db::Reward Reward;
  std::string ChestVisual;  // The chest's type.
  std::function<void()> OnWindowClose;
};

// The flight through the portal. On its other side lies the chapter's chest.
class FinishLeagueRewController final : public Lib::Ui::WindowController {
public:
  RequiredRef<AnimationHelpController> Portal;    // Tells by 0 when the light begins, and by 1 when one is through.
  RequiredRef<AnimationHelpController> WhiteOut;  // The light.
  FIELDS_WITH_BASE(WindowController, Portal, WhiteOut)

  using WindowController::Init;
  void Init(const std::any& param) override;

private:
  void OnPortalTransitionEvent(int index);

  FinishChapterParams chapterParams;
};

struct LeagueIntroParam {  // "LeagueIntroWindow"
  std::string LeagueName;
  bool OpenedFromChest = false;  // It comes out of a bright light.
  bool LastChapter = false;      // There is no next one yet.
};

// What the new chapter is called, and whom one can meet there. A tap leads on.
class LeagueIntroWindowController final : public Lib::Ui::WindowController {
public:
  float TimeToTapAppears = 2;
  RequiredRef<Engine::Label> Title, LeagueName, TapToContinue, NextLeagueUnlock;
  RequiredRef<Engine::Object> ImgWhiteOut, LastChapterPanel;
  RequiredRef<ChapterHeroes> CardPanel;
  FIELDS_WITH_BASE(WindowController, TimeToTapAppears, Title, LeagueName, TapToContinue, NextLeagueUnlock, ImgWhiteOut,
                   LastChapterPanel, CardPanel)

  using WindowController::Init;
  void Init(const std::any& param) override;

private:
  Engine::Coroutine WaitForTouch();
};

// The player has climbed to another league of the arena: "LeagueTransitionWindow".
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

// An animation that fills the screen: while it plays, nothing else is drawn. Then it is gone.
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
