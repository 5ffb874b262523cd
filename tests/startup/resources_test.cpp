// Tests what the running game downloads besides the player's profile: newer texts and images.
#include "engine/draw/pixels.h"
#include "engine/system/data_folder.h"
#include "inbox/banner.h"
#include "res/async_resource_factory.h"
#include "res/localizator.h"
#include "res/sound_manager.h"
#include "res/text_manager.h"
#include "running_game.h"

using ResourcesTest = RunningGame;

TEST_F(ResourcesTest, NewServerTextsAppearImmediately) {
  OpenLobby();
  Play("expect Shop \"Shop\"");
  // Starts from the table that ships with the game, so that the newer one differs in a single
  // text. The 13 characters replaced are STR_SHOP, the line break and Shop.
  std::string table = Host.World.Assets.Read("Texts/Texts_English", ".txt");
  table.replace(table.find("STR_SHOP\nShop"), 13, "STR_SHOP\nStore");
  // The server reads its texts from this folder.
  Engine::DataFolder(Files()).Write("texts/Texts_English.txt", table);
  Host.World.Pause(true);
  Host.World.Pause(false);  // New texts are loaded when the player returns to the game.
  Play("wait 1\nexpect Shop \"Store\"");

  Engine::Run(Root::Current(), Context().Localizator->ChangeLanguage("German"));
  Play("expect Shop \"Laden\"\nexpect Hud/XPPanel/LblName \"Du\"");
  // The chosen language must have been saved, since nothing sets it again after the restart.
  Restart();
  WaitForLobby();
  Play("expect Shop \"Laden\"");
}

TEST_F(ResourcesTest, BannersAreDownloadedOnceForEachLanguageAndUpdate) {
  Host.World.Assets.AddText("Prefabs/Banner.json", R"({
    "image": "", "Banner": {"Loader": "."}, "LocalizedSpriteLoader": {"Downloader": "."}, "LocalizedDataDownloader": {}})");
  Engine::DataFolder files(Files());
  Engine::Pixels red(1, 1);
  red.Data = {255, 0, 0, 255};
  // There is just a default image. The client stores it under the language it asked for, as
  // b_English.png.
  files.Write("pictures/Messages/b_default.png", Engine::EncodePng(red));
  auto show = [&] {
    std::string said;
    auto banner = Engine::Instantiate(Host.World.Templates.Load("Prefabs/Banner"))->Get<Ui::Banner>();
    banner->Show(
        "Messages", "b.png", [&] { said = "shown"; }, [&] { said = "failed"; });
    // Runs frames until one of the callbacks has been called, for 10 s at most. If neither is, the
    // result is empty and matches none of the expectations.
    for (int i = 0; i < 100 && said.empty(); i++) Play("wait 0.1");
    return said;
  };
  OpenLobby();
  EXPECT_EQ(show(), "shown");
  EXPECT_TRUE(files.Read("client/Images/b_English.png"));
  EXPECT_TRUE(files.Read("client/PngCache.txt")->starts_with(R"({"b_English.png":{"Timestamp":)"));

  // From here on, an image that is shown can only come from the client's own copy.
  files.Delete("pictures/Messages/b_default.png");
  Restart();
  WaitForLobby();
  EXPECT_EQ(show(), "shown");
  Engine::Run(Root::Current(), Context().Localizator->ChangeLanguage("German"));
  // There is no copy for German, and the server has nothing left to offer. The English copy must
  // survive the change of language.
  EXPECT_EQ(show(), "failed");
  Engine::Run(Root::Current(), Context().Localizator->ChangeLanguage("English"));
  EXPECT_EQ(show(), "shown");

  // A start with a different commit makes the client discard its copies. As the server's image is
  // gone, the banner can't be shown any more.
  Root::Start.Commit = "next";
  Restart();
  WaitForLobby();
  EXPECT_EQ(show(), "failed");
  EXPECT_FALSE(files.Read("client/Images/b_English.png"));
}

TEST_F(ResourcesTest, AllCardsHavePortraits) {
  OpenLobby();
  AsyncResourceFactory& factory = *Context().AsyncFactory;
  Ref<Engine::Image> image = Engine::Object::New("Portrait")->Add<Engine::Image>();
  auto show = [&](const std::string& card, int stars) {
    Engine::Run(&factory, factory.GetCardPortrait(
                              card, stars, [&](auto sprite) { image->SetSprite(sprite); }, image));
    // Waits up to 60 frames, or 2 s, for the image to be switched on.
    for (int i = 0; i < 60 && !image->IsEnabled(); i++) Host.RunFrames(1);
    // Cuts off the folder, which takes up the first 22 characters of the path.
    return image->GetSprite() ? image->GetSprite()->Path.substr(22) : "";
  };
  // A Knight1 with three stars still uses the picture that ends in 1.
  EXPECT_EQ(show("Knight1", 3), "img_Knight1_1");
  EXPECT_EQ(image->Color.a, 0);  // The server has enabled fade-ins for images.
  Play("wait 0.2");
  EXPECT_EQ(image->Color.a, 1);
  // An unknown card gets a placeholder instead of an error. Because its name differs, the loop
  // below also fails for a card whose portrait is missing.
  EXPECT_EQ(show("Nobody", 3), "img_Placeholder1");
  for (const auto& [id, card] : Context().Session->Data->Units) EXPECT_EQ(show(id, 1), "img_" + id + "_1");
}

TEST_F(ResourcesTest, LobbyPlaysMusicUnlessDisabled) {
  OpenLobby();
  // Mixes a stretch of sound as the speakers would play it. A single sample other than 0 is
  // enough.
  auto isAudible = [&] {
    std::vector<float> samples(88200);
    Engine::Speakers.Mix(samples);
    return std::ranges::any_of(samples, [](float value) { return value != 0; });
  };
  EXPECT_EQ(Context().SoundManager->MusicSource->Clip()->Name(), "Menu");
  EXPECT_TRUE(isAudible());
  for (const char* kind : {"MusicEnabled", "SfxEnabled"}) Saved().Save(kind, false);
  Restart();
  EXPECT_FALSE(isAudible());
  WaitForLobby();
  // The music is still selected, just not heard, so this can't pass merely because no clip was
  // chosen.
  EXPECT_EQ(Context().SoundManager->MusicSource->Clip()->Name(), "Menu");
  EXPECT_FALSE(isAudible());
}
