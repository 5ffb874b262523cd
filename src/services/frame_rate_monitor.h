#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/core/component_class.h"
#include "ui/event.h"

// How smoothly the game runs where it matters.
namespace App::Vis {

// Measures once at a time, from its start to its stop.
class FrameRateMonitor final : public Tracked {
public:
  struct Result {
    float AverageFps = 0;
    float Time = 0;  // Seconds.
    int FrameCount = 0;
  };
  static constexpr float MinimumMeasuredTimeRequired = 5;  // What took no longer says nothing.

  using Events = std::vector<Lib::Ui::Evt::Types>;
  void ListenToEvents(Events start, Events stop, std::function<void(const Result&)> onStopRecord);  // It measures once.
  void StartTracking();
  void StopTracking();
  std::optional<Result> MonitorResult;  // The last finished one.

private:
  void OnEvent(const Lib::Ui::Evt::Event& event);

  bool started = false;
  double startTime = 0;
  int64_t startFrameCount = 0;
  Events startTrackingEvents, stopTrackingEvents;
  std::function<void(const Result&)> stopRecordAction;
};

// Measures the sections of the lobby that show most, whenever the player is there.
class UiFrameRateMonitorsController final : public Tracked {
public:
  UiFrameRateMonitorsController();
  // By section; those seen for too short are left out.
  std::map<std::string, float> GetFinalizedAverageFpsTimes() const;
  void FinalizeAndSendToAnalytics();  // And begins anew.

private:
  void OnEvent(const Lib::Ui::Evt::Event& event);
  std::map<std::string, std::vector<FrameRateMonitor>> monitors;
};

// The frame rate every now and then, for whoever wants to see how it goes up and down.
class FrameMeasure final : public Engine::Component {
public:
  float MeasureInterval = 0.3f;
  FIELDS(MeasureInterval)

  std::vector<float> Fps;
  float AvgFps() const;  // 0 before the first.

  void Created() override;
  void Frame() override;

private:
  double timer = 0;
  int frames = 0;
};

}  // namespace App::Vis
