#pragma once

#include <string>
#include <vector>

#include "engine/draw/camera.h"
#include "framework/service_locator.h"
#include "ui/event.h"

// Helps the developers find out what problems players have.
namespace App {

// Records the player's screen.
class ISmartlookManager {
public:
  virtual ~ISmartlookManager() = default;
  virtual void StartRecordingAfterPayment() = 0;  // Call this after a purchase. From then on, the player is recorded.
};

// Records the screens of randomly selected players. Whether to record is decided only once per run of the program, as
// soon as the player is known.
class SmartlookManager final : public Kelvar::AServiceManager<ISmartlookManager> {
public:
  bool SmartlookEnabled = false;
  std::string SmartlookApiKey;
  float SmartlookChanceToRecordUser = 0;  // The probability, from 0 to 1.
  FIELDS_WITH_BASE(AServiceManager, SmartlookEnabled, SmartlookApiKey, SmartlookChanceToRecordUser)

  void StartRecordingAfterPayment() override;
  void Frame() override;

private:
  void StartRecording();
  bool isDecided = false;
};

// Measures the camera's zoom once per second during a battle, to find out how players use it.
class ZoomDataCollector final : public Engine::Component {
public:
  void Created() override { Lib::Ui::Evt::Event::Register<&ZoomDataCollector::OnEvent>(this); }

private:
  void OnEvent(const Lib::Ui::Evt::Event& event);
  void TakeSample();
  void Finish();

  Ref<Engine::Camera> mainCamera;
  float startingZoom = 0;
  std::vector<float> zoomValues;  // Relative to `startingZoom`.
};

// Starts the crash reporter.
class CrashReporterLayer {
public:
  // Only the first call has an effect.
  static void Init(const std::string& projectId, const std::string& version, const std::string& userId);

private:
  static inline bool isInitialized = false;
};

}  // namespace App
