#pragma once

#include "engine/canvas/label.h"
#include "engine/canvas/rectangle.h"

namespace App::Ui {

// One summoner's name and health above a battle. What was just lost stays pale for a moment, and then runs after.
class SummonerProfile final : public Engine::Component {
public:
  RequiredRef<Engine::Label> PlayerName;
  RequiredRef<Engine::Rectangle> FillImgTr, FillYellowImgTr;
  Ref<Engine::Object> SegmentsDelimiterTr;  // Where crowns are won.
  Ref<Engine::Object> VipBadge;
  FIELDS(PlayerName, FillImgTr, FillYellowImgTr, SegmentsDelimiterTr, VipBadge)

  void SetHP(float health);  // From 0 to 1.
  void HideBar();
  void SetSegmentsDelimiterActive(bool active);

  void Created() override;
  void Enabled() override;
  void Frame() override;

private:
  float BarWidth() const { return FillImgTr->SizeDelta().x; }
  void UpdateTrailingBar();

  static constexpr float TrailDelay = 0.2f;        // Seconds before it follows...
  static constexpr float SecondsPerUnit = 0.005f;  // ... and how long it takes.
  enum class TrailState { None, Waiting, Moving } trailState = TrailState::None;
  float maxBarWidth = 0;
  float startSizeX = 0, endSizeX = 0;  // From where to where.
  float totalTime = 0;
  double startTime = 0;
};

}  // namespace App::Ui
