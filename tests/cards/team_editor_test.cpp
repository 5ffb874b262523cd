/*
 * Drives the team editor through the same drag, drop and click handlers that the player's input
 * reaches. The fixture fills the profile, creates the editor from its prefab, loads and opens it.
 * Drop then moves a card, and Team and CollectionSlot turn the resulting state into short strings
 * that the tests compare. A card in the current team leaves a faded copy in its collection slot,
 * so both places have to be checked after a move.
 */
#include "cards_test.h"

namespace {

// The team editor. The player owns seven cards, two of which are in the current team.
struct TeamEditorTest : CardsTest {
  TeamEditorTest() {
    for (int i = 1; i <= 7; i++) AddCard("A" + std::to_string(i));
    // The teams are stored before the editor loads. The first one has a gap in slot 1, the second
    // holds only A3, and the third stays empty.
    profile.Cards.Teams[0][0] = "A1";
    profile.Cards.Teams[0][2] = "A2";
    profile.Cards.Teams[1][0] = "A3";
    Ref<Engine::Object> object =
        Lib::Res::ResourceManager::Current()->Instantiate("Prefabs/Ui/Components/Menu/MainFrame/CardsContent 4x2");
    object->Name = "CardsContent";
    object->SetParent(ui->SceneCanvas->BottomPanel);
    object->Get<Engine::Rectangle>()->Fill();
    editor = object->Get<CardsContentController>();
    // The context is injected before Load and Open, so that both can already use it.
    editor->InjectUiContext(&ui->Context);
    editor->Load();
    editor->Open();
    Frames(2);
  }

  // Drags a card to `dropArea` and drops it there.
  void Drop(const std::string& cardId, Engine::Object& dropArea) {
    // The team is searched first, because the collection slot of a card in the team has no real
    // card, only the faded copy.
    Ref<CardController> card = editor->GetCardInTeam(cardId);
    if (!card) card = editor->CardsView().FindSlot(cardId)->Card();
    Engine::PointerEvent event;
    event.Delta = {-10, 0};
    Lib::Ui::DragComponent& drag = *card->Get<Lib::Ui::DragComponent>();
    // Tells the drop area which card has landed on it.
    event.Dragged = card->Owner();
    // The drop area is notified between the begin and the end of the drag, so the drag is still
    // running when the card changes its place.
    drag.OnBeginDrag(event);
    dropArea.Get<Lib::Ui::DropComponent>()->OnDrop(event);
    drag.OnEndDrag(event);
    // Gives the card time to settle before a test reads the slots.
    Wait(0.5);
  }
  Engine::Object& Slot(size_t i) { return *editor->Slots[i]->Owner(); }
  // The drop area of the collection is the parent of the scroll list, not the list itself.
  Engine::Object& Collection() { return *editor->CardsView().InventoryScrollList->Parent(); }
  // Lists the slots in order, with "-" for an empty one. With eight slots, cards in slots 0 and 2
  // give "A1 - A2 - - - - - ".
  std::string Team() {
    std::string all;
    for (const Ref<SlotController>& slot : editor->Slots) all += slot->Card() ? slot->Card()->Id() + " " : "- ";
    return all;
  }
  // Returns "A1" if the card is in the collection, and "(A1)" if only its faded copy is there.
  std::string CollectionSlot(const std::string& id) {
    Ref<InventorySlot> slot = editor->CardsView().FindSlot(id);
    return (slot->Card() ? slot->Card()->Id() : "") +
           (slot->GetInUseCard() ? "(" + slot->GetInUseCard()->Id() + ")" : "");
  }

  Ref<CardsContentController> editor;
};

}  // namespace

