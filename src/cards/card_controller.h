#pragma once

#include <functional>
#include <optional>
#include <string>

#include "cards/card_view.h"
#include "data/cards.h"
#include "res/poolable.h"

namespace App::Ui {

// Shows a unit's card in the collection, in chests, in the shop and so on. BaseCardContentLoader creates and fills it,
// and Destroy returns it to its pool:
//
//   Ref<CardController> card = BaseCardContentLoader::CreateCard(BaseCardContentLoader::LoadCardPrefab(), unitId);
//   BaseCardContentLoader::FillCard(unitId, *card);
//   card->View->SetParent(slot);
//   card->SelectAction = [](CardController& card) { card.ShowDetail(false); };
class CardController final : public Lib::Res::PoolableGameObject {
public:
  enum class CardType { Team, Inventory };

  Ref<CardView> View;
  Ref<Engine::Object> CounterContainer;
  FIELDS(View, CounterContainer)

  std::function<void(CardController&)> SelectAction;  // Called when the card is tapped.
  CardType Type = CardType::Team;                     // The list that contains the card.
  bool NotUpgradable = false;  // If true, FillCard doesn't show the number of copies. Set for enemy cards, for example.

  const std::string& Id() const { return id; }  // The unit's ID.
  const std::string& Name() const { return Owner()->Name; }
  const Db::UnitDefinition* Definition() const { return definition; }  // Null if the card has never shown a unit.
  // The card's level and number of copies. Null if it has none, for example because the player doesn't own the card.
  const Usr::Data::CardInfo* Info() const { return info ? &*info : nullptr; }
  void SetId(const std::string& unitId, const Usr::Data::CardInfo* unitInfo);

  bool Owned() const { return owned; }
  void SetOwned(bool isOwned);  // Also shows or removes the number of copies.
  void SetCardType(CardType type) { Type = type; }
  void SetRarity(const std::string& rarity) { View->SetRarity(rarity); }
  void SetDraggable(bool isDraggable);

  void ShowCardCounter(bool show);
  void SetCardCounter(int have, int need);
  void SetCardCounterToMax();
  Ref<App::Ui::CardCounterBar> CardCounterBar();  // Created lazily.
  void TurnOffAnims();

  void SetToInUse();             // Fades the card to show that it is already in the team.
  void SetToMapMode(int order);  // Shows the card in the world instead of the UI. `order` is its sorting order.
  void NullifyActions() { SelectAction = nullptr; }

  // Opens the card's window. If `enemyUnit` is true, the card can only be viewed, not upgraded.
  void ShowDetail(bool enemyUnit, const std::string& specialText = "", const std::string& source = "");

  using PoolableGameObject::Init;
  void Init() override;   // Connects the card's button. Called by CreateCard.
  void Reset() override;  // Prepares the card for its next use. Keeps the unit's ID, definition and level.
  void Created() override;

private:
  void OnClick();

  std::string id;
  const Db::UnitDefinition* definition = nullptr;
  std::optional<Usr::Data::CardInfo> info;
  bool owned = false;
  Ref<App::Ui::CardCounterBar> counter;
};

}  // namespace App::Ui
