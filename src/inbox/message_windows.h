#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "data/inbox.h"
#include "services/iap_manager.h"

// What the windows get that show the player's messages. Each tells when it has been answered.
namespace App::Ui {

using Callback = std::function<void()>;

struct PromoRewardData {  // "PromoRewardWindow"
  Db::Reward Reward;
  std::string MessageText;
  Callback OnConfirm;
};

struct SpecialDealParams {  // "NewShopSpecialDealWindow"
  enum class DisplayLocations { Shop, Game, Event };
  std::shared_ptr<const Usr::Data::ShopOfferMessage> OfferMessage;
  Callback OnBought;
  Callback OnRefuse;
  DisplayLocations Location = DisplayLocations::Game;
  std::optional<Lib::Iap::IAPProduct> IapProduct = {};  // Else the window asks the store.
};
ENUM_NAMES(SpecialDealParams::DisplayLocations, Shop, Game, Event)

struct GiftData {  // "GiftMessageWindow"
  std::shared_ptr<const Usr::Data::ShopOfferMessage> OfferMsg;
  Callback OnClaim;
};

struct TrophyExchangeParams {  // "TrophyExchangeWindow"
  int Trophies = 0;
  int Gems = 0;
  Callback OnClaim;
};

struct ClamMsgData {  // "ClanMessageWindow"
  std::shared_ptr<const Usr::Data::ClanMessage> ClanMsg;
  Callback OnOK;
};

struct DonationParams {  // "ClanDonationWindow"
  std::shared_ptr<const Usr::Data::ClanDonationMessage> Message;
  Callback OnClose;
};

struct EventResultParams {  // "EventLeaderboardRewardWindow"
  std::shared_ptr<const Usr::Data::EventResultMessage> Message;
  Callback OnClose;
};

struct ClanChestMsgData {  // "ClanChestMessageWindow"
  Callback OnOK;
};

struct ShopItemData;

struct ShopGemsThxData {                          // "ShopGemsThxWindow"
  std::shared_ptr<const ShopItemData> Card = {};  // What was bought; else the picture of the VIPs.
  std::string Description;
  std::string Title;
  int Amount = 0;
  int Index = 0;
  int Bonnus = 0;
  bool Collect = false;
  Callback OnBoughtSuccess;
};

}  // namespace App::Ui
