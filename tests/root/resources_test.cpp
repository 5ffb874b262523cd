// What the running game gets from its server besides the player: newer texts, pictures.
#include "engine/system/data_folder.h"
#include "res/text_manager.h"
#include "running_game.h"

TEST_F(RunningGame, ShowsTheServersNewTextsAtOnce) {
  OpenLobby();
  Play("expect Shop \"Shop\"");
  std::string table = Host.World.Assets.Read("Texts/Texts_English", ".txt");
  table.replace(table.find("STR_SHOP\nShop"), 13, "STR_SHOP\nStore");
  Engine::DataFolder(Files()).Write("texts/Texts_English.txt", table);
  Host.World.Pause(true);
  Host.World.Pause(false);  // Whoever comes back gets what is new.
  Play("wait 1\nexpect Shop \"Store\"");

  Context().Session->Services.Shell.Restart();
  Host.RunFrames(2);
  WaitForLobby();
  Play("expect Shop \"Store\"");
}
