/*
 * Handles purchases for coins, gems and money, along with free items, promo codes and gems from
 * the offer wall. Most handlers look up what is on sale, pay or lock it through Turn, and then
 * give the goods. Purchase instead relies on a receipt, and looks for its product among the
 * packages, the inbox offers and the packs, in this order of preference. It notes the order in
 * Store, so that a receipt sent again is answered but not honoured twice. Offer wall gems wait in
 * Account.UnclaimedGems between OfferWallSync, which only reports them, and OfferWallAck, which
 * gives them.
 */
#include "base/text.h"
#include "data/chest_records.h"
#include "data/globals.h"
#include "data/shop_records.h"
#include "data/writing.h"
#include "net/shop_actions.h"
#include "server/players.h"
#include "server/receipts.h"
#include "server/turn.h"

// All that is bought, and what the shop gives away now and then.
namespace Server {

using namespace Net::Api;
using Extensions::SameInAnyCase;

namespace {

constexpr int64_t Month = 30 * Day;

// An empty `value` matches any item, so that coins can be found by their amount alone. The first
// match wins, hence two items of a shop need to differ in value or amount.
const Db::StoreItem& FindItem(const Turn& turn, std::string_view shop, std::string_view value, int amount) {
  for (const Db::StoreItem& item : turn.Data.StoreItems[shop]) {
    if ((value.empty() || item.Value == value) && item.Amount == amount) return item;
  }
  throw Refusal("Invalid/The shop \"" + std::string(shop) + "\" doesn't sell this");
}

// What the shop sold before an update is still worth its money.
std::optional<Db::StorePackage> FindEarlierPackage(const Turn& turn, const std::string& product) {
  return turn.Store.ReadAs<Db::StorePackage>("package", product);
}

// Searches the packages of all platforms and returns the first match, or null. The pointer leads
// into turn.Data.
const Db::StorePackage* FindPackage(const Turn& turn, const std::function<bool(const Db::StorePackage&)>& isMeant) {
  for (const auto& [platform, packages] : turn.Data.StorePackages) {
    auto package = std::ranges::find_if(packages, isMeant);
    if (package != packages.end()) return &*package;
  }
  return nullptr;
}

// Who has paid money gets it also when the time was over meanwhile.
const Usr::Data::ShopOfferMessage* FindOffer(const Turn& turn,
                                             const std::function<bool(const Usr::Data::ShopOfferMessage&)>& isMeant) {
  for (const auto& [id, message] : turn.Profile.Inbox.Messages) {
    const auto* offer = dynamic_cast<const Usr::Data::ShopOfferMessage*>(message.get());
    // A negative LastsUntil means that the offer has no end. One that ends exactly now can still
    // be bought.
    bool isOver = offer && !offer->IsIAP() && offer->LastsUntil >= 0 && offer->LastsUntil < turn.Now;
    if (offer && !isOver && isMeant(*offer)) return offer;
  }
  return nullptr;
}

// What is in a pack that has left the inbox since the player paid for it: its time was over, or they paid twice.
std::optional<Db::Reward> FindPack(const Turn& turn, const std::string& platform, const std::string& product) {
  for (auto [index, pack] : turn.Packs) {
    // The same pack can have another product name on each platform, or none, which is why the type
    // is checked before the text is compared.
    JsonView id = pack["storeIds"][platform];
    if (id.IsText() && id.Text() == product) return ReadRecord<Db::Reward>(pack["reward"]);
  }
  return turn.Store.ReadAs<Db::Reward>("pack", product);
}

// What comes out of its chest is told with the rest.
Db::Reward GivePack(Turn& turn, Db::Reward pack, std::string_view chest) {
  // A chest that isn't defined, or an empty name, adds nothing.
  if (turn.Data.SlotChests.Contains(chest)) pack += turn.Unpack(chest);
  turn.Give(pack);
  return pack;
}

Db::Reward Sell(Turn& turn, const Usr::Data::ShopOfferMessage& offer) {
  Db::Reward reward = GivePack(turn, offer.Reward.value_or(Db::Reward()), offer.Chest);
  // The offer goes with its message, so this comes last, and callers must not use their pointer to
  // it afterwards.
  turn.Profile.Inbox.Messages.erase(offer.Id);
  return reward;
}

// A plain package with 500 gems and 50 bonus gems gives 550 at once. A "vip", "subscription" or
// "monthly" one gives the 50 now and starts an effect of 30 days, during which ClaimFreeGems hands
// out the daily part.
Db::Reward Sell(Turn& turn, const Db::StorePackage& package, const Receipt& receipt) {
  Db::Reward reward{.Hard = package.GemAmount + package.BonusGems};
  bool isVip = package.Type == "vip" || package.Type == "subscription";
  if (isVip || package.Type == "monthly") {  // The rest comes day by day.
    reward.Hard = package.BonusGems;
    turn.StartEffect(isVip ? "vip" : package.Type, Month);
  }
  if (isVip) {
    turn.Profile.Vip = true;
    turn.Profile.VipAutoRenew = receipt.AutoRenewing;
    // Only a subscription has a token to keep; buying "vip" clears an earlier one.
    turn.Profile.SubscriptionToken = package.Type == "subscription" ? receipt.PurchaseToken : "";
  }
  if (package.Type == "dungeonTickets") {
    reward.Hard = package.BonusGems;  // What they are worth when the cave has closed since they were paid for.
    for (auto& event : turn.Profile.LiveOpsEvents) {
      const Db::LiveOpsEvent* definition = turn.Data.LiveOpsEvents.Find(event.Id);
      // This relies on the order of Statuses: whatever comes after ONGOING counts as over.
      bool isOver = event.Status > Usr::Data::ActiveLiveOpsEvent::Statuses::ONGOING;
      if (!definition || !definition->TakesTickets() || isOver) continue;
      // For tickets, GemAmount is a number of stamina points. Each open event that takes tickets
      // gets all of them, even beyond its maximum, which RenewEvents respects. One such event is
      // enough to cancel the gems.
      event.Stamina += package.GemAmount;
      reward.Hard = 0;
    }
  }
  turn.Give(reward);
  if (reward.Hard > 0) turn.Count(Tasks::boughtHard, reward.Hard);
  return reward;
}

void BuyCoins(Turn& turn, const BuyCoinsRequest& ask) {
  const Db::StoreItem& item = FindItem(turn, "CoinShop", "", ask.Amount);
  // The item is found by its amount without the bonus. With 1000 coins and a bonus of 100 this
  // makes 1100, or 2200 if it is the free item and the player is a VIP; a negative bonus counts as
  // none.
  int coins = item.Amount + std::max(item.Bonus, 0);
  if (item.Value == turn.Data.Globals.FreeCoinsId) {
    turn.LockFreeItem("FreeSCBundle", Day);
    turn.Count(Tasks::collectFreeItems);
    turn.GiveDoublable({.Soft = turn.Profile.Vip ? coins * 2 : coins}, "shop");
  } else {
    turn.Pay(turn.Data.Utils.GetStoreItemCost(item));
    turn.Give({.Soft = coins});
  }
}

void BuyItems(Turn& turn, const BuyItemsRequest& ask) {
  for (const auto& order : ask.Items) {
    // The upper limit also bounds the loop below, which pays and gives piece by piece.
    if (order.Amount < 1 || order.Amount > 1000)
      throw Refusal("Invalid/Nobody buys " + std::to_string(order.Amount) + " of them");
    // ContentAmount tells which item is meant, Amount how often it is bought: 10 and 3 mean three
    // payments and, for a card, 30 copies.
    const Db::StoreItem& item = FindItem(turn, ask.Shop, order.Value, order.ContentAmount);
    for (int i = 0; i < order.Amount; i++) {
      turn.Pay(turn.Data.Utils.GetStoreItemCost(item));
      if (HasCard(turn.Data, item.Value)) turn.GiveCard(item.Value, item.Amount);
      else if (turn.Data.SlotChests.Contains(item.Value)) turn.UnpackAndGive(item.Value);
      else throw Refusal("Invalid/\"" + item.Value + "\" can't be bought like this");
    }
  }
}

void BuyShopChest(Turn& turn, const BuyShopChestRequest& ask, BuyShopChestResponse& answer) {
  const Db::StoreItem& item = FindItem(turn, ask.ShopId, ask.ChestId, ask.Amount);
  bool isFree = item.Value == turn.Data.Globals.FreeChestId;
  // For the free chest, VIPs get the better one if the item names it. The choice is made before
  // scaling, so that it is the chosen chest that is fitted to the player.
  const std::string& type = isFree && turn.Profile.Vip && !item.VipValue.empty() ? item.VipValue : item.Value;
  const Db::SlotChestDefinition& chest = turn.Data.SlotChests[turn.Data.Utils.GetScaledChestId(type, turn.User)];
  if (isFree) {
    turn.LockFreeItem("FreeChest", 8 * Hour);
    turn.Count(Tasks::claimedFreeChest);
    turn.Count(Tasks::collectFreeItems);
  }
  if (!isFree) turn.Pay(turn.Data.Utils.GetChestCost(chest));
  // An amount of 0 still opens one chest, and more than 100 are never opened.
  for (int i = 0; i < std::clamp(item.Amount, 1, 100); i++) answer.Rewards.push_back(turn.UnpackAndGive(chest.ChestId));
}

void BuyCardsOffer(Turn& turn, const BuyCardsOfferRequest& ask) {
  auto& offers = turn.Profile.Offers;
  // A negative slot becomes a huge number here and so fails the check of the size. Comparing the
  // prototype as well catches offers that were replaced after the player saw them.
  auto slot = size_t(ask.SlotId);
  if (slot >= offers.CardOffers.size() || offers.CardOffers[slot].PrototypeId != ask.PrototypeId)
    throw Missed("STR_MISSED_OFFER");
  const auto offer = offers.CardOffers[slot];
  // Keeps one counter per offer; slots without one start at 0.
  offers.CardOfferPurchases.resize(offers.CardOffers.size());
  int bought = offers.CardOfferPurchases[slot];
  bool isFree = Usr::Data::Offers::IsFree(offer);
  if (isFree) {
    turn.LockFreeItem("FreeCardOffer", Day, offers.NextCardOfferRefreshTimestamp);
    turn.Count(Tasks::collectFreeItems);
  }
  // The price depends on how many were bought from this slot before, so the counter may only rise
  // after the payment.
  turn.Pay({.Soft = Usr::Data::Offers::GetPrice(offer.BaseSCCost, bought, 1, offer.BaseSCDiscount),
            .Hard = Usr::Data::Offers::GetPrice(offer.BaseHCCost, bought, 1, offer.BaseHCDiscount)});
  offers.CardOfferPurchases[slot]++;
  Db::Reward cards;
  cards.Units.Set(offer.PrototypeId, isFree && turn.Profile.Vip ? offer.Amount * 2 : offer.Amount);
  if (isFree) turn.GiveDoublable(cards, "shop");
  else turn.Give(cards);
}

// An offer that came by mail.
void BuyOffer(Turn& turn, const BuyOfferRequest& ask, BuyOfferResponse& answer) {
  // Offers for money are left out, since they need a receipt and go through Purchase.
  const auto* offer = FindOffer(turn, [&](const auto& offer) { return offer.Key == ask.OfferKey && !offer.IsIAP(); });
  if (!offer) throw Missed("STR_MISSED_OFFER");
  // Payment has to come first, because Sell removes the offer that holds the prices.
  turn.Pay({.Soft = offer->PriceSoft, .Hard = offer->PriceHard});
  answer.Reward = Sell(turn, *offer);
}

void UnlockOffer(Turn&, const UnlockOfferRequest& ask, UnlockOfferResponse& answer) { answer.UnlockedId = ask.OfferId; }

void BuySummonerGear(Turn& turn, const BuySummonerGearRequest& ask) {
  auto gear = std::ranges::find(turn.Data.SummonerGear, ask.GearId, &Db::SummonerGearDefinition::ID);
  if (gear == turn.Data.SummonerGear.end()) throw Refusal("Invalid/There is no gear \"" + ask.GearId + "\"");
  // Gear that the player already has isn't paid for again, so a repeated request does no harm.
  if (std::ranges::find(turn.Profile.UnlockedSummonerGear, ask.GearId) != turn.Profile.UnlockedSummonerGear.end())
    return;
  turn.Pay({.Soft = gear->SC, .Hard = gear->HC});
  turn.Give({.SummonerGear = {gear->ID}});
}

// A few gems a day: for everybody, and more for subscribers.
void ClaimFreeGems(Turn& turn, const ClaimFreeGemsRequest& ask) {
  bool isForAll = ask.PackageType == "FreeHCBundle";
  const Db::StorePackage* package =
      FindPackage(turn, [&](const auto& package) { return package.Type == (isForAll ? "free" : ask.PackageType); });
  // Apart from the bundle for everybody, the package type is also the name of the effect that must
  // still be running.
  if (!package || (!isForAll && !turn.FindEffect(ask.PackageType))) throw Missed("STR_MISSED_SUBSCRIPTION");
  if (isForAll) turn.LockFreeItem(ask.PackageType, Day);
  else turn.Lock(ask.PackageType + "PickedUp", Day);
  // Subscribers got the bonus gems when they paid, in Sell, so only GemAmount is due each day. The
  // free bundle was never sold and includes both.
  turn.Give({.Hard = isForAll ? package->GemAmount + package->BonusGems : package->GemAmount});
  if (isForAll) turn.Count(Tasks::collectFreeItems);
}

void Purchase(Turn& turn, const PurchaseRequest& ask, PurchaseResponse& answer) {
  if (turn.StoreKey.empty() && !turn.HasTools) throw Missed("STR_MISSED_STORE");  // Until then the store keeps it.
  Receipt receipt;
  // Whatever goes wrong while the receipt is read, the player gets the same refusal.
  try {
    receipt = Receipt::Read(ask.PurchaseData, ask.ValidationData, turn.StoreKey);
  } catch (const Error&) {
    throw Refusal("Payment details invalid");
  }
  // The entry holds the account that used the order. For that account the contents are only told
  // again, not given; any other account is refused. Test receipts skip this and can be used
  // repeatedly.
  if (auto buyer = turn.Store.Read("order", receipt.OrderId); buyer && !receipt.IsTest()) {
    if (*buyer != turn.Account.Key) throw Refusal("Payment details invalid");
    answer.Repeated = true;
    // They haven't seen it yet. Earlier servers didn't remember what came out of a pack.
    auto sold = turn.Store.ReadAs<Db::Reward>("sold", receipt.OrderId);
    if (!sold) sold = FindPack(turn, ask.Platform, receipt.ProductId);
    answer.Reward = sold.value_or(Db::Reward());
    return;
  }
  const auto* package = FindPackage(turn, [&](const auto& package) { return package.ID == receipt.ProductId; });
  auto earlier = package ? std::nullopt : FindEarlierPackage(turn, receipt.ProductId);
  // The pointer now leads into `earlier`, which therefore has to live until the package is sold.
  if (earlier) package = &*earlier;
  const auto* offer = FindOffer(turn, [&](const auto& offer) {
    const std::string* product = offer.StoreIds.Find(ask.Platform);
    return product && *product == receipt.ProductId;
  });
  auto pack = FindPack(turn, ask.Platform, receipt.ProductId);
  // Refusing before the order is noted leaves the receipt unused, so it can be sent again once the
  // product is known.
  if (!package && !offer && !pack) throw Refusal("Payment details invalid");
  turn.Store.Write("order", receipt.OrderId, turn.Account.Key);
  if (package) answer.Reward = Sell(turn, *package, receipt);
  else if (offer) answer.Reward = Sell(turn, *offer);
  else
    answer.Reward = GivePack(turn, SetUnknownAside(turn.Data, turn.Account, *pack),
                             turn.Store.Read("pack chest", receipt.ProductId).value_or(""));
  // Kept for the repeated case above, because an offer is gone from the inbox by then and a
  // chest's contents can't be worked out again.
  if (!package) turn.Store.Write("sold", receipt.OrderId, WriteRecord(answer.Reward).Write());
  turn.Profile.AnalyticsData.PaymentCount++;
}

// Only the renewal ends; the VIP status and its effect are left as they are.
void CancelVip(Turn& turn, const CancelVipRequest&) { turn.Profile.VipAutoRenew = false; }

void ConsumePromoCode(Turn& turn, const ConsumePromoCodeRequest& ask, ConsumePromoCodeResponse& answer) {
  using enum ConsumePromoCodeResponse::Results;
  const PromoCode* code = turn.FindCode(Usr::Writing::WithoutOuterBlanks(ask.Code));
  if (!code) return;
  // A code that is over is reported as expired even to those who have used it.
  answer.Result = code->IsOver ? Expired : turn.HasUsed(*code) ? UsedUp : Valid;
  if (answer.Result != Valid) return;
  // The code is stored as it is defined, not as it was typed; HasUsed ignores case anyway.
  turn.Profile.Promocodes.push_back(code->Code);
  answer.Reward = SetUnknownAside(turn.Data, turn.Account, code->Reward);
  turn.Give(*answer.Reward);
}

// What a player has earned only the advertisers can say.
void OfferWallSync(Turn& turn, const OfferWallSyncRequest&, OfferWallResponse& answer) {
  if (auto earned = turn.Store.Read("earned", turn.Profile.Id)) {
    // The gems move from Store to the account, where they stay until OfferWallAck. If 30 are
    // waiting and 20 were earned, this and each further sync report 50, provided nothing new comes
    // in.
    turn.Account.UnclaimedGems.push_back(std::atoi(earned->c_str()));
    turn.Store.Delete("earned", turn.Profile.Id);
  }
  for (int gems : turn.Account.UnclaimedGems) answer.Amount += gems;
}

void OfferWallAck(Turn& turn, const OfferWallAckRequest&, OfferWallResponse& answer) {
  // The list is emptied while it is summed up, so a second acknowledgement gives 0. Gems that
  // reached Store after the last sync aren't touched and wait for the next one.
  for (int gems : std::exchange(turn.Account.UnclaimedGems, {})) answer.Amount += gems;
  turn.Give({.Hard = answer.Amount});
}

}  // namespace

// Ignores case. The pointer leads into Codes, and is null if there is no such code.
const PromoCode* Turn::FindCode(std::string_view text) const {
  auto found = std::ranges::find_if(Codes, [&](const auto& code) { return SameInAnyCase(code.Code, text); });
  return found == Codes.end() ? nullptr : &*found;
}

bool Turn::HasUsed(const PromoCode& code) const {
  return std::ranges::any_of(Profile.Promocodes, [&](const auto& used) { return SameInAnyCase(used, code.Code); });
}

// On learns the type of the request from each function's parameters. The generic lambdas of the
// event rules don't reveal theirs, so there it is written out.
void Rules::AddShop() {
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
