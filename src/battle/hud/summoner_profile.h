#pragma once

#include "engine/canvas/label.h"
#include "engine/canvas/rectangle.h"

namespace App::Ui {

// Shows a summoner's name and health. Lost health stays visible in yellow for a moment before the bar shrinks.
class SummonerProfile final : public Engine::Component {
public:
  RequiredRef<Engine::Label> PlayerName;
  RequiredRef<Engine::Rectangle> FillImgTr, FillYellowImgTr;
  Ref<Engine::Object> SegmentsDelimiterTr;  // Marks the points on the bar where the opponent wins a crown.
  Ref<Engine::Object> VipBadge;
  FIELDS(PlayerName, FillImgTr, FillYellowImgTr, SegmentsDelimiterTr, VipBadge)

  void SetHP(float health);  // Between 0 and 1.
  void HideBar();
  void SetSegmentsDelimiterActive(bool active);

  void Created() override;
  void Enabled() override;
  void Frame() override;

private:
  float BarWidth() const { return FillImgTr->SizeDelta().x; }
  void UpdateTrailingBar();

  static constexpr float TrailDelay = 0.2f;        // Seconds until the yellow bar begins to shrink.
  static constexpr float SecondsPerUnit = 0.005f;  // How long the yellow bar takes to shrink by one unit.
  enum class TrailState { None, Waiting, Moving } trailState = TrailState::None;
  float maxBarWidth = 0;
  float startSizeX = 0, endSizeX = 0;  // The widths of the yellow bar before and after it shrinks.
  float totalTime = 0;                 // How long the yellow bar takes to shrink, in seconds.
  double startTime = 0;
};

}  // namespace App::Ui