TEST_F(TeamEditorTest, DroppedCardsMoveSwapAndReturn) {
  EXPECT_EQ(Team(), "A1 - A2 - - - - - ");
  EXPECT_EQ(CollectionSlot("A1") + CollectionSlot("A3"), "(A1)A3");
  Drop("A3", Slot(1));
  EXPECT_EQ(Team(), "A1 A3 A2 - - - - - ");
  EXPECT_EQ(CollectionSlot("A3"), "(A3)");
  Drop("A4", Slot(0));  // The previous card returns to the collection.
  EXPECT_EQ(Team(), "A4 A3 A2 - - - - - ");
  EXPECT_EQ(CollectionSlot("A1") + CollectionSlot("A4"), "A1(A4)");
  Drop("A4", Slot(2));  // Two cards of the team swap their slots.
  EXPECT_EQ(Team(), "A2 A3 A4 - - - - - ");
  // Dropping a card on its own slot changes nothing. The next drop moves it to an empty slot,
  // which leaves slot 2 empty instead of swapping.
  Drop("A4", Slot(2));
  Drop("A4", Slot(7));
  EXPECT_EQ(Team(), "A2 A3 - - - - - A4 ");
  Drop("A3", Collection());
  Drop("A4", Collection());
  EXPECT_EQ(CollectionSlot("A3") + CollectionSlot("A4"), "A3A4");
  // Removing A3 and A4 was allowed without a message, since A2 was still in the team.
  EXPECT_FALSE(ui->WindowManager.IsOpen("MessageWindow"));
  Drop("A2", Collection());  // The last card of a team can't be removed.
  EXPECT_EQ(Team(), "A2 - - - - - - - ");
  EXPECT_TRUE(ui->WindowManager.IsOpen("MessageWindow"));
}

TEST_F(TeamEditorTest, SavesTeamOnlyWhenChanged) {
  // Nothing has been changed since the editor was opened, so this check must not send anything.
  editor->CheckForSave();
  EXPECT_EQ(Sent(), "");
  // Removes A3 from the second team, which leaves two empty lists in the expected action. The
  // action names the occupied slots only, each with its index.
  profile.Cards.Teams = {{}, {}, {}};
  profile.Cards.Teams[0][0] = "A1";
  profile.Cards.Teams[0][2] = "A2";
  Drop("A5", Slot(7));
  // The flag is set while the answer of the server is outstanding. SwitchesBetweenTeams shows that
  // the team can't be switched during that time.
  EXPECT_TRUE(user.IsWaitingForTeamUpdate);
  EXPECT_EQ(
      Sent(),
      R"([{"id":1,"type":"update_team","teams":[[{"id":"A1","slot":0},{"id":"A2","slot":2},{"id":"A5","slot":7}],[],[]],"teamIndex":0}])");
}

TEST_F(TeamEditorTest, SwitchesBetweenTeams) {
  editor->CardsView().BtnNextTeam->Click();
  EXPECT_EQ(Team(), "A3 - - - - - - - ");
  // The title counts from one, while CurrentTeam counts from zero.
  EXPECT_EQ(editor->CardsView().TeamTitleTxt->Text(), "Team 2");
  // Only the displayed team decides which cards are faded. A1 is free here although the first team
  // uses it, so a card can belong to several teams.
  EXPECT_EQ(CollectionSlot("A1") + CollectionSlot("A3"), "A1(A3)");
  editor->CardsView().BtnPreviousTeam->Click();
  // Going back from team 0 wraps around to team 2, and the next click forward wraps to team 0
  // again.
  editor->CardsView().BtnPreviousTeam->Click();
  EXPECT_EQ(editor->CurrentTeam, 2);
  editor->CardsView().BtnNextTeam->Click();
  EXPECT_EQ(Team(), "A1 - A2 - - - - - ");
  Drop("A5", Slot(7));
  editor->CardsView().BtnNextTeam->Click();  // The changed team is saved first, and the server hasn't responded yet.
  EXPECT_EQ(editor->CurrentTeam, 0);
  EXPECT_TRUE(Sent().ends_with(R"("teamIndex":0}])"));
}

