/*
 * Checks the figures in two ways. Some tests walk through the real game data and load the template
 * of each unit, summoner and piece of clothing, so they can fail because of content as well as
 * code. The others build small objects or a single summoner and check the rules for star levels,
 * outfits, paths and variants. All share a fixture that registers the motion and figure classes
 * and replaces the battle effects before it starts the UI.
 */
#include <gtest/gtest.h>

#include <filesystem>
#include <set>

#include "../ui/ui_test.h"
#include "engine/core/animator.h"
#include "figure/customisation.h"
#include "figure/defs.h"
#include "figure/figure.h"
#include "figure/paths.h"
#include "figure/prototype.h"
#include "figure/register.h"
#include "figure/ui_battle_factory.h"
#include "figure/variants.h"
#include "figure/visual.h"
#include "motion/register.h"
#include "res/async_resource_factory.h"

using namespace App;
using namespace App::Vis;
using Engine::Include;
using Engine::Object;
using Engine::SpriteRenderer;

namespace {

struct BodiesTest : UiTest {
  BodiesTest() {
    RegisterMotion(world);
    RegisterFigure(world);
    // The effect classes belong to higher layers, which aren't available here. Replace all effects with empty
    // templates.
    for (const char* folder : {BINARY_DIR, SOURCE_DIR}) {
      // The file name keeps its extension, so the added text takes the place of the file with the
      // same path. A missing folder makes the iterator throw, which fails the test at once.
      for (const auto& effect :
           std::filesystem::directory_iterator(folder + std::string("/content/Prefabs/Battle/Effects")))
        world.Assets.AddText("Prefabs/Battle/Effects/" + effect.path().filename().string(), "{}");
    }
    // Comes after the registrations and the replaced effects, so that they are in place when the
    // UI starts.
    Start();
    ui->Context.AsyncFactory = Object::New("AsyncFactory")->Add<AsyncResourceFactory>();
  }
  // Returns null if the template doesn't exist, which lets the caller name the path in its failure
  // message.
  Ref<Prototype> LoadPrototype(const std::string& path) {
    Ref<Object> found = world.Templates.Load(path);
    return found ? found->Get<Prototype>() : nullptr;
  }
};

}  // namespace

// Every unit and summoner in the game data needs a body with all attachment points and animations that battles use.
TEST_F(BodiesTest, EveryCardAndSummonerHasABody) {
  Json data = Json::Parse(world.Assets.Read("Data/gamedb", ".json"));
  std::vector<std::string> paths;
  for (auto [id, card] : data["Minions"]) {
    // Spells never stand on the battlefield, so they need no body.
    if (card["Type"].Text() != "Spell") paths.push_back(Paths::UnitPrototypeDir + std::string(id));
  }
  for (auto [index, gear] : data["SummonerGear"]) {
    if (gear["Type"].Text() == "bodyId") paths.push_back(Paths::CharacterPrototypeDir + gear["ID"].Text());
  }
  // Without this check, an empty or renamed section of the data would leave the loop nothing to do
  // and the test would pass.
  ASSERT_GT(paths.size(), 50u);
  // These two are used by the code but aren't taken from the cards, so they are added by hand
  // after the count.
  for (const char* name : {"Builder", "Placeholder"}) paths.push_back(Paths::UnitPrototypeDir + std::string(name));

  std::set<std::string> names;
  for (const std::string& path : paths) {
    Ref<Prototype> prototype = LoadPrototype(path);
    ASSERT_TRUE(prototype) << path;
    // Asks for three stars. A prototype with fewer levels answers with a lower one.
    Ref<Object> visual = prototype->GetBattleVisual(3);
    ASSERT_TRUE(visual) << path;
    EXPECT_TRUE(names.insert(visual->Name).second)
        << "The name isn't unique, as object pools require: " << visual->Name;
    // The checks work on a copy, because the loaded template is shared.
    Ref<Object> body = Engine::Instantiate(visual);
    for (std::string_view point : {Defs::Poi::Pivot, Defs::Poi::Center, Defs::Poi::Attack, Defs::Poi::Impact,
                                   Defs::Poi::Bar, Defs::Poi::BottomCenter, Defs::Poi::TopCenter, Defs::Poi::StatusIcon,
                                   Defs::Poi::SfxVisual, Defs::Poi::UiPivot, Defs::Poi::UiCenter, Defs::Poi::Head}) {
      EXPECT_TRUE(body->Get<Visual>()->Poi(point)) << path << " has no " << point;
    }
    Ref<Engine::Animator> animator = body->Get<Engine::Animator>();
    for (std::string_view trigger :
         {Defs::Triggers::Attack, Defs::Triggers::Idle, Defs::Triggers::Move, Defs::Triggers::Daze, Defs::Triggers::Die,
          Defs::Triggers::Summon, Defs::Triggers::Cast}) {
      EXPECT_TRUE(animator->Animation->HasTrigger(trigger)) << path << " " << trigger;
    }
    // The body stands on the ground and has a reasonable size.
    Rect bounds = body->FindInChildren<Figure>()->WorldBounds();
    EXPECT_GT(bounds.height, 0.7f) << path;
    EXPECT_LT(bounds.height, 4.5f) << path;
    EXPECT_LT(std::abs(bounds.y), 0.6f) << path;
    // Removes the copy at once, so that bodies don't pile up in the world during the loop.
    body->DestroyNow();
  }
  // The message is evaluated only if the check fails, so the index is valid whenever it is used.
  EXPECT_TRUE(world.Templates.Problems.empty()) << world.Templates.Problems[0];
}

