#include "base/text.h"
#include "data/chest_records.h"
#include "data/globals.h"
#include "data/player_text.h"
#include "data/shop_records.h"
#include "net/shop_actions.h"
#include "server/players.h"
#include "server/receipts.h"
#include "server/request_context.h"
#include "server/request_log.h"

// Purchases, free shop items, promo codes, and the offer wall.
namespace Server {

using namespace Net::Api;
using Extensions::EqualsIgnoreCase;

namespace {

constexpr int64_t Month = 30 * Day;

// Finds a shop item by its value and amount. If `value` is empty, only the amount counts.
const Db::StoreItem& FindItem(const RequestContext& context, std::string_view shop, std::string_view value,
                              int amount) {
  for (const Db::StoreItem& item : FindRequested(context.Data.StoreItems, shop)) {
    if ((value.empty() || item.Value == value) && item.Amount == amount) return item;
  }
  throw InvalidRequest("Invalid/The shop \"" + std::string(shop) + "\" doesn't sell this");
}

// Finds a product that the shop sold before an update. Such products are still valid.
std::optional<Db::StorePackage> FindEarlierPackage(const RequestContext& context, const std::string& product) {
  return context.Store.ReadAs<Db::StorePackage>("package", product);
}

const Db::StorePackage* FindPackage(const RequestContext& context,
                                    const std::function<bool(const Db::StorePackage&)>& matches) {
  for (const auto& [platform, packages] : context.Data.StorePackages) {
    auto package = std::ranges::find_if(packages, matches);
    if (package != packages.end()) return &*package;
  }
  return nullptr;
}

// Returns an offer in the player's inbox, or null. Offers for real money are found even after they have expired,
// because the player may have paid in time.
const Usr::Data::ShopOfferMessage* FindOffer(const RequestContext& context,
                                             const std::function<bool(const Usr::Data::ShopOfferMessage&)>& matches) {
  for (const auto& [id, message] : context.Profile.Inbox.Messages) {
    const auto* offer = dynamic_cast<const Usr::Data::ShopOfferMessage*>(message.get());
    bool hasExpired = offer && !offer->IsIAP() && offer->LastsUntil >= 0 && offer->LastsUntil < context.Now;
    if (offer && !hasExpired && matches(*offer)) return offer;
  }
  return nullptr;
}

// Returns the content of a pack that is no longer in the inbox, because it expired after the player paid, or because
// they paid twice.
std::optional<Db::Reward> FindPackReward(const RequestContext& context, const std::string& platform,
                                         const std::string& product) {
  for (auto [index, pack] : context.Packs) {
    JsonView id = pack["storeIds"][platform];
    if (id.IsText() && id.Text() == product) return ReadRecord<Db::Reward>(pack["reward"]);
  }
  return context.Store.ReadAs<Db::Reward>("pack", product);
}

// Gives the player the content of a pack. Returns everything that the player gets, including the content of the pack's
// chest.
Db::Reward GivePack(RequestContext& context, Db::Reward pack, std::string_view chest) {
  if (context.Data.SlotChests.Contains(chest)) pack += context.RollReward(chest);
  context.GiveReward(pack);
  return pack;
}

Db::Reward GivePurchase(RequestContext& context, const Usr::Data::ShopOfferMessage& offer) {
  Db::Reward reward = GivePack(context, offer.Reward.value_or(Db::Reward()), offer.Chest);
  context.Profile.Inbox.Messages.erase(offer.Id);
  return reward;
}

Db::Reward GivePurchase(RequestContext& context, const Db::StorePackage& package, const Receipt& receipt) {
  Db::Reward reward{.Hard = package.GemAmount + package.BonusGems};
  bool isVip = package.Type == "vip" || package.Type == "subscription";
  if (isVip || package.Type == "monthly") {  // The player gets the rest day by day.
    reward.Hard = package.BonusGems;
    context.StartEffect(isVip ? "vip" : package.Type, Month);
  }
  if (isVip) {
    context.Profile.Vip = true;
    context.Profile.VipAutoRenew = receipt.AutoRenewing;
    context.Profile.SubscriptionToken = package.Type == "subscription" ? receipt.PurchaseToken : "";
  }
  if (package.Type == "dungeonTickets") {
    reward.Hard = package.BonusGems;  // The player gets gems instead of tickets if no current event takes tickets.
    for (auto& event : context.Profile.LiveOpsEvents) {
      const Db::LiveOpsEvent* definition = context.Data.LiveOpsEvents.Find(event.Id);
      bool isOver = event.Status > Usr::Data::ActiveLiveOpsEvent::Statuses::ONGOING;
      if (!definition || !definition->TakesTickets() || isOver) continue;
      event.Stamina += package.GemAmount;  // For these packages, GemAmount is the number of tickets.
      reward.Hard = 0;
    }
  }
  context.GiveReward(reward);
  if (reward.Hard > 0) context.CountForQuests(Tasks::boughtHard, reward.Hard);
  return reward;
}

void BuyCoins(RequestContext& context, const BuyCoinsRequest& request) {
  const Db::StoreItem& item = FindItem(context, "CoinShop", "", request.Amount);
  int coins = item.Amount + std::max(item.Bonus, 0);
  if (item.Value == context.Data.Globals.FreeCoinsId) {
    context.LockFreeItem("FreeSCBundle", Day);
    context.CountForQuests(Tasks::collectFreeItems);
    context.GiveDoublableReward({.Soft = context.Profile.Vip ? coins * 2 : coins}, "shop");
  } else {
    context.Pay(context.Data.Utils.GetStoreItemCost(item));
    context.GiveReward({.Soft = coins});
  }
}

void BuyItems(RequestContext& context, const BuyItemsRequest& request) {
  for (const auto& order : request.Items) {
    if (order.Amount < 1 || order.Amount > 1000)
      throw InvalidRequest("Invalid/Can't buy " + std::to_string(order.Amount) + " items: expected 1 to 1000");
    const Db::StoreItem& item = FindItem(context, request.Shop, order.Value, order.ContentAmount);
    for (int i = 0; i < order.Amount; i++) {
      context.Pay(context.Data.Utils.GetStoreItemCost(item));
      if (HasCard(context.Data, item.Value)) context.GiveCard(item.Value, item.Amount);
      else if (context.Data.SlotChests.Contains(item.Value)) context.RollAndGiveReward(item.Value);
      else throw InvalidRequest("Invalid/\"" + item.Value + "\" is neither a card nor a chest");
    }
  }
}

void BuyShopChest(RequestContext& context, const BuyShopChestRequest& request, BuyShopChestResponse& response) {
  const Db::StoreItem& item = FindItem(context, request.ShopId, request.ChestId, request.Amount);
  bool isFree = item.Value == context.Data.Globals.FreeChestId;
  bool isVipChest = isFree && context.Profile.Vip && !item.VipValue.empty();
  const std::string& chestType = isVipChest ? item.VipValue : item.Value;
  const Db::SlotChestDefinition& chest =
      context.Data.SlotChests[context.Data.Utils.GetScaledChestId(chestType, context.User)];
  if (isFree) {
    context.LockFreeItem("FreeChest", 8 * Hour);
    context.CountForQuests(Tasks::claimedFreeChest);
    context.CountForQuests(Tasks::collectFreeItems);
  }
  if (!isFree) context.Pay(context.Data.Utils.GetChestCost(chest));
  for (int i = 0; i < std::clamp(item.Amount, 1, 100); i++)
    response.Rewards.push_back(context.RollAndGiveReward(chest.ChestId));
}

void BuyCardsOffer(RequestContext& context, const BuyCardsOfferRequest& request) {
  auto& offers = context.Profile.Offers;
  auto slot = size_t(request.SlotId);
  if (slot >= offers.CardOffers.size() || offers.CardOffers[slot].PrototypeId != request.PrototypeId)
    throw OutdatedRequest("STR_MISSED_OFFER");
  const auto offer = offers.CardOffers[slot];
  offers.CardOfferPurchases.resize(offers.CardOffers.size());
  int purchaseCount = offers.CardOfferPurchases[slot];
  bool isFree = Usr::Data::Offers::IsFree(offer);
  if (isFree) {
    context.LockFreeItem("FreeCardOffer", Day, offers.NextCardOfferRefreshTimestamp);
    context.CountForQuests(Tasks::collectFreeItems);
  }
  context.Pay(
      {.Soft = Usr::Data::Offers::GetPrice(offer.BaseSCCost, purchaseCount, /*count*/ 1, offer.BaseSCDiscount),
       .Hard = Usr::Data::Offers::GetPrice(offer.BaseHCCost, purchaseCount, /*count*/ 1, offer.BaseHCDiscount)});
  offers.CardOfferPurchases[slot]++;
  Db::Reward cards;
  cards.Units.Set(offer.PrototypeId, isFree && context.Profile.Vip ? offer.Amount * 2 : offer.Amount);
  if (isFree) context.GiveDoublableReward(cards, "shop");
  else context.GiveReward(cards);
}

// Buys an offer from the inbox for coins or gems.
void BuyOffer(RequestContext& context, const BuyOfferRequest& request, BuyOfferResponse& response) {
  const auto* offer =
      FindOffer(context, [&](const auto& offer) { return offer.Key == request.OfferKey && !offer.IsIAP(); });
  if (!offer) throw OutdatedRequest("STR_MISSED_OFFER");
  context.Pay({.Soft = offer->PriceSoft, .Hard = offer->PriceHard});
  response.Reward = GivePurchase(context, *offer);
}

// Called for deep links to offers. The game opens the shop if the server confirms the ID. At the moment, no offer has
// to be unlocked.
void UnlockOffer(RequestContext&, const UnlockOfferRequest& request, UnlockOfferResponse& response) {
  response.UnlockedId = request.OfferId;
}

void BuySummonerGear(RequestContext& context, const BuySummonerGearRequest& request) {
  auto gear = std::ranges::find(context.Data.SummonerGear, request.GearId, &Db::SummonerGearDefinition::ID);
  if (gear == context.Data.SummonerGear.end())
    throw InvalidRequest("Invalid/There is no gear \"" + request.GearId + "\"");
  if (std::ranges::find(context.Profile.UnlockedSummonerGear, request.GearId) !=
      context.Profile.UnlockedSummonerGear.end())
    return;
  context.Pay({.Soft = gear->SC, .Hard = gear->HC});
  context.GiveReward({.SummonerGear = {gear->ID}});
}

// Gives the gems that players can collect once a day: a few for everybody, and more for each subscription.
void ClaimFreeGems(RequestContext& context, const ClaimFreeGemsRequest& request) {
  bool isForEverybody = request.PackageType == "FreeHCBundle";
  std::string packageType = isForEverybody ? "free" : request.PackageType;
  const Db::StorePackage* package =
      FindPackage(context, [&](const auto& package) { return package.Type == packageType; });
  bool canClaim = isForEverybody || context.FindEffect(request.PackageType);
  if (!package || !canClaim) throw OutdatedRequest("STR_MISSED_SUBSCRIPTION");
  if (isForEverybody) {
    context.LockFreeItem(request.PackageType, Day);
    context.GiveReward({.Hard = package->GemAmount + package->BonusGems});
    context.CountForQuests(Tasks::collectFreeItems);
  } else {
    context.Lock(request.PackageType + "PickedUp", Day);
    context.GiveReward({.Hard = package->GemAmount});  // Subscribers got the bonus when they paid.
  }
}

void Purchase(RequestContext& context, const PurchaseRequest& request, PurchaseResponse& response) {
  if (context.StoreKey.empty() && !context.HasTools)
    throw OutdatedRequest("STR_MISSED_STORE");  // The store keeps the purchase pending until this server accepts it.
  Receipt receipt;
  try {
    receipt = Receipt::Read(request.PurchaseData, request.ValidationData, context.StoreKey);
  } catch (const Error& error) {
    LogRefusal("Rejected a purchase: " + HideTexts(error.what()), "(" + context.Profile.Id + ")");
    throw InvalidRequest("Payment details invalid");
  }
  if (auto buyerKey = context.Store.Read("order", receipt.OrderId); buyerKey && !receipt.IsTest()) {
    if (*buyerKey != context.Account.Key) throw InvalidRequest("Payment details invalid");
    response.Repeated = true;
    // The player hasn't seen the reward yet, so send it again. Older servers didn't store what a pack's chest
    // contained.
    auto soldReward = context.Store.ReadAs<Db::Reward>("sold", receipt.OrderId);
    if (!soldReward) soldReward = FindPackReward(context, request.Platform, receipt.ProductId);
    response.Reward = soldReward.value_or(Db::Reward());
    return;
  }
  // The product is either a package from the shop, or a pack, which is usually still in the inbox as an offer.
  const auto* package = FindPackage(context, [&](const auto& package) { return package.ID == receipt.ProductId; });
  auto earlierPackage = package ? std::nullopt : FindEarlierPackage(context, receipt.ProductId);
  if (earlierPackage) package = &*earlierPackage;
  const auto* offer = FindOffer(context, [&](const auto& offer) {
    const std::string* product = offer.StoreIds.Find(request.Platform);
    return product && *product == receipt.ProductId;
  });
  auto packReward = FindPackReward(context, request.Platform, receipt.ProductId);
  if (!package && !offer && !packReward) throw InvalidRequest("Payment details invalid");
  context.Store.Write("order", receipt.OrderId, context.Account.Key);
  if (package) response.Reward = GivePurchase(context, *package, receipt);
  else if (offer) response.Reward = GivePurchase(context, *offer);
  else
    response.Reward = GivePack(context, StashUnknownCards(context.Data, context.Account, *packReward),
                               context.Store.Read("pack chest", receipt.ProductId).value_or(""));
  if (!package) context.Store.Write("sold", receipt.OrderId, WriteRecord(response.Reward).Write());
  context.Profile.AnalyticsData.PaymentCount++;
}

void CancelVip(RequestContext& context, const CancelVipRequest&) { context.Profile.VipAutoRenew = false; }

void ConsumePromoCode(RequestContext& context, const ConsumePromoCodeRequest& request,
                      ConsumePromoCodeResponse& response) {
  using enum ConsumePromoCodeResponse::Results;
  const PromoCode* code = context.FindCode(Usr::PlayerText::Trim(request.Code));
  if (!code) return;
  if (code->IsExpired) response.Result = Expired;
  else if (context.HasUsed(*code)) response.Result = UsedUp;
  else response.Result = Valid;
  if (response.Result != Valid) return;
  context.Profile.Promocodes.push_back(code->Code);
  response.Reward = StashUnknownCards(context.Data, context.Account, code->Reward);
  context.GiveReward(*response.Reward);
}

// Only the advertisers know what a player has earned. They report it via /earned, which requires --tools on.
void OfferWallSync(RequestContext& context, const OfferWallSyncRequest&, OfferWallResponse& response) {
  if (auto earned = context.Store.Read("earned", context.Profile.Id)) {
    context.Account.UnclaimedGems.push_back(std::atoi(earned->c_str()));
    context.Store.Delete("earned", context.Profile.Id);
  }
  for (int gems : context.Account.UnclaimedGems) response.Amount += gems;
}

// Gives the player the gems that OfferWallSync reported to the game.
void OfferWallAck(RequestContext& context, const OfferWallAckRequest&, OfferWallResponse& response) {
  for (int gems : std::exchange(context.Account.UnclaimedGems, {})) response.Amount += gems;
  context.GiveReward({.Hard = response.Amount});
}

}  // namespace

const PromoCode* RequestContext::FindCode(std::string_view text) const {
  auto found = std::ranges::find_if(Codes, [&](const auto& code) { return EqualsIgnoreCase(code.Code, text); });
  return found == Codes.end() ? nullptr : &*found;
}

bool RequestContext::HasUsed(const PromoCode& code) const {
  return std::ranges::any_of(Profile.Promocodes, [&](const auto& used) { return EqualsIgnoreCase(used, code.Code); });
}

void ActionHandlers::AddShopHandlers() {
  On(BuyCoins);
  On(BuyItems);
  On(BuyShopChest);
  On(BuyCardsOffer);
  On(BuyOffer);
  On(UnlockOffer);
  On(BuySummonerGear);
  On(ClaimFreeGems);
  On(Purchase);
  On(CancelVip);
  On(ConsumePromoCode);
  On(OfferWallSync);
  On(OfferWallAck);
}

}  // namespace Server
