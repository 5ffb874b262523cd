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

// The place in which a battle is fought: how long the field is and where on it bodies stand, the camera above it, the
// fingers on it, and the scenery around. It stands on the root of a template below Prefabs/Battle/Env/Env_prefabs.
class BattleEnv final : public Engine::Component {
public:
  BattleEnv();
  ~BattleEnv() override;

  // What a battle asks of its place.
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

  void Init(const Params& param, Context& context, bool reinit);  // With reinit the last battle was fought here, too.
  void SetInitialView();  // The battle begins: a boss shows himself, or the camera comes to its place.

  // The lane is a band around PathY. On it an offset of 0 is the far edge, and 1 the near one.
  float PathY() const;
  float CharacterY() const;  // Where summoners stand.
  float PosYToOffset01(float y) const { return (PathY() + (YRandomShift * 0.5f) - y) / YRandomShift; }
  float Offset01ToPosY(float offset) const { return PathY() + (YRandomShift * (0.5f - offset)); }

  bool IsSwipeAllowed() const { return CanSwipe; }
  void SetCanSwipe(bool allowed);
  void SetCanZoom(bool allowed);
  void OnSummonerDestroyed(Visual& unit);
  void RunBenchmark(const EnvFlyThrough& flyThrough, float seconds, std::function<void()> onFinished);

  std::string Name;        // Its template's. A battle in the same place keeps it.
  float YRandomShift = 1;  // How high the band is.
  float LevelLength = 0;
  Color GroundTouchColor;      // Of dust and splashes.
  Color Light = {1, 1, 1, 1};  // On the edges of all who fight here.
  Ref<MissionEnvParam> MissionSceneParams;

  std::unique_ptr<BattleCam> BattleCamera;  // These are there from Init on.
  std::unique_ptr<Vis::TouchManager> TouchManager;
  std::unique_ptr<Lib::Act::ActivityManager> CutSceneActivityManager;  // All scenes of the battle run on it.
  std::unique_ptr<Vis::CutSceneContext> CutSceneContext;               // What these scenes need.

  void Frame() override;
  void Destroyed() override;
  void DeclareRequirements(Engine::TemplateRequirements& needs) const override;

  FIELDS(YRandomShift, GroundTouchColor, Light, MissionSceneParams, LeftSummonerSpace, RightSummonerSpace, MaxZoom,
         CanSwipe, CanZoom, LeftObj, RightObj, PathYTransform, CharYTopTransform, ZoomLineTransform, HorizonTransform)

private:
  void FindCameras();
  void PlaceScenery();
  void StretchForeground();
  void MakeSpaceForSummoners();

  float LeftSummonerSpace = 0;  // How far one sees beyond the ends of the field.
  float RightSummonerSpace = 0;
  float MaxZoom = 4.46f;  // The closest view.
  bool CanSwipe = true;
  bool CanZoom = false;
  Ref<Engine::Object> LeftObj, RightObj;  // The ends of the field.
  Ref<Engine::Object> PathYTransform, CharYTopTransform, ZoomLineTransform, HorizonTransform;

  Params parameters;
  std::unique_ptr<CameraController> cameraController;
  std::unique_ptr<BattleEnvHandler> handler;
  bool isInitialized = false;
  Color lightBefore;  // Of menus.
};

}  // namespace App::Vis