TEST_F(BodiesTest, MissingVisualsFallBackToLowerStars) {
  auto prototype = Object::New("Kind")->Add<Prototype>();
  Ref<Object> a = Object::New("A"), c = Object::New("C"), placeholder = Object::New("Placeholder");
  // Level 2 is listed but has no visual, and levels above 3 aren't listed at all.
  prototype->Stars = {{1, a}, {2, nullptr}, {3, c}};
  EXPECT_EQ(prototype->GetBattleVisual(3), c);
  EXPECT_EQ(prototype->GetBattleVisual(2), a);
  // Level 5 gives A, not C, although C has the nearer level.
  EXPECT_EQ(prototype->GetBattleVisual(5), a);
  prototype->Stars.clear();
  EXPECT_FALSE(prototype->GetBattleVisual(1));
  // This hook is static and is asked when a prototype has no visual to offer.
  Prototype::BattleVisualNotExistsFallback = [=] { return placeholder; };
  EXPECT_EQ(prototype->GetBattleVisual(1), placeholder);
  // Must be reset, or the hook would keep the placeholder alive and change the results of later
  // tests.
  Prototype::BattleVisualNotExistsFallback = nullptr;
}

TEST_F(BodiesTest, SummonersWearChosenClothes) {
  UiBattleFactory factory({}, ui->Context);
  Ref<Object> summoner = factory.CreateCharacter("SummonerMale");
  EXPECT_EQ(summoner->Name, "SummonerMale");
  EXPECT_EQ(summoner->Get<Visual>()->Prototype->Id(), "SummonerMale");
  // An unknown name is an error and doesn't produce a placeholder.
  EXPECT_THROW(factory.CreateCharacter("Nobody"), Error);

  auto clothes = summoner->Get<CustomVisualDataContainer>();
  // Finds the renderer for one type of clothing. A slot without clothing has a renderer but no
  // sprite.
  auto slot = [&](std::string_view type) { return clothes->GetCustomVisualData(type)->Get<SpriteRenderer>(); };
  // Empty options choose the default outfit. The last argument selects between the player's
  // defaults and those of an enemy.
  clothes->SetCustomisations({}, "SummonerMale", false);
  Frames(2);
  EXPECT_EQ(*clothes->GetCustomVisualSet().Find("tshirt"), "blue_tshirt");
  EXPECT_TRUE(slot("tshirt")->Sprite);
  EXPECT_TRUE(slot("tshirt_arm_front")->Sprite);  // The sleeves change with the shirt.
  EXPECT_TRUE(slot("hair")->IsEnabled());
  EXPECT_FALSE(slot("hat")->Sprite);

  // A hat hides the hair. The next outfit shows the hair again, without any part of the hat.
  Json data = Json::Parse(world.Assets.Read("Data/gamedb", ".json"));
  std::string hat;
  Ref<Object> hats = world.Templates.Load("Prefabs/Battle/Characters/Customisations/hat");
  // Looks for a hat whose first extra parameter is false, which marks one that hides the hair.
  // Searching by this property keeps the test independent of a particular hat; if several match,
  // the last one is used.
  for (const auto& item : hats->Get<SummonerCustomGroup>()->Customs) {
    if (!item.ExtraParams.empty() && !item.ExtraParams[0].Value) hat = item.Name;
  }
  ASSERT_NE(hat, "");
  CustomOptions options;
  options.Set("hat", hat);
  options.Set("tshirt", "naked");
  options.Set("skin_color", "cocoa");
  clothes->SetCustomisations(options, "SummonerMale", false);
  Frames(2);
  EXPECT_TRUE(slot("hat")->Sprite);
  EXPECT_FALSE(slot("hair")->IsEnabled());
  EXPECT_EQ(summoner->Get<SkinColor>()->CurrentColor.Name, "cocoa");
  // The same empty options now give the enemy's defaults, which is why the beard below is
  // "enemy_beard".
  clothes->SetCustomisations({}, "SummonerMale", true);
  Frames(2);
  EXPECT_TRUE(slot("hair")->IsEnabled());
  EXPECT_FALSE(slot("hat")->Sprite);
  // A hat can consist of several parts, and taking it off has to clear the back as well.
  EXPECT_FALSE(slot("hat_back")->Sprite);
  EXPECT_EQ(*clothes->GetCustomVisualSet().Find("beard"), "enemy_beard");
}

