/*
 * Checks cards, their counter and experience bars, the badge, sorting and the rule for random
 * decks, all on the database and player that CardsTest sets up. A test first changes the profile
 * or database, then creates the view, and reads back its texts, sprites and active objects.
 * Animations advance only through Frames and Wait, so the expected texts depend on the exact time
 * that has passed.
 */
#include "cards/card_info_utils.h"
#include "cards/random_deck_switcher.h"
#include "cards/unit_xp_bar.h"
#include "cards_test.h"

namespace {

// A component can be hidden through its object or by being disabled itself, so both have to be
// checked.
bool IsShown(const Engine::Component& component) { return component.Owner()->IsActive() && component.IsEnabled(); }

}  // namespace

// A card from the pool has to look like a new one, whatever it showed before.
TEST_F(CardsTest, PooledCardIsReset) {
  // Level 3 reads the third entry of the Copies table, 10, hence the text "12 / 10" below.
  AddCard("A1", 3, 12);
  // The pool is so small that the next MakeCard has to return the same object, which the test
  // checks before it looks for leftovers.
  Lib::Res::ResourceManager::Current()->ObjectPool->CreatePool(BaseCardContentLoader::LoadCardPrefab(), 1, 1);
  Ref<CardController> card = MakeCard("A1");
  EXPECT_EQ(card->CardCounterBar()->Text->Text(), "12 / 10");
  EXPECT_EQ(card->View->CardLevel->Text(), "Level 3");
  card->View->ShowNewShineEffect(true);
  card->View->ShowLock(true, true);
  card->View->SetUnlockedText("Later");
  card->View->SetTooltip("Hello");
  card->View->MoveToFrontLayer();
  card->SetToInUse();
  // A card in use fades its portrait but not its frame, and hides its level.
  EXPECT_FLOAT_EQ(card->View->UnitPortraitImg->Color.a, 0.2f);
  EXPECT_FLOAT_EQ(card->View->FrameImg->Color.a, 1);
  EXPECT_FALSE(IsShown(*card->View->CardLevel));
  // Adds foreign children at two levels of the card, which must not survive its reuse.
  Engine::Object::New("Tick")->SetParent(card->Owner());
  Engine::Object::New("Badge")->SetParent(card->View->CardButton->Owner());
  card->Owner()->SetActive(false);  // Hidden together with its page.
  card->Destroy();
  Frames(1);

  Ref<CardController> reusedCard = MakeCard("A2");  // The player doesn't own this card.
  EXPECT_EQ(reusedCard, card);
  CardView& view = *reusedCard->View;
  EXPECT_EQ(view.CardButton->Owner()->Name, "Btn_A2");
  EXPECT_FLOAT_EQ(view.UnitPortraitImg->Color.a, 1);
  EXPECT_FALSE(reusedCard->Owner()->Find("Tick") || reusedCard->Owner()->Find("Badge"));
  EXPECT_EQ(
      view.GlowContainer->ChildCount() + view.ShineContainer->ChildCount() + view.RibbonNewContainer->ChildCount(), 0);
  EXPECT_EQ(reusedCard->CounterContainer->ChildCount(), 0);
  // The player doesn't own A2, so exactly one lock belongs here, and none may remain from the
  // first use.
  EXPECT_EQ(view.LockedContainer->ChildCount(), 1);
  EXPECT_FALSE(view.EnergyGo->IsActive());
  EXPECT_FALSE(reusedCard->Get<Engine::Canvas>());
  EXPECT_FALSE(reusedCard->Info());
}

TEST_F(CardsTest, ShowsNumberOfCopies) {
  // The cases cover the edges: a negative count is shown as 0, a tiny share still gets a visible
  // fill, and the bar turns gold as soon as the count equals the need. Surplus copies are shown as
  // they are.
  struct {
    int have, need;
    const char* text;
    bool hasFill, isGolden;
  } cases[] = {{0, 20, "0 / 20", false, false},
               {-3, 20, "0 / 20", false, false},
               {1, 1000, "1 / 1000", true, false},
               {20, 20, "20 / 20", true, true},
               {25, 20, "25 / 20", true, true}};
  Ref<CardCounterBar> bar =
      Make<CardCounterBar>(R"({"is": "Prefabs/Ui/Components/Menu/MainFrame/Components/CardCounterBar"})");
  for (const auto& [have, need, text, hasFill, isGolden] : cases) {
    bar->SetValues(have, need);
    EXPECT_EQ(bar->Text->Text(), text);
    EXPECT_EQ(bar->FillBar->Owner()->IsActive(), hasFill) << text;
    EXPECT_EQ(bar->FillBar->Style(), isGolden ? "fill gold" : "fill blue") << text;
    // One copy of 1000 would give a fill too thin to see, so the width has a lower limit.
    EXPECT_TRUE(!hasFill || bar->FillBar->Get<Engine::Rectangle>()->Size().x >= bar->MinFillWidth) << text;
  }
  bar->SetValues(12, 20);
  // The revealed card is shared by all counter bars, and the animation goes on only as long as it
  // stays the same.
  CardCounterBar::Revealed = "A1";
  // Waits for 1 second, then counts from 12 to 17 within half a second. At 1.25 seconds it is
  // halfway, at 14.5, which is shown as 14.
  Engine::Run(bar, bar->AddCoroutineAnim(1, 0.5f, 12, 5));
  Wait(0.9);
  EXPECT_EQ(bar->Text->Text(), "12 / 20");
  Wait(0.35);
  EXPECT_EQ(bar->Text->Text(), "14 / 20");
  Wait(0.5);
  EXPECT_EQ(bar->Text->Text(), "17 / 20");
  Engine::Run(bar, bar->AddCoroutineAnim(1, 0.5f, 17, 5));
  // The change comes before the delay is over, so the second animation must not add anything: the
  // text stays at 17 instead of reaching 22.
  CardCounterBar::Revealed = "A2";  // The chest now reveals another card.
  Wait(2);
  EXPECT_EQ(bar->Text->Text(), "17 / 20");
  bar->SetToMax();
  EXPECT_EQ(bar->Text->Text(), "Max");
  EXPECT_FALSE(bar->Arrow->IsActive());
}

