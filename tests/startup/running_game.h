/*
 * Connects a real game server, a proxy and the game itself, which runs without a window. The game
 * knows only the proxy's address, so a test can cut its connection while helpers such as SkipHours
 * still reach the server directly. Tests act through short scripts and look into the game through
 * its current UI context. Errors logged along the way are collected and fail the test at its end.
 */
#pragma once

#include <gtest/gtest.h>

#include "../server/running.h"
#include "engine/host/host.h"
#include "engine/host/script.h"
#include "engine/system/http.h"
#include "engine/system/log.h"
#include "engine/system/settings.h"
#include "server/game_server.h"
#include "server/players.h"
#include "server/store.h"
#include "startup/register.h"
#include "startup/root.h"
#include "tcp_proxy.h"
#include "ui/ui_manager.h"

// Runs the whole game on a new device, with a local game server. Each frame is 1/30 s.
class RunningGame : public testing::Test {
public:
  // The members already exist here. Logging is observed first so that errors during the start
  // count too, and the address must be set before the game is registered and begins to run.
  RunningGame() {
    logging = Engine::Logged.Add([this](const std::string& text, const std::string& where, Engine::Severity severity) {
      if (severity >= Engine::Severity::Error) errors += text + "\n  in " + where + "\n";
    });
    Server.Start();
    Root::Start = {.DataFolder = device.Path / "client", .Server = {.Url = Network.Url()}};
    RegisterGame(Host.World);
  }
  ~RunningGame() override {
    // The handler writes to `errors`, so it has to go before that member is destroyed. Whatever is
    // logged during the teardown doesn't count.
    Engine::Logged.Remove(logging);
    EXPECT_EQ(errors, "");
  }

  void Play(std::string_view script) { Engine::Script(Host).Run(script); }
  void Agree() { Play("wait for BtnAgree\nwait 0.5\ntap BtnAgree"); }
  void TakeGift() { Play("wait for PromoRewardWindow\nwait 0.5\ntap BtnOK\nwait 0.5\nexpect no PromoRewardWindow"); }
  void WaitForLobby() { Play("wait for UiSceneMap\nwait 1\nexpect no LoadingWindow"); }
  void OpenLobby() {
    Play("scene Intro");
    Agree();
    WaitForLobby();
    TakeGift();
  }
  // Returns without waiting for the lobby, so that a test can act during the start, for example by
  // reconnecting the network.
  void Restart() {
    Context().Session->Services.Shell.Restart();
    Host.RunFrames(2);
  }

  void SkipHours(int hours) {  // Affects the server immediately, and the player after a restart.
    // Uses the server's own address, so it works even while Network is disconnected. The loop
    // returns once the server has answered.
    Engine::HttpClient http;
    auto call = http.Start({.Url = Server.Url() + "/fault?do=later&with=" + std::to_string(hours)});
    while (!call->IsDone) http.Update();
  }

  // A message from the server to the player, who gets it in the lobby.
  struct Message {
    Usr::Data::InboxMessageTypes Type;
    std::string Payload;
    int Priority = 0;
  };
  // Writes to the server's database and restarts the game, which then loads the messages. Returns
  // the id of the last message, or 0 if there are none. Ids continue from the account's last one:
  // after 7, two messages get 8 and 9, and the result is 9.
  int Send(std::vector<Message> messages) {
    Server::Store store(Files() / "server.db");
    Server::Store::Transaction transaction(store);
    int last = 0;
    Server::UpdateOtherAccount(store, Context().Session->UserKey(), [&](Server::Account& account) {
      for (const Message& message : messages) {
        last = ++account.Profile.Inbox.LastId;
        Json sent = Json::Object(
            {{"inboxId", last}, {"type", int(message.Type)}, {"priority", message.Priority}, {"actionsTaken", 0}});
        sent.Set("payload", Json::Parse(message.Payload));
        account.Profile.Inbox.Messages.emplace(last, Usr::Data::InboxMessageFactory::Create(sent));
      }
    });
    // Must come before the restart, or the game could load the profile without the messages.
    transaction.Commit();
    Restart();
    WaitForLobby();
    return last;
  }

  const std::filesystem::path& Files() const { return device.Path; }
  Lib::Ui::UiContext& Context() { return Lib::Ui::UiManager::Current()->Context; }
  Engine::Settings& Saved() { return *Context().DataSaver; }
  std::string TextOf(std::string_view label) { return Host.World.Find(label)->Get<Engine::Label>()->Text(); }

private:
  // Declared before Server, whose settings use this path and create folders in it while the
  // members are being initialized.
  Folder device;
  std::string Make(const char* folder) const {
    std::filesystem::create_directory(device.Path / folder);
    return device.Path / folder;
  }

public:
  // Port 0 lets the system choose a free port. Network asks for the actual one, so it has to be
  // declared after Server.
  Running<Server::GameServer> Server{Server::Settings{.Port = 0,
                                                      .Data = device.Path / "server.db",
                                                      .World = BINARY_DIR "/content/Data/gamedb.json",
                                                      .Texts = Make("texts"),  // Contains no newer texts.
                                                      .Pictures = Make("pictures"),
                                                      // Skips the battle of the tutorial.
                                                      .FirstMission = "l01_t01_pve01",
                                                      .Tools = "on"}};
  TcpProxy Network{Server->Port()};
  Engine::Host Host{
      {.IsHeadless = true, .HasGraphics = false, .Content = {SOURCE_DIR "/content", BINARY_DIR "/content"}}};

private:
  std::string errors;
  Subscription logging;
};
