#pragma once

#include <functional>
#include <optional>
#include <string>

#include "cards/card_view.h"
#include "data/cards.h"
#include "res/poolable.h"

namespace App::Ui {

// A unit's card, wherever cards are shown: in the collection, in a chest, before a fight, in the shop. It comes from
// BaseCardContentLoader, which also fills it, and goes back to its pool with Destroy:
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

  std::function<void(CardController&)> SelectAction;  // What a tap does.
  CardType Type = CardType::Team;                     // In which list it lies.
  bool NotUpgradable = false;                         // It never counts copies: enemies' cards, rewards.

  const std::string& Id() const { return id; }  // Of its unit.
  const std::string& Name() const { return Owner()->Name; }
  const Db::UnitDefinition* Definition() const { return definition; }          // None for coins and the like.
  const Usr::Data::CardInfo* Info() const { return info ? &*info : nullptr; }  // None for a card that nobody owns.
  void SetId(const std::string& unitId, const Usr::Data::CardInfo* unitInfo);

  bool Owned() const { return owned; }  // By the player.
  void SetOwned(bool isOwned);          // Shows its counter, or none.
  void SetCardType(CardType type) { Type = type; }
  void SetRarity(const std::string& rarity) { View->SetRarity(rarity); }
  void SetDraggable(bool draggable);

  void ShowCardCounter(bool show);
  void SetCardCounter(int have, int need);
  void SetCardCounterToMax();
  Ref<App::Ui::CardCounterBar> CardCounterBar();  // Made when there is none.
  void TurnOffAnims();

  void SetToInUse();             // Faded: this card is in the team already.
  void SetToMapMode(int order);  // As a picture in the world.
  void NullifyActions() { SelectAction = nullptr; }

  // Opens the card's window. Of an enemy's unit, or one that the player doesn't own, it can only be looked at.
  void ShowDetail(bool enemyUnit, const std::string& specialText = "", const std::string& source = "");

  using PoolableGameObject::Init;
  void Init() override;   // Once after it was made.
  void Reset() override;  // Whose card it is stays.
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
