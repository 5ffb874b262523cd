#include "cards/cards_content_controller.h"

#include <algorithm>

#include "cards/base_card_content_loader.h"
#include "cards/card_content_demo_loader.h"
#include "cards/dragged_card.h"
#include "cards/random_deck_switcher.h"
#include "data/user.h"
#include "engine/canvas/canvas.h"
#include "engine/system/clock.h"
#include "framework/scene_objects.h"
#include "net/card_actions.h"
#include "res/sound_manager.h"
#include "services/analytics_manager.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"
#include "ui_common/card_memory.h"
#include "ui_common/ui_message_box.h"

namespace App::Ui {

namespace NewUnitsHelper = Data::NewUnitsHelper;
using Lib::Snd::SoundManager;
using Lib::Ui::DragComponent;
using Lib::Ui::Evt::Event;
using Lib::Ui::Evt::Types;
using Usr::Data::CardInfo;

// Loading and closing

void CardsContentController::Created() {
  MainFrameMiddleController::Created();
  view = Get<CardsContentView>();
  auto acceptDrops = [this](const Ref<Engine::Object>& object) {
    object->Get<Lib::Ui::DropComponent>()->CustomDropAction.Add<&CardsContentController::OnDrop>(this);
  };
  for (const Ref<SlotController>& slot : Slots) acceptDrops(slot->Owner());
  acceptDrops(view->InventoryScrollList->Parent());
  if (!view->OnlyShowOwned) return;
  view->OnlyShowOwned->Changed.Add<&CardsContentController::ToggleChanged>(this);
  view->OnlyShowOwned->Changed.Add(this, [](bool) { SoundManager::Current()->PlaySfx("SwitchFlip"); });
}

void CardsContentController::Load() {
  double startTime = Engine::Clock::RealSeconds();
  CurrentTeam = Player().Profile.Cards.CurrentTeam;
  auto addHandler = [this](const Ref<Lib::Ui::Comp::CButton>& button, bool next) {
    if (button) button->Clicked.Add(this, [this, next] { teamSwitcher.OnSwitchTeamClick(next); });
  };
  addHandler(view->BtnNextTeam, true);
  addHandler(view->BtnPreviousTeam, false);
  CardContentDemoLoader(*this).Load();
  Event::Register<&CardsContentController::OnUnitLeveledUp>(this);
  AnalyticsManager::Instance().TrackCardsLoadTime(float(Engine::Clock::RealSeconds() - startTime));
  Engine::Run(this, SelectImportantCard());
  view->InitQuitButton([this] { Context->WindowManager->OpenWindow(KvUiConfig::Window::QuitWindow); });
  view->SetTeamTitle(CurrentTeam);
  SetInventoryNotifications();
  ToggleChanged(OnlyShowOwned);  // Applies the filter to the new cards.
}

// Scrolls the collection to the top. Waits one frame first, so that the cards have been laid out.
Engine::Coroutine CardsContentController::SelectImportantCard() {
  co_await Engine::NextFrame();
  view->SetInvetoryScrollToBeginning();
}

void CardsContentController::Open() {
  auto& unitsAdded = Player().Events.OnUnitsAdded;
  // Avoids a second subscription if the page is opened again without being closed.
  unitsAdded.Remove<&CardsContentController::OnUnitsAdded>(this);
  unitsAdded.Add<&CardsContentController::OnUnitsAdded>(this);
}

void CardsContentController::Close() {
  view->ActivateQuitButton(false);
  Player().Events.OnUnitsAdded.Remove<&CardsContentController::OnUnitsAdded>(this);
}

void CardsContentController::Reset() {
  if (Context && Context->User) Context->User->Events.OnUnitsAdded.Remove<&CardsContentController::OnUnitsAdded>(this);
  Event::Unregister<&CardsContentController::OnUnitLeveledUp>(this);
  for (const Ref<CardController>& card : std::exchange(inventory, {})) card->Destroy();
  for (const Ref<SlotController>& slot : Slots) {
    if (Ref<CardController> card = slot->Card()) card->Destroy();
  }
  view->Reset();
}

void CardsContentController::Refresh() {
  int savedTeam = Player().Profile.Cards.CurrentTeam;
  if (CurrentTeam != savedTeam) {
    CurrentTeam = savedTeam;
    teamSwitcher.SwitchToTeam(savedTeam);
    view->SetTeamTitle(savedTeam);
  }
  RefreshTeam();
  RefreshInventory();
  SetInventoryNotifications();
  ToggleChanged(OnlyShowOwned);  // Applies the filter again, because the player may own more cards now.
  view->ActivateQuitButton(true);
}

// Makes a card glow if there are enough copies for its next level.
static void ShowUpgradeGlow(CardController& card) {
  const CardInfo* info = card.Owned() ? card.Info() : nullptr;
  bool isReady = info && info->Level < info->MaxLevel() && info->Count >= info->CopiesRequired();
  // CardGlowGo creates the glow if it doesn't exist, so don't call it just to hide the glow.
  if (isReady || card.View->GlowContainer->ChildCount() > 0) card.View->CardGlowGo()->SetActive(isReady);
}

void CardsContentController::RefreshTeam() {
  CardUtils::Team team = Player().GetTeam(CurrentTeam);
  for (size_t i = 0; i < team.size() && i < Slots.size(); i++) {
    if (!team[i]) continue;
    Ref<CardController> card = Slots[i]->Card();
    if (!card) {
      card = BaseCardContentLoader::CreateCard(BaseCardContentLoader::LoadCardPrefab(), team[i]->Id);
      card->SetOwned(true);
      AddCardToTeam(*card, Slots[i]);
    }
    BaseCardContentLoader::FillCard(*team[i], *card);
    ShowUpgradeGlow(*card);
  }
}

// Updates every card in the collection. Cards that are in the team are shown as faded copies.
void CardsContentController::RefreshInventory() {
  std::vector<std::string> newUnits = NewUnitsHelper::GetNewUnits();
  constexpr bool skipCardsInTeam = false;
  for (const Db::UnitDefinition* unit : CardUtils::GetInventoryUnitDefs(skipCardsInTeam, CurrentTeam)) {
    Ref<InventorySlot> slot = view->FindSlot(unit->Id);
    Ref<CardController> card = slot ? slot->GetVisibleCard() : nullptr;
    if (!card) continue;
    card->SetOwned(CardUtils::IsCardOwned(unit->Id));
    BaseCardContentLoader::FillCard(unit->Id, *card);
    if (CardUtils::IsCardInTeam(unit->Id, CurrentTeam)) {
      // Usually, `card` is already the faded copy. However, if the server has put a new card into a free team slot,
      // RefreshTeam has created another card for that slot, so `card` becomes the faded copy.
      std::erase(inventory, card);
      if (slot->Card() == card) slot->RemoveCard();
      slot->AddInUseCard(*card);
      card->SetToInUse();
    } else {
      card->SetDraggable(card->Owned());
      if (card->Owned()) MakeDraggable(*card);  // The player may have won the card since the last visit.
      ShowUpgradeGlow(*card);
      card->View->ShowNewRibon(std::ranges::find(newUnits, unit->Id) != newUnits.end());
      card->View->ShowComingSoon(unit->ComingSoon && !card->Owned());
    }
  }
}

// Moving cards

void CardsContentController::MakeDraggable(CardController& card) {
  Ref<DragComponent> drag = card.Get<DragComponent>();
  drag->BeginDragAction.Clear();
  drag->DragAction.Clear();
  drag->EndDragAction.Clear();
  drag->BeginDragAction.Add<&CardsContentController::OnDragStarted>(this);
  drag->DragAction.Add<&CardsContentController::OnDrag>(this);
  drag->EndDragAction.Add<&CardsContentController::OnDragFinished>(this);
  // In the collection, a drag only starts if the finger moves towards the team. Otherwise, the collection scrolls.
  drag->UseDragRestriction = card.Type == CardController::CardType::Inventory;
}

void CardsContentController::AddCardToTeam(CardController& card, Ref<SlotController> slot) {
  if (!slot) {
    auto freeSlot = std::ranges::find_if(Slots, [](const auto& candidate) { return candidate->IsFree(); });
    if (freeSlot == Slots.end()) return;
    slot = *freeSlot;
  }
  card.SetCardType(CardController::CardType::Team);
  slot->AddCard(card);
  card.SelectAction = [this](CardController& selected) { OnCardSelect(selected); };
  MakeDraggable(card);
  ShowUpgradeGlow(card);
}

void CardsContentController::AddCardToInventory(CardController& card) {
  inventory.emplace_back(&card);
  view->AddCardToInventory(card);
  card.SetCardType(CardController::CardType::Inventory);
  card.SelectAction = [this](CardController& selected) { OnCardSelect(selected); };
  card.SetOwned(CardUtils::IsCardOwned(card.Id()));
  card.SetDraggable(card.Owned());
  if (card.Owned()) MakeDraggable(card);
  ShowUpgradeGlow(card);
}

void CardsContentController::PopCardFromInventory(CardController& card) {
  std::erase(inventory, &card);
  card.NullifyActions();
  view->RemoveCardFromInventory(card);
}

Ref<SlotController> CardsContentController::PopCardFromTeam(CardController& card) {
  auto slot = std::ranges::find_if(Slots, [&](const auto& candidate) { return candidate->Card() == &card; });
  if (slot == Slots.end()) return nullptr;
  (*slot)->PopCard();
  card.NullifyActions();
  return *slot;
}

Ref<CardController> CardsContentController::GetCardInSlot(int slotId) const {
  return slotId < int(Slots.size()) ? Slots[size_t(slotId)]->Card() : nullptr;
}

Ref<CardController> CardsContentController::GetCardInTeam(std::string_view cardId) const {
  for (const Ref<SlotController>& slot : Slots) {
    if (Ref<CardController> card = slot->Card(); card && card->Id() == cardId) return card;
  }
  return nullptr;
}

std::vector<Ref<InventorySlot>> CardsContentController::GetInventorySlots() const {
  std::vector<Ref<InventorySlot>> slots;
  for (const Ref<FactionPanel>& panel : view->FactionPanels)
    slots.insert(slots.end(), panel->Slots().begin(), panel->Slots().end());
  return slots;
}

void CardsContentController::ShowInUse(InventorySlot& slot) {
  Ref<CardController> fadedCopy = BaseCardContentLoader::CreateCard(BaseCardContentLoader::LoadCardPrefab(), slot.Id);
  fadedCopy->SetOwned(true);
  BaseCardContentLoader::FillCard(slot.Id, *fadedCopy);
  slot.AddInUseCard(*fadedCopy);
  fadedCopy->SetToInUse();
}

// Touch input

void CardsContentController::OnCardSelect(CardController& card) {
  constexpr auto source = "CardController";
  if (card.Owned()) {
    card.ShowDetail(/*enemyUnit*/ false, /*specialText*/ "", source);
  } else {
    if (card.Definition()->ComingSoon) return;
    constexpr bool showAsEnemy = true;  // Hides the upgrade button.
    card.ShowDetail(showAsEnemy, CardUtils::GetHeroMissionUnlockTxt(card), source);
  }
  SetAsSeen(card);
}

void CardsContentController::OnDragStarted(DragComponent& drag, const Engine::PointerEvent&) {
  SoundManager::Current()->PlaySfx("CardTake");
  if (Ref<Engine::Object> copy = drag.DraggedObject()) copy->Add<DraggedCard>();
  dragPosition = drag.Owner()->Position();
  Kelvar::SetAlpha(drag.Owner(), 0);  // Only the dragged copy is visible.
  Ref<CardController> card = drag.Get<CardController>();
  bool isFromCollection = card->Type == CardController::CardType::Inventory;
  view->ShowVeil(isFromCollection);
  if (isFromCollection) view->FindSlot(card->Id())->ShowInUseText(true);
}

// Highlights the slot under the pointer. If the pointer isn't over a slot, the last one stays highlighted.
void CardsContentController::OnDrag(DragComponent& drag, const Engine::PointerEvent& event) {
  if (Ref<Engine::Object> copy = drag.DraggedObject()) dragPosition = copy->Position();
  for (const Ref<SlotController>& slot : Slots) {
    Ref<Engine::Rectangle> rectangle = slot->Get<Engine::Rectangle>();
    std::optional<Vector2> position = Engine::Canvas::ToLocal(*rectangle, event.Position);
    if (position && rectangle->Area().Contains(*position)) return SelectSlot(slot);
  }
}

// Called when a drag ends, after OnDrop. Animates the card from where it was dropped to its current slot.
void CardsContentController::OnDragFinished(DragComponent& drag, const Engine::PointerEvent&) {
  Kelvar::SetAlpha(drag.Owner(), 1);
  SelectSlot(nullptr);
  view->ShowVeil(false);
  Ref<InventorySlot> inventorySlot = view->FindSlot(drag.Get<CardController>()->Id());
  inventorySlot->ShowInUseText(!inventorySlot->Card());
  drag.Get<CardView>()->FlyFrom(dragPosition);
  SoundManager::Current()->PlaySfx("CardPlace");
}

void CardsContentController::SelectSlot(Ref<SlotController> selected) {
  for (const Ref<SlotController>& slot : Slots) {
    if (slot == selected) slot->View->Select();
    else slot->View->Deselect();
  }
}

void CardsContentController::OnDrop(Lib::Ui::DropComponent& dropArea, Ref<Engine::Object> copy, DragComponent& drag) {
  SelectSlot(nullptr);
  MoveToSlot(dropArea.Get<SlotController>(), *copy, drag);
  SaveIfComplete();
}

// Moves a card to the slot it was dropped on. `slot` is null if the card was dropped on the collection.
void CardsContentController::MoveToSlot(Ref<SlotController> slot, Engine::Object& copy, DragComponent& drag) {
  Ref<CardController> card = drag.Get<CardController>();
  bool isFromTeam = card && card->Type == CardController::CardType::Team;
  bool isFromCollection = card && !isFromTeam;
  if (isFromCollection && slot) return MoveIntoTeam(*card, *slot, copy);
  copy.Destroy();
  if (!isFromTeam) return;  // The card was dropped where it came from.
  auto teamSize = std::ranges::count_if(Slots, [](const auto& candidate) { return !candidate->IsFree(); });
  if (slot) {
    MoveWithinTeam(*card, slot);
  } else if (teamSize > 1) {
    PopCardFromTeam(*card);
    AddCardToInventory(*card);
  } else {
    UiMessageBox::OpenMessage("", Lib::Ui::Translate("STR_TEAM_SIZE_RESTRICTION"));
  }
}

// Moves a card to another slot in the team. If that slot isn't free, the two cards swap places.
void CardsContentController::MoveWithinTeam(CardController& card, Ref<SlotController> slot) {
  Ref<CardController> otherCard = slot->Card();
  if (otherCard == &card) return;
  Ref<SlotController> oldSlot = PopCardFromTeam(card);
  Vector3 otherPosition = slot->Owner()->Position();
  if (otherCard) PopCardFromTeam(*otherCard);
  AddCardToTeam(card, slot);
  if (!otherCard) return;
  AddCardToTeam(*otherCard, oldSlot);
  otherCard->View->FlyFrom(otherPosition);
}

// The dragged copy becomes the faded copy in the collection.
void CardsContentController::MoveIntoTeam(CardController& card, SlotController& slot, Engine::Object& copy) {
  if (Ref<DraggedCard> draggedCard = copy.Get<DraggedCard>()) draggedCard->DestroyNow();
  Ref<CardController> fadedCopy = copy.Get<CardController>();
  fadedCopy->SetId(card.Id(), card.Info());  // Copying an object doesn't copy these values.
  Ref<InventorySlot> inventorySlot = view->FindSlot(card.Id());
  PopCardFromInventory(card);
  inventorySlot->AddInUseCard(*fadedCopy);
  fadedCopy->SetToInUse();
  Ref<CardController> replacedCard = slot.PopCard();
  AddCardToTeam(card, &slot);
  if (replacedCard) {
    AddCardToInventory(*replacedCard);
    replacedCard->View->FlyFrom(slot.Owner()->Position());
  }
  SetAsSeen(card);
}

// Changes to the player's cards

// Updates cards after the player has received copies of them. Unlocks cards that the player didn't own before, and
// makes them draggable.
void CardsContentController::OnUnitsAdded(const std::vector<std::string>& unitIds) {
  for (const std::string& id : unitIds) {
    const CardInfo* info = Player().FindCard(id);
    Ref<InventorySlot> slot = view->FindSlot(id);
    if (!info || !slot) continue;  // The collection doesn't show this card.
    Ref<CardController> card = GetCardInTeam(id);
    if (!card) card = slot->Card();
    bool isMissing = !card;  // Usually false, because the collection also contains cards that the player doesn't own.
    if (isMissing) card = BaseCardContentLoader::CreateCard(BaseCardContentLoader::LoadCardPrefab(), id);
    card->SetOwned(true);
    BaseCardContentLoader::FillCard(*info, *card);
    if (isMissing) AddCardToInventory(*card);
    else MakeDraggable(*card);
    card->SetDraggable(true);
    ShowUpgradeGlow(*card);
  }
}

// A level-up changes the same parts of a card as new copies do.
void CardsContentController::OnUnitLeveledUp(const Event& event) {
  if (event.Type == Types::UnitLeveledUp) OnUnitsAdded({event.Param});
}

void CardsContentController::SetAsSeen(CardController& card) {
  NewUnitsHelper::RemoveNewUnits({card.Id()});
  card.View->ShowNewRibon(false);
  SetInventoryNotifications();
}

void CardsContentController::SetInventoryNotifications() {
  std::vector<std::string> panelNames;
  for (const std::string& id : NewUnitsHelper::GetNewUnits()) {
    if (const Db::UnitDefinition* unit = Player().Data.Units.Find(id))
      panelNames.push_back(CardUtils::GetFactionPanelForCard(*unit));
  }
  for (const Ref<FactionPanel>& panel : view->FactionPanels)
    panel->ShowNotif(int(std::ranges::count(panelNames, panel->FactionName)));
}

void CardsContentController::ToggleChanged(bool onlyOwned) {
  OnlyShowOwned = onlyOwned;
  for (const Ref<FactionPanel>& panel : view->FactionPanels) {
    panel->Show();
    panel->RefreshPanel(onlyOwned);  // Hides the panel again if no cards are left.
  }
}

// Saving the team

CardUtils::Team CardsContentController::GetUnitsFromSlots() const {
  CardUtils::Team units;
  for (const Ref<SlotController>& slot : Slots) {
    Ref<CardController> card = slot->Card();
    units.push_back(card ? card->Info() : nullptr);
  }
  return units;
}

bool CardsContentController::HasTeamChanged() const {
  const Usr::User& user = Player();
  return user.IsWaitingForTeamUpdate ||  // The team that is still being saved may differ from this one.
         CurrentTeam != user.Profile.Cards.CurrentTeam ||
         !CardUtils::IsTeamEqual(user.GetTeam(CurrentTeam), GetUnitsFromSlots());
}

std::vector<std::vector<std::string>> CardsContentController::GetTeamsForSave(
    const CardUtils::Team& currentTeam) const {
  std::vector<std::vector<std::string>> teams(Usr::Data::CardTeams::MaxTeams);
  for (int i = 0; i < int(teams.size()); i++) {
    bool isSaved = i < int(Player().Profile.Cards.Teams.size());
    if (i == CurrentTeam) teams[size_t(i)] = CardUtils::GetUnitsId(currentTeam);
    else if (isSaved) teams[size_t(i)] = CardUtils::GetUnitsId(Player().GetTeam(i));
  }
  return teams;
}

void CardsContentController::CheckForSave() {
  if (!HasTeamChanged()) return;
  Ref<Usr::User> user = Context->User;
  user->IsWaitingForTeamUpdate = true;
  auto onSaved = [user, self = Ref(this), saveNumber = ++lastSave](const auto&) {
    // If there is a newer request to save the team, wait for its response.
    if (!self || self->lastSave == saveNumber) user->OnTeamUpdate();
  };
  user->Actions->Cards->UpdateTeam(GetTeamsForSave(GetUnitsFromSlots()), CurrentTeam, onSaved);
}

void CardsContentController::SaveIfComplete() {
  if (CanClose()) CheckForSave();
}

bool CardsContentController::CanClose() {
  constexpr bool showMessage = false;
  return RandomDeckSwitcher::MeetsCardRequirements(showMessage, &Slots);
}

// Scrolls to a card that can be added, so that the player sees it after closing the message.
void CardsContentController::ShowCantCloseMessage() {
  auto ownedCard = std::ranges::find_if(inventory, [](const auto& card) { return card->Owned(); });
  if (ownedCard != inventory.end()) view->ScrollRect()->Show(*(*ownedCard)->Get<Engine::Rectangle>());
  UiMessageBox::OpenMessage("", Lib::Ui::Translate("STR_TEAM_SIZE_RESTRICTION_8"));
}

}  // namespace App::Ui