TEST_F(BodiesTest, AllClothesCanBeWornAndHaveIcons) {
  Json data = Json::Parse(world.Assets.Read("Data/gamedb", ".json"));
  for (auto [index, gear] : data["SummonerGear"]) {
    // Bodies aren't clothes and have their own test above.
    if (gear["Type"].Text() == "bodyId") continue;
    Ref<Object> category = world.Templates.Load("Prefabs/Battle/Characters/Customisations/" + gear["Type"].Text());
    // Stops the test here, since the next line uses the category.
    ASSERT_TRUE(category) << gear["Type"].Text();
    EXPECT_TRUE(category->Get<SummonerCustomGroup>()->Find(gear["ID"].Text())) << gear["ID"].Text();
    EXPECT_TRUE(world.Assets.Load<const Engine::Sprite>("Sprites/CustomisationIcons/" + gear["Icon"].Text()))
        << gear["Icon"].Text();
  }
}

TEST_F(BodiesTest, LoadsTemplatesByPlatformPaths) {
  // A path is cut down to the part from "Prefabs" on, without the extension and with forward
  // slashes. The first one becomes "Prefabs/Battle/Body".
  auto found = Paths::LoadPrefabList({"C:\\Game\\Resources\\Prefabs\\Battle\\Body.json", "/x/Prefabs/Nothing.json"});
  ASSERT_EQ(found.size(), 2u);
  EXPECT_EQ(found[0], world.Templates.Load("Prefabs/Battle/Body"));
  // A missing template leaves an empty entry, so results stay at the same index as their paths.
  EXPECT_FALSE(found[1]);
  EXPECT_EQ(Paths::VersusWindowPrefab(), "Prefabs/Ui/Windows/VersusWindow 3x2");
  EXPECT_EQ(Paths::CardsContentPrefab(), "Prefabs/Ui/Components/Menu/MainFrame/CardsContent");
}

TEST_F(BodiesTest, VariantsChangeAppearance) {
  Ref<Object> hat = Object::New("Hat");
  auto shown = hat->Add<PrefabGameObjectVariant>();
  shown->SetForVariant("winter");
  // Adding the same name twice must not list it twice.
  shown->SetForVariant("winter");
  EXPECT_EQ(shown->GetVariantsNames(), std::vector<std::string>{"winter"});
  // An object is shown just for the variants that it lists, so "summer" hides the hat.
  shown->Apply("summer");
  EXPECT_FALSE(hat->IsActive());

  Ref<const Engine::Sprite> ninja = world.Assets.Load<const Engine::Sprite>("ninja"),
                            robot = world.Assets.Load<const Engine::Sprite>("robot");
  // Builds a face that starts with the ninja sprite, whatever its variants are.
  auto make = [&](std::initializer_list<std::pair<const char*, Ref<const Engine::Sprite>>> variants) {
    Ref<Object> object = Object::New("Face");
    object->Add<SpriteRenderer>()->Sprite = ninja;
    auto variant = object->Add<SpriteRendererVariant>();
    for (auto [name, sprite] : variants) variant->AddVariant(name, sprite);
    return variant;
  };
  auto face = make({{"a", ninja}, {"b", robot}});
  // Equality depends on the names and their sprites but not on the order. A different sprite or a
  // missing variant makes the sets unequal.
  EXPECT_TRUE(face->IsEqual(*make({{"b", robot}, {"a", ninja}})));
  EXPECT_FALSE(face->IsEqual(*make({{"a", ninja}, {"b", ninja}})));
  EXPECT_FALSE(face->IsEqual(*make({{"a", ninja}})));
  face->Apply("b");
  // An unknown name changes nothing, so the robot from variant "b" stays.
  face->Apply("unknown");
  EXPECT_EQ(face->Get<SpriteRenderer>()->Sprite, robot);
}
