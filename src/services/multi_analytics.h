#pragma once

#include <vector>

#include "framework/service_locator.h"
#include "services/services.h"

namespace App {

// Forwards every event to several analytics services, in order. Set RegInGlobalManager to false for those services, so
// that they don't replace this one in AGame.
class MultiAnalyticsManager final : public Kelvar::AServiceManager<IAnalytics> {
public:
  std::vector<Ref<IAnalytics>> Implementations;
  FIELDS_WITH_BASE(AServiceManager, Implementations)

  void SessionStart(const std::string& playerId) override { CallAll(&IAnalytics::SessionStart, playerId); }
  void LogEvent(const std::string& name, const Json& parameters) override {
    CallAll(&IAnalytics::LogEvent, name, parameters);
  }
  void SetUserProperty(const std::string& name, const std::string& value) override {
    CallAll(&IAnalytics::SetUserProperty, name, value);
  }
  void SetCurrentScreen(const std::string& screenName, const std::string& screenClass) override {
    std::pair screen(screenName, screenClass);
    if (screen == lastScreen) return;
    lastScreen = screen;
    CallAll(&IAnalytics::SetCurrentScreen, screenName, screenClass);
  }

private:
  void CallAll(auto method, const auto&... arguments) {
    for (const Ref<IAnalytics>& service : Implementations) {
      if (service) ((*service).*method)(arguments...);
    }
  }
  // Used to report a screen only once, even if it is set several times in a row.
  std::pair<std::string, std::string> lastScreen;
};

}  // namespace App
