#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "base/color.h"
#include "battle/view/battle_cam.h"
#include "battle/view/mission_env_param.h"
#include "battle/view/touch.h"
#include "engine/core/component.h"

namespace Lib::Act {
class ActivityManager;
}

namespace App::Vis {

class BattleEnvHandler;
class EnvEffect;
class EnvFlyThrough;
class Visual;
struct Context;
struct CutSceneContext;

// The environment of a battle: the size of the field and the positions on it, the camera, touch input and the scenery.
// Part of the templates in the subfolders of Prefabs/Battle/Env/Env_prefabs.
class BattleEnv final : public Engine::Component {
public:
  BattleEnv();
  ~BattleEnv() override;

  // The settings that depend on the battle.
  struct Params {
    std::string EnvToLoad;
    float LevelLength = 0;
    float CameraX = 0;
    bool UseCustomCameraRange = false;
    float CameraRange = 0;
    bool OverrideCameraX = false;
    bool RunBossCutScene = false;
    Db::CameraStartPosition CameraStartPosition = {};
    void ApplyMissionParam(const MissionEnvParam::Param& param, bool useBossIntro);
  };

  // `reinit` is true if this environment has been kept from the previous battle.
  void Init(const Params& param, Context& context, bool reinit);
  void SetInitialView();  // Introduces a new boss, or moves the camera to its initial position.

  // The lane is a band around PathY. Offset 0 is its far edge, and 1 its near edge.
  float PathY() const;
  float CharacterY() const;  // The Y coordinate of the summoners' feet.
  float PosYToOffset01(float y) const { return (PathY() + (YRandomShift * 0.5f) - y) / YRandomShift; }
  float Offset01ToPosY(float offset) const { return PathY() + (YRandomShift * (0.5f - offset)); }

  bool IsSwipeAllowed() const { return CanSwipe; }
  void SetCanSwipe(bool allowed);
  void SetCanZoom(bool allowed);
  void OnSummonerDestroyed(Visual& unit);
  void RunBenchmark(const EnvFlyThrough& flyThrough, float seconds, std::function<void()> onFinished);

  std::string Name;        // The name of its template file.
  float YRandomShift = 1;  // The distance between the far and the near edge of the lane.
  float LevelLength = 0;
  Color GroundTouchColor;      // Tints effects that have UseEnvColor set. Currently, there are none.
  Color Light = {1, 1, 1, 1};  // The colour of the highlights on the summoners' outlines.
  Ref<MissionEnvParam> MissionSceneParams;

  // Available after Init.
  std::unique_ptr<BattleCam> BattleCamera;
  std::unique_ptr<Vis::TouchManager> TouchManager;
  std::unique_ptr<Lib::Act::ActivityManager> CutSceneActivityManager;  // Runs all cut scenes of the battle.
  std::unique_ptr<Vis::CutSceneContext> CutSceneContext;

  void Frame() override;
  void Destroyed() override;
  void DeclareRequirements(Engine::TemplateRequirements& needs) const override;

  FIELDS(YRandomShift, GroundTouchColor, Light, MissionSceneParams, LeftSummonerSpace, RightSummonerSpace, MaxZoom,
         CanSwipe, CanZoom, LeftObj, RightObj, PathYTransform, CharYTopTransform, ZoomLineTransform, HorizonTransform)

private:
  void FindCameras();
  void ListenToTouches();
  void PlaceScenery();
  void StretchForeground();
  void MakeSpaceForSummoners();

  float LeftSummonerSpace = 0;  // How far the view can extend beyond the ends of the field.
  float RightSummonerSpace = 0;
  float MaxZoom = 4.46f;  // The zoom of the closest view.
  bool CanSwipe = true;
  bool CanZoom = false;
  Ref<Engine::Object> LeftObj, RightObj;  // The ends of the field.
  Ref<Engine::Object> PathYTransform, CharYTopTransform, ZoomLineTransform, HorizonTransform;

  Params parameters;
  std::unique_ptr<CameraController> cameraController;
  std::unique_ptr<BattleEnvHandler> touchHandler;
  bool isInitialized = false;
  Color previousLight;  // The light in menus, which is restored after the battle.
};

}  // namespace App::Vis
