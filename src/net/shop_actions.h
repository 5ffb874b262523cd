/*
 * Declares the shop's actions: what each one sends to the server, what its reply contains, and how
 * the game calls it. A request derives from Action, which takes the action's name, the type of the
 * reply and optional flags, and FIELDS lists the members that make up its content. ShopActions
 * offers a Call for nearly all requests, whose member pointers name the values that the caller
 * supplies. Only BuyItems is a function, because it takes a whole ShopItemList. ShopRequests lists
 * every request declared here, so a new one belongs there too.
 */
#pragma once

#include "data/data.h"
#include "data/reward.h"
#include "net/net_actions.h"

namespace App::Net::Api {

struct BuyCoinsRequest : Action<"buy_coins", EmptyResponse, DelaysWorldChange> {
  int Amount = 0;
  FIELDS(Amount)
};

// Buys different items at once, but from one shop, because Shop applies to the whole list.
struct BuyItemsRequest : Action<"buy_items", EmptyResponse, DelaysWorldChange> {
  // The two amounts multiply: with a ContentAmount of 100 and an Amount of 3, the player gets 300
  // of Value.
  struct ItemOrder {
    std::string Value;      // What the item contains.
    int ContentAmount = 0;  // How much of Value one item contains.
    int Amount = 0;         // The number of items to buy.
    FIELDS(Value, ContentAmount, Amount)
  };
  std::vector<ItemOrder> Items;
  std::string Shop;
  FIELDS(Items, Shop)
};

// The items that a player buys in a shop with a single action.
class ShopItemList {
public:
  explicit ShopItemList(std::string shop) : Shop(std::move(shop)) {}
  void Add(const Db::StoreItem& item, int amount);
  // Describes the item by its content instead of a StoreItem. The two amounts follow each other
  // and are both ints, so the compiler doesn't notice if they are swapped.
  void Add(const Db::Data& data, std::string_view itemValue, int contentAmount, int amount);

  std::string Shop;
  // Has the same type as BuyItemsRequest::Items, so the orders need no conversion.
  std::vector<BuyItemsRequest::ItemOrder> Order;
};

struct BuyShopChestResponse : ActionResponse {
  std::vector<Db::Reward> Rewards;  // One reward for each chest.
  FIELDS(Required("contentList", Rewards))
};
// An Amount of 3 brings three entries in the reply's Rewards.
struct BuyShopChestRequest : Action<"buy_shop_chest", BuyShopChestResponse, DelaysWorldChange> {
  std::string ChestId;
  std::string ShopId;
  int Amount = 0;
  FIELDS(ChestId, ShopId, Amount)
};

struct BuyOfferResponse : ActionResponse {
  Db::Reward Reward;
  FIELDS(Named("reward", Reward))
};
struct BuyOfferRequest : Action<"buy_offer", BuyOfferResponse, DelaysWorldChange> {
  std::string OfferKey;
  FIELDS(OfferKey)
};

struct BuyCardsOfferRequest : Action<"buy_cards_offer", EmptyResponse, DelaysWorldChange> {
  int SlotId = 0;
  std::string PrototypeId;
  FIELDS(SlotId, PrototypeId)
};

struct BuySummonerGearRequest : Action<"buy_summoner_gear", EmptyResponse, DelaysWorldChange> {
  std::string GearId;
  FIELDS(GearId)
};

struct UnlockOfferResponse : ActionResponse {
  std::string UnlockedId;
  FIELDS(Named("unlockedId", UnlockedId))
};
// Has no DelaysWorldChange flag, unlike the requests above.
struct UnlockOfferRequest : Action<"unlock_offer", UnlockOfferResponse> {
  std::string OfferId;
  FIELDS(OfferId)
};

struct ClaimFreeGemsRequest : Action<"claim_free_gems", EmptyResponse, DelaysWorldChange> {
  std::string Platform;
  std::string PackageType;
  FIELDS(Platform, PackageType)
};

struct PurchaseResponse : ActionResponse {
  Db::Reward Reward;
  bool Repeated = false;
  FIELDS(Named("reward", Reward), Named("repeated", Repeated))
};
struct PurchaseRequest : Action<"purchase", PurchaseResponse, DelaysWorldChange | Silent> {
  std::string Platform;
  std::string PurchaseData;
  std::string ValidationData;
  std::string PriceInMicropennies;
  std::string CurrencyCode;
  bool DetailedResponse = false;
  FIELDS(Platform, PurchaseData, ValidationData, PriceInMicropennies, CurrencyCode, DetailedResponse)
};

// Has no content of its own, so both FIELDS and its Call in ShopActions have empty lists.
struct CancelVipRequest : Action<"cancel_vip", EmptyResponse> {
  FIELDS()
};

struct ConsumePromoCodeResponse : ActionResponse {
  enum class Results { UsedUp, Invalid, Valid, Expired };