TEST_F(CardsTest, LevelUpAnimationConsumesCopies) {
  Ref<CardCounterBar> bar =
      Make<CardCounterBar>(R"({"is": "Prefabs/Ui/Components/Menu/MainFrame/Components/CardCounterBar"})");
  // The animation uses up as many copies as the level needs: 10 - 2 leaves 8, enough for another
  // level, while 3 - 3 leaves an empty bar.
  struct {
    int have, need;
    const char* expected;
    bool canLevelUpAgain;
  } cases[] = {{10, 2, "10 / 2, 9 / 2, 8 / 2, ", true}, {3, 3, "3 / 3, 2 / 3, 1 / 3, 0 / 3, ", false}};
  for (const auto& [have, need, expected, canLevelUpAgain] : cases) {
    bar->SetValues(have, need);
    Engine::Run(bar, bar->ConsumeCoroutineAnim(0.5f));
    std::string texts, lastText;
    for (int frame = 0; frame < 60; frame++) {
      // The exchange stores the current text and returns the previous one, so each text is added
      // once, when it first appears, however many frames it stays.
      if (std::exchange(lastText, bar->Text->Text()) != bar->Text->Text()) texts += bar->Text->Text() + ", ";
      Frames(1);
    }
    EXPECT_EQ(texts, expected);
    EXPECT_EQ(bar->FillBar->Owner()->IsActive(), canLevelUpAgain);
    EXPECT_EQ(bar->Arrow->Find("Better")->IsActive(), canLevelUpAgain);
  }
}

TEST_F(CardsTest, BadgeCountsTeamCardsReadyToLevelUp) {
  for (const char* mission : {"a", "b", "c", "d", "e"}) profile.Progress.CompletedMissions.insert(mission);
  // Level 1 needs two copies, so this card has just enough and is the only one that counts.
  AddCard("A1", 1, 2);
  AddCard("A2", 1, 1);   // One copy is missing.
  AddCard("A3", 5, 99);  // Has reached its highest level.
  AddCard("A4", 2, 9);   // Not in the team.
  for (int i : {0, 1, 2}) profile.Cards.Teams[0][i] = "A" + std::to_string(i + 1);
  Ref<Engine::Object> badge = Make(R"({"name": "Mark"})");
  badge->Add<CardsNotifController>();
  Frames(1);
  EXPECT_EQ(badge->FindInChildren<Engine::Label>(Engine::Include::Inactive)->Text(), "1");
}

TEST_F(CardsTest, CreatesEnemyAndRewardCards) {
  std::vector<App::Db::EnemyDefinition::EnemyUnit> enemies(1);
  enemies[0].UnitId = "A1";
  enemies[0].Level = 4;
  enemies[0].ExtraPerks = {"Brave"};
  // The player owns no cards in this test, so the level and perks can come only from the enemy
  // definition.
  Ref<Engine::Object> prefab = BaseCardContentLoader::LoadCardPrefab();
  Ref<CardController> enemy = BaseCardContentLoader::GetInitializedEnemyCards(prefab, enemies).front();
  EXPECT_EQ(enemy->Info()->Level, 4);
  EXPECT_EQ(enemy->Info()->EquippedPerks, enemies[0].ExtraPerks);
  EXPECT_EQ(enemy->CounterContainer->ChildCount(), 0);

  Ref<CardController> reward = BaseCardContentLoader::CreateCard(prefab);
  // A reward is named by its kind instead of a unit's id, and it has no energy cost to show.
  BaseCardContentLoader::FillCard(*reward, "gem");
  EXPECT_EQ(reward->Name(), "gem");
  EXPECT_FALSE(reward->View->EnergyGo->IsActive());
  EXPECT_EQ(reward->View->UnitPortraitImg->GetSprite()->Path, "Sprites/Shop/shop_gems_free");
  BaseCardContentLoader::FillCard(*reward, "coin");
  EXPECT_EQ(reward->View->UnitPortraitImg->GetSprite()->Path, "Sprites/Shop/shop_coins_pile");
  Ref<const Engine::Sprite> frame = reward->View->FrameImg->GetSprite();
  // An unknown rarity has to leave the frame as it was.
  reward->SetRarity("unheard of");
  EXPECT_EQ(reward->View->FrameImg->GetSprite(), frame);
}

