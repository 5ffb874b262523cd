#pragma once

#include <string>
#include <vector>

#include "engine/draw/camera.h"
#include "framework/service_locator.h"
#include "ui/event.h"

// How the makers see what players meet with.
namespace App {

// Films of what players do.
class ISmartlookManager {
public:
  virtual ~ISmartlookManager() = default;
  virtual void StartRecordingAfterPayment() = 0;  // Whoever pays is filmed from then on.
};

// Lets the screens of some players be filmed. It is decided once, when the player is known.
class SmartlookManager final : public Kelvar::AServiceManager<ISmartlookManager> {
public:
  bool SmartlookEnabled = false;
  std::string SmartlookApiKey;
  float SmartlookChanceToRecordUser = 0;  // From 0, nobody, to 1.
  FIELDS_WITH_BASE(AServiceManager, SmartlookEnabled, SmartlookApiKey, SmartlookChanceToRecordUser)

  void StartRecordingAfterPayment() override;
  void Frame() override;

private:
  void StartRecording();
  bool isDecided = false;
};

// How near players look at a battle: every second from its start to its end.
class ZoomDataCollector final : public Engine::Component {
public:
  void Created() override { Lib::Ui::Evt::Event::Register<&ZoomDataCollector::OnEvent>(this); }

private:
  void OnEvent(const Lib::Ui::Evt::Event& event);
  void TakeSample();
  void Finish();

  Ref<Engine::Camera> mainCamera;
  float startingZoom = 0;
  std::vector<float> zoomValues;  // As parts of it.
};

// Lets a crash be told to the makers.
class CrashReporterLayer {
public:
  static void Init(const std::string& projectId, const std::string& version, const std::string& userId);  // Once.

private:
  static inline bool initialized = false;
};

}  // namespace App
