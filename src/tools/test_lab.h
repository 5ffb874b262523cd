#pragma once

#include <string>

#include "engine/core/component.h"

namespace App {

// A service that tests new versions of the game on many phones. Its implementation has to be registered in AGame.
class ITestLabManager {
public:
  virtual ~ITestLabManager() = default;
  virtual bool IsTesting() const = 0;      // True if the service started the program to run a test.
  virtual int ScenarioNumber() const = 0;  // The number of that test.
  virtual void LogToResults(const std::string& line) = 0;
  virtual void NotifyHarnessTestIsComplete() = 0;
};

// Reports to the test lab how long the game takes to start. Belongs to the same object as the scenario, whose last step
// is "TestLabScenarioFinished".
class TestLab final : public Engine::Component {
public:
  static constexpr int BootTimeTest = 1;

  // Reports how long startup took. Throws an Error in any test but BootTimeTest. Does nothing outside the test lab.
  void ScenarioFinished();
};

}  // namespace App
