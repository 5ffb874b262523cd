#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/core/component_class.h"
#include "ui/event.h"

// Measures the frame rate in important parts of the game.
namespace App::Vis {

// Measures the average frame rate between StartTracking and StopTracking.
class FrameRateMonitor final : public Tracked {
public:
  struct Result {
    float AverageFps = 0;
    float Time = 0;  // In seconds.
    int FrameCount = 0;
  };
  static constexpr float MinimumMeasuredTimeRequired = 5;  // In seconds. Shorter measurements are too inaccurate.

  using Events = std::vector<Lib::Ui::Evt::Types>;
  // Measures once, from one of the `start` events to one of the `stop` events.
  void ListenToEvents(Events start, Events stop, std::function<void(const Result&)> onStopRecord);
  void StartTracking();
  void StopTracking();
  std::optional<Result> MonitorResult;  // The last completed measurement.

private:
  void OnEvent(const Lib::Ui::Evt::Event& event);

  bool started = false;
  double startTime = 0;
  int64_t startFrameCount = 0;
  Events startTrackingEvents, stopTrackingEvents;
  std::function<void(const Result&)> stopRecordAction;
};

// Measures the frame rate in the most demanding sections of the lobby whenever the player opens them.
class UiFrameRateMonitorsController final : public Tracked {
public:
  UiFrameRateMonitorsController();
  // Returns the average frame rate of each section. Leaves out sections that weren't open for long enough.
  std::map<std::string, float> GetFinalizedAverageFpsTimes() const;
  void FinalizeAndSendToAnalytics();  // Also deletes all measurements, to start over.

private:
  void OnEvent(const Lib::Ui::Evt::Event& event);
  std::map<std::string, std::vector<FrameRateMonitor>> monitors;  // The measurements of each section.
};

// Measures the frame rate at regular intervals, to show how it changes.
class FrameMeasure final : public Engine::Component {
public:
  float MeasureInterval = 0.3f;
  FIELDS(MeasureInterval)

  std::vector<float> Fps;
  float AvgFps() const;  // Returns 0 before the first measurement.

  void Created() override;
  void Frame() override;

private:
  double intervalStart = 0;
  int framesInInterval = 0;
};

}  // namespace App::Vis
