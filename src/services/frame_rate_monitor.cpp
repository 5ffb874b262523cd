/*
 * Measures frame rates over spans of time and in regular samples. A FrameRateMonitor notes the
 * time and the frame number at the start and takes the differences at the stop.
 * UiFrameRateMonitorsController keeps a list of these monitors for each observed lobby section,
 * drives them by UI events and sends the averages to analytics. FrameMeasure works independently
 * and adds a sample to Fps whenever its interval has passed.
 */
#include "services/frame_rate_monitor.h"

#include <algorithm>
#include <numeric>

#include "engine/core/frame_time.h"
#include "engine/system/clock.h"
#include "services/analytics_manager.h"

namespace App::Vis {

using Lib::Ui::Evt::Event;
using Lib::Ui::Evt::Types;

void FrameRateMonitor::ListenToEvents(Events start, Events stop, std::function<void(const Result&)> onStopRecord) {
  startTrackingEvents = std::move(start);
  stopTrackingEvents = std::move(stop);
  stopRecordAction = std::move(onStopRecord);
  // Registered last, because OnEvent reads the lists set above.
  Event::Register<&FrameRateMonitor::OnEvent>(this);
}

// Starting again while a measurement is running discards its beginning and measures from now on.
void FrameRateMonitor::StartTracking() {
  startTime = Engine::Clock::RealSeconds();
  startFrameCount = Engine::Time.Frame;
  started = true;
}

void FrameRateMonitor::StopTracking() {
  // Makes repeated stops harmless: if a section is closed and then a battle starts, the first
  // result stays.
  if (!started) return;
  started = false;
  auto frames = int(Engine::Time.Frame - startFrameCount);
  auto seconds = float(Engine::Clock::RealSeconds() - startTime);
  // 120 frames in 2 seconds give 60. If no time has passed, the average is 0 instead of a division
  // by zero.
  MonitorResult = {.AverageFps = seconds > 0 ? float(frames) / seconds : 0, .Time = seconds, .FrameCount = frames};
  if (stopRecordAction) stopRecordAction(*MonitorResult);
}

void FrameRateMonitor::OnEvent(const Event& event) {
  if (std::ranges::find(startTrackingEvents, event.Type) != startTrackingEvents.end()) return StartTracking();
  if (std::ranges::find(stopTrackingEvents, event.Type) == stopTrackingEvents.end()) return;
  StopTracking();
  Event::Unregister<&FrameRateMonitor::OnEvent>(this);  // Measure only once.
}

UiFrameRateMonitorsController::UiFrameRateMonitorsController()
    : monitors{{"CardsContent", {}}, {"ShopContent", {}}, {"QxArenaContent", {}}} {
  Event::Register<&UiFrameRateMonitorsController::OnEvent>(this);
}

void UiFrameRateMonitorsController::OnEvent(const Event& event) {
  if (event.Type == Types::BattleLoadStarted) {  // Starting a battle closes the open lobby section.
    for (auto& [section, measurements] : monitors) {
      if (!measurements.empty()) measurements.back().StopTracking();
    }
    return;
  }
  auto section = monitors.find(event.Param);
  if (section == monitors.end()) return;
  std::vector<FrameRateMonitor>& measurements = section->second;
  if (event.Type == Types::MainFrameSectionLoaded) {
    // Delete a measurement that was never completed.
    std::erase_if(measurements, [](const FrameRateMonitor& measurement) { return !measurement.MonitorResult; });
    // The running measurement is always the last in its list, which is why stopping only looks at
    // back().
    measurements.emplace_back().StartTracking();
  } else if (event.Type == Types::MainFrameSectionClosed && !measurements.empty()) {
    measurements.back().StopTracking();
  }
}

// Divides all frames by all seconds, so long visits weigh more. 600 frames in 10 seconds and 900
// in 30 give 1500 / 40 = 37.5, not the 45 between 60 and 30.
std::map<std::string, float> UiFrameRateMonitorsController::GetFinalizedAverageFpsTimes() const {
  std::map<std::string, float> averages;
  for (const auto& [section, measurements] : monitors) {
    int frames = 0;
    float seconds = 0;
    for (const FrameRateMonitor& measurement : measurements) {
      const std::optional<FrameRateMonitor::Result>& result = measurement.MonitorResult;
      if (!result || result->Time <= FrameRateMonitor::MinimumMeasuredTimeRequired) continue;
      frames += result->FrameCount;
      seconds += result->Time;
    }
    // A section without usable measurements is left out instead of being reported as 0.
    if (frames > 0) averages[section] = float(frames) / seconds;
  }
  return averages;
}

void UiFrameRateMonitorsController::FinalizeAndSendToAnalytics() {
  AnalyticsManager::Instance().TrackMenuPerformance(GetFinalizedAverageFpsTimes());
  // Clears the lists but keeps the keys, because OnEvent ignores sections that aren't in the map.
  for (auto& [section, measurements] : monitors) measurements.clear();
}

void FrameMeasure::Created() { intervalStart = Engine::Time.Now; }

void FrameMeasure::Frame() {
  framesInInterval++;
  double elapsed = Engine::Time.Now - intervalStart;
  if (elapsed < double(MeasureInterval)) return;
  // Divides by the time that really passed, which can be longer than the interval: 33 frames in
  // 1.1 seconds give 30.
  Fps.push_back(float(framesInInterval / elapsed));
  intervalStart = Engine::Time.Now;
  framesInInterval = 0;
}

float FrameMeasure::AvgFps() const {
  // The samples count equally. The start value 0.0f makes accumulate add floats; an int would cut
  // off the fractions.
  return Fps.empty() ? 0 : std::accumulate(Fps.begin(), Fps.end(), 0.0f) / float(Fps.size());
}

}  // namespace App::Vis