  // Starts as Invalid, so that a result that was never filled in can't pass for a valid code.
  Results Result = Results::Invalid;
  // Empty unless the reply contains a reward, so check it before use.
  std::optional<Db::Reward> Reward;
  FIELDS(Result, Reward)
};
// Repeats the values of the enum. A new result has to be added in both places.
ENUM_NAMES(ConsumePromoCodeResponse::Results, UsedUp, Invalid, Valid, Expired)

struct ConsumePromoCodeRequest : Action<"consume_promo_code", ConsumePromoCodeResponse, DelaysWorldChange> {
  std::string Code;
  FIELDS(Code)
};

// Gems that the player has earned by completing advertisers' offers.
struct OfferWallResponse : ActionResponse {
  int Amount = 0;
  FIELDS(Named("amount", Amount))
};
struct OfferWallSyncRequest : Action<"offerwall_sync", OfferWallResponse> {
  struct Credit {
    std::string CurrencyID;
    int64_t Change = 0;
    int64_t Total = 0;
    FIELDS(CurrencyID, Change, Total)
  };
  // Sent as a nested record with its own three fields.
  Credit CurrencyUpdate;
  FIELDS(CurrencyUpdate)
};
struct OfferWallAckRequest : Action<"offerwall_ack", OfferWallResponse> {
  int Amount = 0;
  FIELDS(Amount)
};

using ShopRequests =
    ActionList<BuyCoinsRequest, BuyItemsRequest, BuyShopChestRequest, BuyOfferRequest, BuyCardsOfferRequest,
               BuySummonerGearRequest, UnlockOfferRequest, ClaimFreeGemsRequest, PurchaseRequest, CancelVipRequest,
               ConsumePromoCodeRequest, OfferWallSyncRequest, OfferWallAckRequest>;

}  // namespace App::Net::Api

namespace App::Net {

// The shop: purchases with coins, gems or money, free items, promo codes and so on.
class ShopActions : public ActionGroup {
public:
  using ActionGroup::ActionGroup;

  Call<Api::BuyCoinsRequest, &Api::BuyCoinsRequest::Amount> BuyCoins{this};
  void BuyItems(const Api::ShopItemList& itemList, EmptyResponseHandler onResponse);
  // The order differs from the request's fields: the amount comes before the shop.
  Call<Api::BuyShopChestRequest, &Api::BuyShopChestRequest::ChestId, &Api::BuyShopChestRequest::Amount,
       &Api::BuyShopChestRequest::ShopId>
      BuyShopChest{this};
  Call<Api::BuyOfferRequest, &Api::BuyOfferRequest::OfferKey> BuyOffer{this};
  // Here too the order is reversed: PrototypeId comes first, then SlotId.
  Call<Api::BuyCardsOfferRequest, &Api::BuyCardsOfferRequest::PrototypeId, &Api::BuyCardsOfferRequest::SlotId>
      BuyCardsOffer{this};
  Call<Api::BuySummonerGearRequest, &Api::BuySummonerGearRequest::GearId> BuySummonerGear{this};
  Call<Api::UnlockOfferRequest, &Api::UnlockOfferRequest::OfferId> UnlockShopOffer{this};
  // PackageType comes before Platform, the reverse of the request. Both are strings, so swapped
  // arguments would still compile.
  Call<Api::ClaimFreeGemsRequest, &Api::ClaimFreeGemsRequest::PackageType, &Api::ClaimFreeGemsRequest::Platform>
      ClaimFreeGems{this};
  // All five values are strings, even the price, so their order needs care. DetailedResponse isn't
  // among them and keeps its default, false.
  Call<Api::PurchaseRequest, &Api::PurchaseRequest::Platform, &Api::PurchaseRequest::PurchaseData,
       &Api::PurchaseRequest::ValidationData, &Api::PurchaseRequest::PriceInMicropennies,
       &Api::PurchaseRequest::CurrencyCode>
      Purchase{this};
  Call<Api::CancelVipRequest> CancelVipSubscription{this};
  Call<Api::ConsumePromoCodeRequest, &Api::ConsumePromoCodeRequest::Code> ConsumePromoCode{this};
  Call<Api::OfferWallSyncRequest, &Api::OfferWallSyncRequest::CurrencyUpdate> OfferWallUpdate{this};
  Call<Api::OfferWallAckRequest, &Api::OfferWallAckRequest::Amount> OfferWallClaimedAck{this};
};

}  // namespace App::Net

// Stands outside App::Net, because a specialization has to be declared in a namespace that
// encloses its template.
template <>
const ValueType& TypeOf<App::Net::Api::ConsumePromoCodeResponse::Results>();
