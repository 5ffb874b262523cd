#include "services/diagnostics.h"

#include <cmath>
#include <numeric>

#include "engine/core/coroutine.h"
#include "engine/core/random.h"
#include "engine/core/world.h"
#include "services/analytics_manager.h"
#include "services/services.h"
#include "ui/ui_manager.h"

namespace App {

using Lib::Ui::UiManager;
using Lib::Ui::Evt::Types;

constexpr auto IsRecordedKey = "SmartlookTrackEnabled";  // Stored until the program ends.

void SmartlookManager::Frame() {
  Ref<UiManager> ui = UiManager::Current();
  if (isDecided || !ui || !ui->Context.User) return;
  isDecided = true;
  PersistentData& persistentData = *ui->Context.PersistentData;
  if (persistentData.Has(IsRecordedKey)) return;  // Already decided before the game was restarted.
  bool isChosen = SmartlookEnabled && Engine::Random.Float(0, 1) < SmartlookChanceToRecordUser;
  persistentData.PushData(IsRecordedKey, isChosen);
  if (isChosen) StartRecording();
}

void SmartlookManager::StartRecording() {
  if (auto recorder = Kelvar::AGame::Service<IScreenRecorder>()) {
    constexpr int framesPerSecond = 2;
    recorder->StartRecording(SmartlookApiKey, framesPerSecond);
  }
}

void SmartlookManager::StartRecordingAfterPayment() {
  if (auto recorder = Kelvar::AGame::Service<IScreenRecorder>()) recorder->TrackEvent("purchase");
  if (Ref<UiManager> ui = UiManager::Current()) ui->Context.PersistentData->PushData(IsRecordedKey, true);
  StartRecording();
}

void ZoomDataCollector::OnEvent(const Lib::Ui::Evt::Event& event) {
  if (event.Type == Types::BattleIntroFinished) {
    Ref<Engine::Object> cameraObject = Engine::World::Current().FindTagged("MainCamera");
    mainCamera = cameraObject ? cameraObject->Get<Engine::Camera>() : nullptr;
    if (mainCamera && zoomValues.empty()) TakeSample();  // TakeSample then repeats itself every second.
  } else if (event.Type == Types::BattleFinished || event.Type == Types::BattleQuit) {
    Finish();
  }
}

void ZoomDataCollector::TakeSample() {
  if (!mainCamera) return;
  if (zoomValues.empty()) startingZoom = mainCamera->Size;
  zoomValues.push_back(mainCamera->Size / startingZoom);
  constexpr float interval = 1;  // In seconds.
  Engine::CallLater(this, interval, [this] { TakeSample(); });
}

void ZoomDataCollector::Finish() {
  Lib::Ui::Evt::Event::Unregister<&ZoomDataCollector::OnEvent>(this);
  Engine::CancelCalls(*this);
  auto count = float(zoomValues.size());
  if (count <= 3) return;  // The battle was too short for a meaningful result.
  float mean = std::reduce(zoomValues.begin(), zoomValues.end()) / count;
  float squaredDeviations = 0;
  for (float zoom : zoomValues) squaredDeviations += (zoom - mean) * (zoom - mean);
  AnalyticsManager::Instance().TrackZoomData(mean, std::sqrt(squaredDeviations / count));
}

void CrashReporterLayer::Init(const std::string& projectId, const std::string& version, const std::string& userId) {
  if (std::exchange(isInitialized, true)) return;
  if (auto reporter = Kelvar::AGame::Service<ICrashReporter>()) reporter->Start(projectId, version, userId);
}

}  // namespace App
