#include "net/shop_actions.h"
#include "server/turn.h"

// All that is bought, and what the shop gives away now and then.
namespace Server {

using namespace Net::Api;

namespace {

constexpr int64_t Hour = 3600'000;
constexpr int GemsOfAFreePackage = 5;

const Db::StoreItem& FindItem(const Turn& turn, std::string_view shop, std::string_view value, int amount) {
  for (const Db::StoreItem& item : turn.Data.StoreItems[shop]) {
    if ((value.empty() || item.Value == value) && item.Amount == amount) return item;
  }
  throw Refusal("Invalid/The shop \"" + std::string(shop) + "\" doesn't sell this");
}

// What may be doubled by watching an advertisement afterwards.
void GiveDoublable(Turn& turn, const Db::Reward& reward) {
  turn.Give(reward);
  turn.Profile.DoublableReward = reward;
}

int Discounted(int price, int discount) { return price > 0 ? std::max(0, price - discount) : 0; }

void BuyCoins(Turn& turn, int amount) {
  const Db::StoreItem& item = FindItem(turn, "CoinShop", "", amount);
  int coins = item.Amount + std::max(item.Bonus, 0);
  if (item.Value == turn.Data.Globals.FreeCoinsId) {
    turn.Lock("FreeSCBundle", 8 * Hour);
    turn.Count(Tasks::collectFreeItems);
    GiveDoublable(turn, {.Soft = turn.Profile.Vip ? coins * 2 : coins});
  } else {
    turn.Pay(turn.Data.Utils.GetStoreItemCost(item));
    turn.Give({.Soft = coins});
  }
}

}  // namespace

void Rules::AddShop() {
  On<BuyCoinsRequest>([](Turn& turn, const auto& ask, auto&) { BuyCoins(turn, ask.Amount); });

  On<BuyItemsRequest>([](Turn& turn, const auto& ask, auto&) {
    for (const auto& order : ask.Items) {
      if (order.Amount < 1 || order.Amount > 1000)
        throw Refusal("Invalid/Nobody buys " + std::to_string(order.Amount) + " of them");
      const Db::StoreItem& item = FindItem(turn, ask.Shop, order.Value, order.ContentAmount);
      for (int i = 0; i < order.Amount; i++) {
        turn.Pay(turn.Data.Utils.GetStoreItemCost(item));
        if (turn.Data.Units.Contains(item.Value)) turn.GiveCard(item.Value, item.Amount);
        else if (turn.Data.SlotChests.Contains(item.Value)) turn.UnpackAndGive(item.Value);
        else throw Refusal("Invalid/\"" + item.Value + "\" can't be bought like this");
      }
    }
  });

  On<BuyShopChestRequest>([](Turn& turn, const auto& ask, auto& answer) {
    const Db::StoreItem& item = FindItem(turn, ask.ShopId, ask.ChestId, ask.Amount);
    bool isFree = item.Value == turn.Data.Globals.FreeChestId;
    const std::string& type = isFree && turn.Profile.Vip && !item.VipValue.empty() ? item.VipValue : item.Value;
    const Db::SlotChestDefinition& chest = turn.Data.SlotChests[turn.Data.Utils.GetScaledChestId(type, turn.User)];
    if (isFree) {
      turn.Lock("FreeChest", 4 * Hour);
      turn.Count(Tasks::claimedFreeChest);
      turn.Count(Tasks::collectFreeItems);
    }
    for (int i = 0; i < std::clamp(item.Amount, 1, 100); i++) {
      if (!isFree)
        turn.Pay(
            {.Soft = Discounted(chest.PriceSC, chest.DiscountSC), .Hard = Discounted(chest.PriceHC, chest.DiscountHC)});
      answer.Rewards.push_back(turn.UnpackAndGive(chest.ChestId));
    }
  });

  On<BuyCardsOfferRequest>([](Turn& turn, const auto& ask, auto&) {
    auto& offers = turn.Profile.Offers;
    auto slot = static_cast<size_t>(ask.SlotId);
    if (slot >= offers.CardOffers.size() || offers.CardOffers[slot].PrototypeId != ask.PrototypeId)
      throw Refusal("Invalid/This offer is over");
    const auto offer = offers.CardOffers[slot];
    offers.CardOfferPurchases.resize(offers.CardOffers.size());
    int bought = offers.CardOfferPurchases[slot];
    bool isFree = Usr::Data::Offers::IsFree(offer);
    if (isFree) turn.Lock("FreeCardOffer", 24 * Hour);
    turn.Pay({.Soft = Usr::Data::Offers::GetPrice(offer.BaseSCCost, bought, 1, offer.BaseSCDiscount),
              .Hard = Usr::Data::Offers::GetPrice(offer.BaseHCCost, bought, 1, offer.BaseHCDiscount)});
    offers.CardOfferPurchases[slot]++;
    turn.GiveCard(offer.PrototypeId, isFree && turn.Profile.Vip ? offer.Amount * 2 : offer.Amount);
  });

  // An offer that came by mail.
  On<BuyOfferRequest>([](Turn& turn, const auto& ask, auto& answer) {
    for (const auto& [id, message] : turn.Profile.Inbox.Messages) {
      const auto* offer = dynamic_cast<const Usr::Data::ShopOfferMessage*>(message.get());
      if (!offer || offer->Key != ask.OfferKey || offer->IsIAP()) continue;
      if (offer->LastsUntil >= 0 && offer->LastsUntil < turn.Now) throw Refusal("Invalid/This offer is over");
      turn.Pay({.Soft = offer->PriceSoft, .Hard = offer->PriceHard});
      answer.Reward = offer->Reward.value_or(Db::Reward());
      turn.Give(answer.Reward);
      turn.Profile.Inbox.Messages.erase(id);
      return;
    }
    throw Refusal("Invalid/This offer is over");
  });
  On<UnlockOfferRequest>([](Turn&, const auto& ask, auto& answer) { answer.UnlockedId = ask.OfferId; });

  On<BuySummonerGearRequest>([](Turn& turn, const auto& ask, auto&) {
    auto gear = std::ranges::find(turn.Data.SummonerGear, ask.GearId, &Db::SummonerGearDefinition::ID);
    if (gear == turn.Data.SummonerGear.end()) throw Refusal("Invalid/There is no gear \"" + ask.GearId + "\"");
    if (std::ranges::find(turn.Profile.UnlockedSummonerGear, ask.GearId) != turn.Profile.UnlockedSummonerGear.end())
      return;
    turn.Pay({.Soft = gear->SC, .Hard = gear->HC});
    turn.Give({.SummonerGear = {gear->ID}});
  });

  On<ClaimFreeGemsRequest>([](Turn& turn, const auto&, auto&) {
    turn.Lock("FreeHCBundle", 24 * Hour);
    turn.Count(Tasks::collectFreeItems);
    turn.Give({.Hard = GemsOfAFreePackage});
  });

  // There is no store behind this server: whatever carries the id of a product counts as paid, once.
  On<PurchaseRequest>([](Turn& turn, const auto& ask, auto& answer) {
    Json purchase;
    try {
      purchase = Json::Parse(ask.PurchaseData, "purchase data");
    } catch (const JsonError&) {
      throw Refusal("Payment details invalid");
    }
    JsonView product = purchase["productId"], order = purchase["orderId"];
    if (!product.IsText() || !order.IsText()) throw Refusal("Payment details invalid");
    auto& used = turn.Account.UsedPurchases;
    if (std::ranges::find(used, order.Text()) != used.end()) {
      answer.Repeated = true;
      return;
    }
    for (const auto& [platform, packages] : turn.Data.StorePackages) {
      auto package = std::ranges::find(packages, product.Text(), &Db::StorePackage::ID);
      if (package == packages.end()) continue;
      used.push_back(order.Text());
      answer.Reward.Hard = package->GemAmount + package->BonusGems;
      turn.Give(answer.Reward);
      turn.Count(Tasks::boughtHard, answer.Reward.Hard);
      turn.Profile.AnalyticsData.PaymentCount++;
      if (package->Type == "vip" || package->Type == "subscription") {
        turn.Profile.Vip = turn.Profile.VipAutoRenew = true;
        turn.Profile.SubscriptionToken = order.Text();
        turn.Profile.TimedEffects.push_back(
            {.EffectType = package->ID, .LastsUntil = turn.Now + 30 * 24 * Hour, .StartedAt = turn.Now});
      }
      return;
    }
    throw Refusal("Payment details invalid");
  });
  On<CancelVipRequest>([](Turn& turn, const auto&, auto&) { turn.Profile.VipAutoRenew = false; });

  On<ConsumePromoCodeRequest>([](Turn& turn, const auto& ask, auto& answer) {
    using enum ConsumePromoCodeResponse::Results;
    if (ask.Code != "WELCOME") return;  // The only one there is.
    auto& used = turn.Profile.Promocodes;
    answer.Result = std::ranges::find(used, ask.Code) == used.end() ? Valid : UsedUp;
    if (answer.Result == UsedUp) return;
    used.push_back(ask.Code);
    answer.Reward = Db::Reward{.Soft = 500, .Hard = 50};
    turn.Give(*answer.Reward);
  });

  On<OfferWallSyncRequest>([](Turn& turn, const auto& ask, auto& answer) {
    if (ask.CurrencyUpdate.Change > 0 && ask.CurrencyUpdate.Change <= 1000) {
      turn.Account.UnclaimedGems.push_back(static_cast<int>(ask.CurrencyUpdate.Change));
    }
    for (int gems : turn.Account.UnclaimedGems) answer.Amount += gems;
  });
  On<OfferWallAckRequest>([](Turn& turn, const auto&, auto& answer) {
    for (int gems : std::exchange(turn.Account.UnclaimedGems, {})) answer.Amount += gems;
    turn.Give({.Hard = answer.Amount});
  });
}

}  // namespace Server