TEST_F(TeamEditorTest, MarksNewCardsUntilOpened) {
  NewUnitsHelper::AddNewUnits({"A6"});
  AddCard("A8");
  // A6 is reported twice, by the helper and by this event, and still gets a single ribbon.
  user.Events.OnUnitsAdded({"A8", "MB_Boss", "A6"});
  editor->Refresh();
  Ref<CardController> card = editor->CardsView().FindSlot("A6")->Card();
  // Compares the FactionName of the panels. The iterator is dereferenced at once, so a panel for
  // Horde has to exist.
  Ref<FactionPanel> horde =
      *std::ranges::find(editor->FactionPanels(), "Horde", [](auto& panel) { return panel->FactionName; });
  EXPECT_EQ(card->View->RibbonNewContainer->ChildCount(), 1);
  EXPECT_TRUE(horde->NotifIcon->Owner()->IsActive());
  EXPECT_EQ(horde->CardsOwnedCounter->Text(), "3/5");
  card->View->CardButton->Click();
  // The ribbon is switched off but stays a child of its container.
  EXPECT_FALSE(card->View->RibbonNewContainer->Child(0)->IsActive());
  EXPECT_FALSE(horde->NotifIcon->Owner()->IsActive());
  EXPECT_TRUE(NewUnitsHelper::GetNewUnits().empty());

  // A9 was never added to the profile, so the filter hides its slot.
  editor->CardsView().OnlyShowOwned->Switch(true);
  EXPECT_FALSE(editor->CardsView().FindSlot("A9")->Owner()->IsActive());
  EXPECT_TRUE(editor->CardsView().FindSlot("A1")->Owner()->IsActive());  // Also visible while the card is in the team.
}

TEST_F(TeamEditorTest, UpgradeableCardsGlow) {
  // At level 1 one copy is too few and two are enough. A1 and A2 are in the team and A3 is in the
  // collection, so the glow is checked in both places.
  AddCard("A1", 1, 1);
  AddCard("A2", 5, 99);  // At the highest level.
  AddCard("A3", 1, 2);
  editor->Refresh();
  std::string glowing;
  for (const char* id : {"A1", "A2", "A3"}) {
    Ref<CardController> card = editor->GetCardInTeam(id);
    if (!card) card = editor->CardsView().FindSlot(id)->Card();
    const Engine::Object& glow = *card->View->GlowContainer;
    // A container without children and one with an inactive glow both count as not glowing.
    if (glow.ChildCount() > 0 && glow.Child(0)->IsActiveSelf()) glowing += id;
  }
  EXPECT_EQ(glowing, "A3");
}

TEST_F(TeamEditorTest, CardWonWhileClosedCanBeUsed) {
  editor->Close();
  AddCard("A8");
  editor->Refresh();
  // A card that was created while the editor was closed needs its drag listeners as well, or
  // dragging it would have no effect.
  EXPECT_TRUE(
      editor->CardsView().FindSlot("A8")->Card()->Get<Lib::Ui::DragComponent>()->BeginDragAction.HasListeners());
}

// However often the player switches teams, the cards from the pool are reused.
TEST_F(TeamEditorTest, SwitchingTeamsDoesntLeakCards) {
  Lib::Res::ObjectPool& pool = *Lib::Res::ResourceManager::Current()->ObjectPool;
  auto count = [] {
    return Engine::World::Current().Templates.LiveCopies()["Prefabs/Ui/Components/Menu/MainFrame/Components/Card"];
  };
  pool.CreatePool(BaseCardContentLoader::LoadCardPrefab(), 4);
  // Six clicks are two full rounds through the three teams, so the pool has reached its working
  // size before the copies are counted.
  for (int i = 0; i < 6; i++) editor->CardsView().BtnNextTeam->Click();
  Wait(0.5);
  int before = count();
  // 51 is a multiple of three. The loop therefore ends at the team where the first count was made,
  // and the two counts can be compared.
  for (int i = 0; i < 51; i++) {
    editor->CardsView().BtnNextTeam->Click();
    editor->Refresh();
    Frames(1);
  }
  Wait(0.5);
  EXPECT_EQ(count(), before);
  // Reused cards must not keep the data of the card they showed before, so id, portrait and
  // counter are compared with the slot.
  for (const Ref<InventorySlot>& slot : editor->GetInventorySlots()) {
    Ref<CardController> card = slot->GetVisibleCard();
    ASSERT_TRUE(card) << slot->Id;
    EXPECT_EQ(card->Id(), slot->Id);
    EXPECT_TRUE(card->View->UnitPortraitImg->Owner()->Name.starts_with("Portrait_" + slot->Id + "_"));
    // An owned card in the collection has one counter. A faded copy has none, and neither has a
    // card that the player doesn't own.
    EXPECT_EQ(card->CounterContainer->ChildCount(), slot->Card() && card->Owned() ? 1 : 0) << slot->Id;
  }
}
