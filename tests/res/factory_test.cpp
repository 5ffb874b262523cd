/*
 * Checks which sprites and templates the factory tries, in which order, and what it delivers if
 * they don't exist. FactoryTest installs a sprite loader that notes each requested name and finds
 * just the paths in `existingSprites`, so a test can read the chain of fallbacks from `requested`.
 * Time is manual: a load takes no time unless a test advances the clock, which decides whether a
 * request finishes at once or in a later frame.
 */
#include "base/text.h"
#include "engine/canvas/register.h"
#include "engine/draw/register.h"
#include "engine/draw/texture.h"
#include "engine/system/clock.h"
#include "game.h"
#include "res/async_resource_factory.h"
#include "res/fader.h"

using App::AsyncResourceFactory;
using Engine::Image;
using Engine::Object;
using Sprite = Ref<const Engine::Sprite>;

namespace {

// Stands in for the figures of a unit. Templates set `Body` by name through FIELDS, and the tag
// "dressed" proves that the factory called PrepareFigure() on the new object.
struct Figures final : Engine::Component, App::FigurePrototype {
  Ref<Object> Body;
  FIELDS(Body)
  Ref<Object> GetBattleVisual(int) const override { return Body; }
  void PrepareFigure(Object& figure) const override { figure.Tag = "dressed"; }
};

struct FactoryTest : ResourceTest {
  FactoryTest() {
    Engine::Clock::UseManualTime(0);
    // Classes have to be known before a test creates templates that name them in JSON.
    world.Classes.Add<Figures>();
    Engine::RegisterDraw(world);
    Engine::RegisterCanvas(world);
    world.Assets.AddLoader<Engine::Sprite>([this](const std::string& path) -> std::unique_ptr<Engine::Sprite> {
      requested.push_back(path.substr(path.rfind('/') + 1));
      // Null means that the sprite doesn't exist, which makes the factory try its next choice.
      return existingSprites.contains(path) ? std::make_unique<Engine::Sprite>() : nullptr;
    });
    factory = Object::New("AsyncFactory")->Add<AsyncResourceFactory>();
    factory->Experimentation = &features;
    image = Object::New("Icon")->Add<Image>();
  }
  // Other tests need the system clock again.
  ~FactoryTest() { Engine::Clock::UseSystemTime(); }
  // Forgets earlier requests, so that `requested` shows the fallbacks of this portrait alone. The
  // clock stands still, so the whole chain runs within this call.
  void LoadPortrait(int stars, const std::string& id = "Knight") {
    requested.clear();
    Engine::Run(factory, factory->GetCardPortrait(
                             id, stars, [this](Sprite sprite) { image->SetSprite(sprite); }, image));
  }
  std::string RequestedNames() const { return Extensions::JoinToString(requested); }

  std::set<std::string> existingSprites;  // The paths of all existing sprites.
  std::vector<std::string> requested;
  App::Experimentation features;
  Ref<AsyncResourceFactory> factory;
  Ref<Image> image;
};

}  // namespace

TEST_F(FactoryTest, PortraitFallsBackToOtherStars) {
  existingSprites = {"Sprites/CardPortraits/img_Knight_1", "Sprites/CardPortraits/img_Placeholder1"};
  LoadPortrait(3);
  // Tries the requested stars, then higher ones up to 5, and then starts again at 1.
  EXPECT_EQ(RequestedNames(), "img_Knight_3 img_Knight_4 img_Knight_5 img_Knight_1");
  EXPECT_EQ(image->GetSprite()->Path, "Sprites/CardPortraits/img_Knight_1");
  EXPECT_TRUE(image->IsEnabled());

  // 7 is limited to 5, so the search starts there and goes on with 1 to 4. The placeholder comes
  // last.
  LoadPortrait(7, "Witch");
  EXPECT_EQ(RequestedNames(), "img_Witch_5 img_Witch_1 img_Witch_2 img_Witch_3 img_Witch_4 img_Placeholder1");
  EXPECT_EQ(image->GetSprite()->Path, "Sprites/CardPortraits/img_Placeholder1");
  LoadPortrait(4, "Freeze1");
  // For this name the search starts at 1, although 4 stars were requested.
  EXPECT_EQ(requested[0], "img_Freeze1_1");

  existingSprites.clear();
  // Without even a placeholder, the callback still runs, but with null, and the image is switched
  // off. The last argument selects the square variant.
  Engine::Run(factory, factory->GetCardPortrait(
                           "Ghost", 1, [](Sprite sprite) { EXPECT_FALSE(sprite); }, image, true));
  EXPECT_EQ(requested.back(), "img_Placeholder1_square");
  EXPECT_FALSE(image->IsEnabled());
}

