#include "server/players.h"

#include <openssl/rand.h>

#include <algorithm>

#include "base/date.h"
#include "base/digest.h"

namespace Server {

using namespace Usr::Data;

namespace {

// The cards with which everybody begins.
std::vector<std::string> FirstCards(const Db::Data& data) {
  std::vector<std::string> cards;
  for (const auto& [id, unit] : data.Units) {
    bool isFromStart =
        unit.InTheGame && unit.UnlockedInGame.empty() && unit.UnlockedInLeague <= 1 && unit.Rarity == "Common";
    if (isFromStart && cards.size() < CardTeams::MaxInTeam) cards.push_back(id);
  }
  if (cards.empty() && !data.Units.Empty()) cards.push_back(data.Units.begin()->first);
  return cards;
}

void GiveStartingGear(Turn& turn) {
  bool hasCards = false;
  for (const Db::StartingGearItem& item : turn.Data.StartingGear) {
    if (item.Type == "SC") turn.Profile.SoftCurrency = item.Amount;
    if (item.Type == "HC") turn.Profile.HardCurrency = item.Amount;
    if (item.Type == "Gear") turn.Profile.UnlockedSummonerGear.push_back(item.Value);
    if (item.Type != "Minion") continue;
    turn.GiveCard(item.Value, std::max(item.Amount, 1));
    hasCards = true;
  }
  if (!hasCards) {
    for (const std::string& id : FirstCards(turn.Data)) turn.GiveCard(id, 3);
  }
  turn.Profile.Cards.Teams.resize(CardTeams::MaxTeams);
  int slot = 0;
  for (const auto& [id, card] : turn.Profile.Cards.OwnedCards) {
    if (slot < CardTeams::MaxInTeam) turn.Profile.Cards.Teams[0][slot++] = id;
  }
}

constexpr const char* firstNames[] = {"Mira",  "Tobin", "Ysolde", "Garrick", "Nela",  "Osric", "Fenna",
                                      "Brom",  "Liv",   "Corvin", "Thea",    "Rurik", "Isra",  "Dunstan",
                                      "Wilma", "Egon",  "Sanna",  "Jory",    "Petra", "Halvar"};
constexpr const char* secondNames[] = {"the Bold", "Moss",        "Ironshoe", "of the Mill", "Quickstep",
                                       "Ember",    "the Patient", "Reed",     "Thornhill",   "Candlelight",
                                       "Frost",    "the Loud",    "Oakhand",  "Starling",    "Brook"};

}  // namespace

std::string NewKey() {
  unsigned char bytes[16];
  if (RAND_bytes(bytes, sizeof bytes) != 1) throw Error("This machine gives no random numbers");
  static const char* digits = "0123456789abcdef";
  std::string key;
  for (unsigned char byte : bytes) key.append({digits[byte >> 4], digits[byte & 15]});
  return key;
}

Account NewAccount(const Db::Data& data, Store& store, int64_t now) {
  Account account;
  account.Key = NewKey();
  account.SessionKey = NewKey();
  account.Profile.Id = "P" + std::to_string(10'000 + store.Keys("public").size());
  account.Profile.Name = "";
  account.Profile.Level = 1;
  account.Profile.SoftCurrency = 500;
  account.Profile.HardCurrency = 50;
  account.Profile.AdWatchesAvailable = 20;
  for (std::string_view arena : {Db::Globals::FIRST_ARENA, Db::Globals::TROPHY_ARENA}) {
    for (auto* table :
         {&account.Profile.Trophies, &account.Profile.LeagueIndexes, &account.Profile.HighestLeagueIndexes})
      table->Set(arena, 0);
  }
  store.Write("public", account.Profile.Id, account.Key);

  Turn turn(account, data, store, now);
  GiveStartingGear(turn);
  Json welcome = Json::Object({{"inboxId", 1},
                               {"type", static_cast<int>(InboxMessageTypes::LocalizedMessage)},
                               {"priority", 0},
                               {"actionsTaken", 0},
                               {"created", WriteDate(now)}});
  Db::Reward gift{.Soft = 100, .Hard = 10};
  welcome.Set("payload", Json::Object({{"text", "STR_INBOX_WELCOME"}, {"reward", WriteRecord(gift)}}));
  account.Profile.Inbox.LastId = 1;
  account.Profile.Inbox.Messages.emplace(1, InboxMessageFactory::Create(welcome));
  return account;
}

std::optional<Account> ReadAccount(Store& store, const std::string& key) {
  std::optional<std::string> text = store.Read("player", key);
  if (!text) return std::nullopt;
  return ReadRecord<Account>(Json::Parse(*text, "player"));
}

void WriteAccount(Store& store, const Account& account) {
  store.Write("player", account.Key, WriteRecord(account).Write());
}

std::string RecoveryToken(const Account& account) {
  return HmacSHA1::CreateToken("recover " + account.Profile.Id, account.Key);
}

std::string KeyFor(const Account& viewer, const Account& account) {
  return viewer.Key == account.Key ? account.Key : "p/" + account.Profile.Id;
}

UserInfo PublicInfo(const Account& viewer, const Account& account, const Db::Data& data) {
  const UserProfile& profile = account.Profile;
  UserInfo info{.Key = KeyFor(viewer, account),
                .ClanKey = profile.ClanKey,
                .Id = profile.Id,
                .Name = profile.Name.empty() ? profile.Id : profile.Name,
                .Vip = profile.Vip,
                .LastKnownLevel = profile.Level,
                .LastKnownTrophies = profile.Trophies,
                .LeagueIndexes = profile.LeagueIndexes,
                .Customization = profile.Customization};
  if (static_cast<size_t>(profile.Cards.CurrentTeam) < profile.Cards.Teams.size()) {
    for (const auto& [slot, id] : profile.Cards.Teams[static_cast<size_t>(profile.Cards.CurrentTeam)]) {
      const CardInfo* card = profile.Cards.OwnedCards.Find(id);
      if (card && data.Units.Contains(id)) info.Units.push_back({id, card->Level, card->EquippedPerks});
    }
  }
  info.TeamPower = data.Utils.CalculateTeamPower(info.Units);
  return info;
}

std::optional<UserInfo> FindPlayer(Turn& turn, const std::string& key) {
  if (key == turn.Account.Key) return PublicInfo(turn.Account, turn.Account, turn.Data);
  if (key.starts_with("p/")) {
    auto owner = turn.Store.Read("public", key.substr(2));
    auto account = owner ? ReadAccount(turn.Store, *owner) : std::nullopt;
    if (account) return PublicInfo(turn.Account, *account, turn.Data);
  }
  if (key.starts_with("m/")) {
    const int* trophies = turn.Profile.Trophies.Find(turn.User.MainArena());
    auto number = static_cast<unsigned>(std::strtoul(key.c_str() + 2, nullptr, 10));
    return MakeUpPlayer(turn.Data, number, 1 + turn.Profile.Level / 2, trophies ? *trophies : 0, turn.User.MainArena());
  }
  return std::nullopt;
}

UserInfo MakeUpPlayer(const Db::Data& data, unsigned number, int cardLevel, int trophies, std::string_view arena) {
  std::mt19937 random(number * 2654435761u + 1);
  auto pick = [&](size_t count) { return static_cast<size_t>(random() % count); };
  UserInfo info{.Key = "m/" + std::to_string(number), .Id = "M" + std::to_string(number)};
  info.Name = std::string(firstNames[pick(std::size(firstNames))]) + " " + secondNames[pick(std::size(secondNames))];
  info.Customization.BodyId = pick(2) == 0 ? Db::Globals::SummonerMale : Db::Globals::SummonerFemale;
  info.LastKnownLevel = std::clamp(cardLevel * 2 - 1 + static_cast<int>(pick(3)), 1, data.Globals.MaxSummonerLevel());
  info.LastKnownTrophies.Set(arena, std::max(0, trophies));
  info.LeagueIndexes.Set(arena, 0);

  std::vector<const Db::UnitDefinition*> cards;
  for (const auto& [id, unit] : data.Units) {
    if (unit.InTheGame) cards.push_back(&unit);
  }
  if (cards.empty() && !data.Units.Empty()) cards.push_back(&data.Units.begin()->second);
  std::ranges::shuffle(cards, random);
  cards.resize(std::min<size_t>(cards.size(), CardTeams::MaxInTeam));
  for (const Db::UnitDefinition* card : cards) {
    size_t levels = data.UnitStats.Progressions[card->Rarity].Damage.size();
    int highest = std::min(static_cast<int>(levels), data.Globals.GetMaxUnitLevel(card->Rarity));
    int level = std::clamp(cardLevel, 1, std::max(1, highest));
    info.Units.push_back({card->Id, level, {}});
  }
  info.TeamPower = data.Utils.CalculateTeamPower(info.Units);
  return info;
}

}  // namespace Server
