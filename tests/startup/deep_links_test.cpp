#include "startup/deep_links.h"

#include "engine/system/device.h"
#include "running_game.h"
#include "ui/main_frame.h"

using namespace App;

using DeepLinksTest = RunningGame;

TEST_F(DeepLinksTest, LinksOpenScreensAndUrls) {
  OpenLobby();
  AppDeepLinker& links = *Context().DeepLinker;
  auto frame = Context().UiManager->GetController<Lib::Ui::MainFrameController>();
  links.LinkTo("vyx://openoptions");
  EXPECT_EQ(frame->GetActiveButtonId(), "Options");
  links.LinkTo("vyx://openherodetail?HeroId=Dragon1");
  Play("wait 0.5\nexpect CardInfoWindow\ntap BtnClose\nwait 0.5");
  EXPECT_THROW(links.LinkTo("vyx://openurl"), Error);

  std::string opened;
  Engine::Device.OpenUrl = [&](const std::string& address) { opened = address; };
  DeepLink::ResolveFacebookApplink(
      links, "vyx://openurl?target_url=https%3A%2F%2Fa.example%2F%3Furl%3Dhttps%253A%252F%252Fb.example%252Fa%2Bb");
  EXPECT_EQ(opened, "https://b.example/a b");
  DeepLink::ResolveFacebookApplink(links, "https://a.example/?url=x");
  EXPECT_EQ(opened, "https://b.example/a b");
  Engine::Device = {};
}
