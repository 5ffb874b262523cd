/*
 * Sends the time the boot took to the test lab and then ends the lab's test, provided that the lab
 * started the program for this very test.
 */
#include "tools/test_lab.h"

#include <fmt/format.h>

#include "engine/system/clock.h"
#include "framework/service_locator.h"

namespace App {

void TestLab::ScenarioFinished() {
  Ref<ITestLabManager> lab = Kelvar::AGame::Service<ITestLabManager>();
  if (!lab || !lab->IsTesting()) return;
  if (int number = lab->ScenarioNumber(); number != BootTimeTest) {
    throw Error(
        fmt::format("The test lab is running test {}, but this scenario is for test {}.", number, BootTimeTest));
  }
  lab->LogToResults(fmt::format("Boot finished: {}\n", Engine::Clock::RealSeconds()));
  lab->NotifyHarnessTestIsComplete();
}

}  // namespace App
