#pragma once

#include <string>

#include "engine/core/component.h"

namespace App {

// A house full of phones on which new versions of the game try themselves. Whoever brings it registers it in AGame.
class ITestLabManager {
public:
  virtual ~ITestLabManager() = default;
  virtual bool IsTesting() const = 0;      // The program was started for one of its tests...
  virtual int ScenarioNumber() const = 0;  // ... and this is which.
  virtual void LogToResults(const std::string& line) = 0;
  virtual void NotifyHarnessTestIsComplete() = 0;
};

// Tells that house how long the game takes to start. It lies beside the scenario whose last step is
// "TestLabScenarioFinished".
class TestLab final : public Engine::Component {
public:
  static constexpr int BootTimeTest = 1;

  void ScenarioFinished();  // An Error in any other test. Outside of that house it does nothing.
};

}  // namespace App
