/*
 * Plays the whole game from the intro to the lobby and checks what survives consent, a restart, a
 * reset and a lost reply. The scenes are driven by short scripts passed to `Play`, while saved
 * settings and the player are read directly from the game's context. A restart takes effect over
 * the next frames, so the tests run frames or wait for the loading window before they wait for the
 * lobby again.
 */
#include "running_game.h"

#include "engine/system/settings.h"
#include "kit/ui_message_box.h"
#include "net/net_actions.h"
#include "ui/main_frame.h"
#include "ui/reset_callback.h"

namespace {

std::string Section(RunningGame& game) {
  auto frame = game.Context().UiManager->GetController<Lib::Ui::MainFrameController>();
  return frame->GetMiddleContent() ? frame->GetMiddleContent()->Name() : "";
}

}  // namespace

TEST_F(RunningGame, AsksForConsentOnceAndOpensTheLobby) {
  // The extra two seconds give the game time to go on without consent, which the checks below rule
  // out.
  Play("scene Intro\nwait for BtnAgree\nwait 2");
  Engine::Settings& saved = *Context().DataSaver;
  EXPECT_FALSE(saved.HasKey("GdprAgreed"));
  EXPECT_FALSE(Context().User);

  Play("tap BtnAgree");
  EXPECT_EQ(saved.GetInt("GdprAgreed"), 1);
  EXPECT_EQ(saved.GetInt("Gdpr2Agreed"), 1);
  EXPECT_EQ(saved.GetString("GdprTimestamp").size(), 13u);
  WaitForLobby();
  EXPECT_EQ(Section(*this), "LandingContent");
  Play("expect no LoadingWindow");

  Context().Session->Services.Shell.Restart();
  Play("wait for LoadingWindow\nwait 0.2\nexpect no GDPRWindow");
  WaitForLobby();
}

// Nothing may be left over from the old game.
TEST_F(RunningGame, RestartsAgainAndAgain) {
  OpenLobby();
  std::vector<size_t> objects;
  for (int i = 0; i < 10; i++) {
    Context().Session->Services.Shell.Restart();
    Host.RunFrames(2);
    WaitForLobby();
    // Counts the living copies of all templates. The first count is taken after a restart too, so
    // `front` and `back` compare like with like, nine restarts apart.
    size_t count = 0;
    for (const auto& [path, living] : Host.World.Templates.LiveCopies()) count += size_t(living);
    objects.push_back(count);
    EXPECT_EQ(Host.World.GetAll<Root>().size(), 1u);
  }
  EXPECT_EQ(objects.front(), objects.back());
}

TEST_F(RunningGame, ForgetsThePlayer) {
  OpenLobby();
  Engine::Settings& saved = *Context().DataSaver;
  saved.Save("seenQuests", "q1");
  ResetCallback::Do(Context());
  for (const char* key : {"GdprAgreed", "seenQuests", "sessionKey", "lastResponseId", "lastBatch"}) EXPECT_FALSE(saved.HasKey(key)) << key;
  for (const char* key : {"SfxEnabled", "Locale", "worldVersion"}) EXPECT_TRUE(saved.HasKey(key)) << key;
  // The player object still exists after the reset, so the old ID can be read until the restart.
  std::string id = Context().User->Profile.Id;

  Context().Session->Services.Shell.Restart();
  Host.RunFrames(2);
  Agree();
  WaitForLobby();
  EXPECT_NE(Context().User->Profile.Id, id);
}

// The box that tells of a lost reply holds the way to send it again: it may wait, but not get lost.
TEST_F(RunningGame, ALostReplyIsAskedForAgainAfterTheMessageBefore) {
  OpenLobby();
  Engine::Http http;
  // Tells the server to spoil its reply to the next purchase of coins. The purchase itself still
  // takes place.
  auto fault = http.Start({.Url = Server.Url() + "/fault?do=html&action=buy_coins"});
  while (!fault->IsDone) http.Update();
  int answers = 0, coins = Context().User->Profile.SoftCurrency;
  Ui::UiMessageBox::OpenMessage("Still locked", "Win mission 3.");
  Context().User->Actions->BuyCoins(200, [&](auto&) { answers++; });
  // The box about the lost reply waits behind "Still locked". After the first tap an OK button is
  // still there, but with another text.
  Play("wait 1\nexpect LblMessage \"Win mission 3.\"\ntap BtnMessageOk\nwait 1\nexpect BtnMessageOk\nexpect no \"Win mission 3.\"");
  EXPECT_EQ(answers, 0);
  Play("tap BtnMessageOk\nwait 1\nexpect no BtnMessageOk");
  EXPECT_EQ(answers, 1);
  EXPECT_EQ(Context().User->Profile.SoftCurrency, coins + 200);  // Once, though it was sent twice.
}
