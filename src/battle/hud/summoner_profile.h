#pragma once

#include "engine/canvas/label.h"
#include "engine/canvas/rectangle.h"

namespace App::Ui {

// Shows the name and health of one summoner. Lost health stays visible in another colour for a moment before the bar
// shrinks.
class SummonerProfile final : public Engine::Component {
public:
  RequiredRef<Engine::Label> PlayerName;
  RequiredRef<Engine::Rectangle> FillImgTr, FillYellowImgTr;
  Ref<Engine::Object> SegmentsDelimiterTr;  // Marks where on the bar the opponent wins a crown.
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

  static constexpr float TrailDelay = 0.2f;        // Seconds until the second bar begins to shrink.
  static constexpr float SecondsPerUnit = 0.005f;  // How long the second bar takes to shrink by one unit.
  enum class TrailState { None, Waiting, Moving } trailState = TrailState::None;
  float maxBarWidth = 0;
  float startSizeX = 0, endSizeX = 0;  // The widths of the second bar before and after it shrinks.
  float totalTime = 0;                 // How long the second bar takes to shrink, in seconds.
  double startTime = 0;
};

}  // namespace App::Ui
