#include "engine/system/clock.h"
#include "running_game.h"

// Whenever the network is lost, a message says so. Confirming it continues the game once the network is back.
struct NetworkTest : RunningGame {
  void RestoreNetwork() {
    // As long as there is no network, the message reappears.
    Play("wait for BtnMessageOk\nwait 0.5\ntap BtnMessageOk\nwait for BtnMessageOk\nwait 0.5");
    Network.Reconnect();
    Play("tap BtnMessageOk");
  }
};

TEST_F(NetworkTest, GameRecoversIfOfflineAtStart) {
  Network.Disconnect();
  Play("scene Intro");
  Agree();
  RestoreNetwork();
  WaitForLobby();
}

TEST_F(NetworkTest, GameRecoversFromLossDuringDatabaseDownload) {
  Play("scene Intro\nwait for BtnAgree");
  Context().Session->OnProfileUpdated.Add([this, once = false]() mutable {
    if (!std::exchange(once, true)) Network.Disconnect();
  });
  Agree();
  RestoreNetwork();
  WaitForLobby();
}

TEST_F(NetworkTest, GameRecoversFromLossAfterSignIn) {
  Play("scene Intro\nwait for BtnAgree");
  Context().Session->BootSequence.OnFinished.Add([this] { Network.Disconnect(); });
  Agree();
  RestoreNetwork();
  WaitForLobby();
}

TEST_F(NetworkTest, GameRecoversFromLossInBackground) {
  OpenLobby();
  Host.World.Pause(true);
  Network.Disconnect();
  Host.World.Pause(false);
  RestoreNetwork();
  Play("wait 1\nexpect no BtnMessageOk");
}

// Laptops don't report that they were asleep. The game detects it because its clock has jumped ahead. The clock may be
// corrected once there is a network.
TEST_F(NetworkTest, GameRecoversIfNetworkReturnsLateAfterSleep) {
  constexpr int64_t minute = 60'000;
  OpenLobby();
  int resumed = 0;
  Context().Session->ResumeSequence.OnFinished.Add([&] { resumed++; });
  Network.Disconnect();
  Engine::Clock::ShiftDate(20 * minute);
  Play("wait 3\nexpect no BtnMessageOk");
  Engine::Clock::ShiftDate(-10 * minute);
  Network.Reconnect();
  Play("wait 2\nexpect no BtnMessageOk");
  EXPECT_GT(resumed, 0);
}