TEST_F(CardsTest, SortsCardsAndComparesTeams) {
  auto ids = [](const CardUtils::Units& units) {
    std::string text;
    for (const App::Db::UnitDefinition* unit : units) text += unit->Id + " ";
    return text;
  };
  CardUtils::Units units = CardUtils::GetInventoryUnitDefs(false, 0);
  // The comparers are nested: rarity decides first, the faction breaks ties and the name comes
  // last. That puts the epic A4 and A8 at the end, and A10 after A9, as numbers in names are
  // compared by value.
  CardSorter::Sort(units, CardSorter::RarityComparer(CardSorter::FractionComparer(CardSorter::NameComparer())));
  // MB_Boss is in the database too but must not be listed.
  EXPECT_EQ(ids(units), "A1 A2 A3 A5 A6 A7 A9 A10 Freeze1 A4 A8 ");
  EXPECT_EQ(ids(CardUtils::GetSpells()), "Freeze1 ");
  EXPECT_EQ(ids(CardUtils::GetUnitDefsForFactionPanel("Misc")), "");

  AddCard("A1"), AddCard("A2");
  // The first team's second slot is empty but present, so it differs from A2. The shortened team
  // below has only the first slot, and that one matches.
  CardUtils::Team first{user.FindCard("A1"), nullptr}, second{user.FindCard("A1"), user.FindCard("A2")};
  EXPECT_FALSE(CardUtils::IsTeamEqual(first, second));
  EXPECT_TRUE(CardUtils::IsTeamEqual({first[0]}, second));  // Slots that one team lacks are ignored.
}

// Random decks require a full team, unless the player owns too few cards.
TEST_F(CardsTest, RandomDecksRequireFullTeams) {
  for (int i = 1; i <= 8; i++) AddCard("A" + std::to_string(i));
  // Seven of eight slots are filled, which is enough only while random decks are off.
  for (int i = 0; i < 7; i++) profile.Cards.Teams[0][i] = "A" + std::to_string(i + 1);
  EXPECT_TRUE(RandomDeckSwitcher::MeetsCardRequirements(false));
  database.RandomDecks.Enabled = true;
  EXPECT_FALSE(RandomDeckSwitcher::MeetsCardRequirements(false));
  profile.Cards.Teams[0][7] = "A8";
  EXPECT_TRUE(RandomDeckSwitcher::MeetsCardRequirements(false));
  profile.Cards.Teams[0].clear();
  // With seven cards left, a team of eight is impossible, so even an empty team is accepted.
  profile.Cards.OwnedCards.Remove("A8");
  EXPECT_TRUE(RandomDeckSwitcher::MeetsCardRequirements(false));
}

TEST_F(CardsTest, XpBarCountsLevelByLevel) {
  // The entry at index n - 1 holds what level n needs, so level 3 takes 100 and level 4 takes 200.
  database.UserLevels = {{.XPNeeded = 50}, {.XPNeeded = 70}, {.XPNeeded = 100}, {.XPNeeded = 200}, {.XPNeeded = 300}};
  Lib::DbDictionary<std::string, std::string> globals;
  globals.Set("SummonerMaxLevel", "5");
  database.SetGlobals(App::Db::Globals(globals));
  // These have to match the result of the animation: 80 + 50 points at level 3 use up 100 and
  // leave 30 at level 4.
  profile.Level = 4;
  profile.CurrentXp = 30;
  Ref<UnitXpBarController> bar = Make<UnitXpBarController>(R"({"size": [1, 1], "UnitXpBarController": {}, "children": [
    {"block": "fill go", "name": "ImgXpBarFill", "size": [200, 20]}, {"label": "", "name": "LblXpPercent"}]})");
  bar->OnLevelUp = [](int level) { Note("level " + std::to_string(level)); };
  bar->OnFinished = [] { Note("done"); };
  bar->Init(80, 50, 3);
  EXPECT_EQ(bar->LblXpPercent->Text(), "80/100");
  bar->StartAnimation();
  Frames(2);
  EXPECT_EQ(bar->LblXpPercent->Text(), "90/100");
  Frames(20);
  // Notes also clears the list, so the second half of the test sees only its own events.
  EXPECT_EQ(Notes(), "level 4 done");
  EXPECT_EQ(bar->LblXpPercent->Text(), "30/200");  // The real values of the profile.

  profile.Level = 5;  // The highest level.
  // At the highest level there is nothing to count up to, so the gain of 50 must cause no level
  // event, only the end of the animation.
  bar->Init(0, 50, 5);
  bar->StartAnimation();
  Frames(3);
  EXPECT_EQ(Notes(), "done");
  EXPECT_EQ(bar->LblXpPercent->Text(), "Top level");
}