TEST_F(FactoryTest, FadesInImagesIfFeatureIsOn) {
  existingSprites = {"Sprites/CardPortraits/img_Knight_1"};
  LoadPortrait(1);
  EXPECT_EQ(image->Color.a, 1);
  features.Data.Set("sprites_fade", true);
  LoadPortrait(1);
  EXPECT_EQ(image->Color.a, 0);
  Frames(1, 0.075);
  // Half visible after 0.075 seconds, so a fade takes 0.15. The three frames below last 0.225
  // seconds, enough for the restarted fade.
  EXPECT_NEAR(image->Color.a, 0.5f, 0.01f);
  LoadPortrait(1);  // The new fade starts from the beginning, and the old one doesn't end it early.
  Frames(3, 0.075);
  EXPECT_EQ(image->Color.a, 1);
  // The fader removes itself when it has finished.
  EXPECT_FALSE(image->Get<Lib::Ui::Fader>());
}

// After a slow load, there is no time left in this frame. The next sprites are loaded later, one after the other.
TEST_F(FactoryTest, ImagesShowLatestRequest) {
  existingSprites = {"Sprites/Items/gem", "Sprites/Items/coin", "slow"};
  for (double frame : {0.1, 0.25}) {  // In a long frame, the second request finishes before the first one.
    std::string loaded;
    // Notes the last letter of each sprite, "m" for gem and "n" for coin, or "-" if there is none.
    auto note = [&](Sprite sprite) { loaded += sprite ? sprite->Path.back() : '-'; };
    // Starts with a fresh time budget, which the slow texture below then uses up.
    Engine::Clock::Advance(1);
    world.Assets.AddLoader<Engine::Texture>([](const std::string&) {
      Engine::Clock::Advance(0.05);
      return nullptr;
    });
    Engine::Run(res, res->LoadAsync<Engine::Texture>("slow", [](auto) {}));
    factory->GetItemIcon("gem", note, image);
    factory->GetItemIcon("coin", note, image);
    factory->GetItemIcon("none", note, nullptr);
    EXPECT_EQ(loaded, "");
    EXPECT_FALSE(image->IsEnabled());
    Frames(3, frame);
    // "gem" isn't reported, because "coin" was requested later for the same image. The request
    // without an image isn't affected.
    EXPECT_EQ(loaded, "n-");
    EXPECT_TRUE(image->IsEnabled());
  }
  Engine::Clock::Advance(1);
  Engine::Run(res, res->LoadAsync<Engine::Texture>("slow", [](auto) {}));
  // The callback must not run, since its image is destroyed before the sprite is loaded.
  factory->GetItemIcon(
      "gem", [](Sprite) { FAIL(); }, image);
  image->Owner()->DestroyNow();  // As if its screen had been closed.
  Frames(3);
}

TEST_F(FactoryTest, CreatesFiguresWithFallback) {
  Template("Body");
  Template("Battle/Units/Prototypes/knight", R"({"Figures": {"Body": "Prefabs/Body"}})");
  Template("Battle/Units/Prototypes/Placeholder", R"({"Figures": {"Body": "Prefabs/Body"}})");
  std::vector<Ref<Object>> made;
  auto note = [&](Ref<Object> one) { made.push_back(one); };
  Engine::Run(factory, factory->CreateUnit("knight", 2, note));
  // Uses the placeholder's figure, but the object keeps the requested name.
  Engine::Run(factory, factory->CreateUnit("nobody", 2, note));
  Engine::Run(factory, factory->CreateCharacter("nobody", note));  // The fallback "SummonerMale" doesn't exist either.
  ASSERT_EQ(made.size(), 3u);
  EXPECT_EQ(made[0]->Name + made[0]->Tag, "knightdressed");
  EXPECT_EQ(made[1]->Name + made[1]->Tag, "nobodydressed");
  // If the fallback is missing too, the callback gets null instead of not being called.
  EXPECT_FALSE(made[2]);

  Template("Battle/Characters/Customisations/Hats", R"({"tag": "Hats"})");
  Engine::Run(factory, factory->LoadSummonerCustoms("Hats", note));
  Engine::Run(factory, factory->LoadSummonerCustoms("Hats", note));
  EXPECT_TRUE(made[3]);
  // Both calls deliver the same object, so the customs are shared and not copied for each caller.
  EXPECT_EQ(made[3], made[4]);
}

TEST_F(FactoryTest, AvatarFallsBackToSummonerPortrait) {
  Template("Ui/Components/Menu/SummonerIcon", R"({"Rectangle": {}, "Image": {}})");
  Template("Ui/Components/Menu/SummonerPortrait", R"({"Rectangle": {}})");
  Ref<Object> panel = Object::New("Panel");
  std::string names;
  auto note = [&](Ref<Object> avatar) { names += avatar->Name + " "; };
  existingSprites = {"Sprites/Profiles/knight"};
  factory->CreateSummonerPortrait(panel, true, "knight", note);
  factory->CreateSummonerPortrait(panel, true, "ghost", note);
  // "knight" has a sprite and is reported once. "ghost" has none, so its icon is reported first
  // and the portrait "SummonerMale" after it. The panel still ends up with two children, not
  // three.
  EXPECT_EQ(names, "knight ghost SummonerMale ");
  EXPECT_EQ(panel->ChildCount(), 2);
  EXPECT_TRUE(panel->Child(0)->Get<Image>()->GetSprite());
}
