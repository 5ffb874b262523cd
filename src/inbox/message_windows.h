#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "data/inbox.h"
#include "services/iap_manager.h"

// Parameters of the windows that show messages to the player. The callbacks report the player's answer.
namespace App::Ui {

using Callback = std::function<void()>;

struct PromoRewardData {  // Parameter of "PromoRewardWindow".
  Db::Reward Reward;
  std::string MessageText;
  Callback OnConfirm;
};

struct SpecialDealParams {  // Parameter of "NewShopSpecialDealWindow".
  enum class DisplayLocations { Shop, Game, Event };
  std::shared_ptr<const Usr::Data::ShopOfferMessage> OfferMessage;
  Callback OnBought;
  Callback OnRefuse;
  DisplayLocations Location = DisplayLocations::Game;
  std::optional<Lib::Iap::IAPProduct> IapProduct = {};  // If unset, the window requests it from the store.
};
ENUM_NAMES(SpecialDealParams::DisplayLocations, Shop, Game, Event)

struct GiftData {  // Parameter of "GiftMessageWindow".
  std::shared_ptr<const Usr::Data::ShopOfferMessage> OfferMsg;
  Callback OnClaim;
};

struct TrophyExchangeParams {  // Parameter of "TrophyExchangeWindow".
  int Trophies = 0;
  int Gems = 0;
  Callback OnClaim;
};

struct ClamMsgData {  // Parameter of "ClanMessageWindow".
  std::shared_ptr<const Usr::Data::ClanMessage> ClanMsg;
  Callback OnOK;
};

struct DonationParams {  // Parameter of "ClanDonationWindow".
  std::shared_ptr<const Usr::Data::ClanDonationMessage> Message;
  Callback OnClose;
};

struct EventResultParams {  // Parameter of "EventLeaderboardRewardWindow".
  std::shared_ptr<const Usr::Data::EventResultMessage> Message;
  Callback OnClose;
};

struct ClanChestMsgData {  // Parameter of "ClanChestMessageWindow".
  Callback OnOK;
};

struct ShopItemData;

struct ShopGemsThxData {                          // Parameter of "ShopGemsThxWindow".
  std::shared_ptr<const ShopItemData> Card = {};  // The gem pack. If null, the window shows an image of gems instead.
  std::string Description;
  std::string Title;
  int Amount = 0;
  int Index = 0;  // Determines how many gems fly, not how many the player gets.
  int Bonnus = 0;
  bool Collect = false;
  Callback OnBoughtSuccess;
};

}  // namespace App::Ui
