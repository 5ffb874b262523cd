#include "server/players.h"

#include <fmt/format.h>
#include <openssl/rand.h>

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <map>

#include "base/date.h"
#include "base/digest.h"
#include "data/chest_records.h"
#include "data/globals.h"
#include "data/shop_records.h"
#include "server/bots.h"
#include "server/trophies.h"

namespace Server {

using namespace Usr::Data;

namespace {

// Returns the cards for new players if the game database doesn't define any.
std::vector<std::string> DefaultStartingCards(const Db::Data& data) {
  std::vector<std::string> cards;
  for (const auto& [id, unit] : data.Units) {
    bool isFromStart =
        unit.InTheGame && unit.UnlockedInGame.empty() && unit.UnlockedInLeague <= 1 && unit.Rarity == "Common";
    if (isFromStart && cards.size() < CardTeams::MaxInTeam) cards.push_back(id);
  }
  if (cards.empty() && !data.Units.Empty()) cards.push_back(data.Units.begin()->first);
  return cards;
}

void GiveStartingGear(RequestContext& context) {
  bool hasCards = false;
  for (const Db::StartingGearItem& item : context.Data.StartingGear) {
    if (item.Type == "SC") context.Profile.SoftCurrency = item.Amount;
    if (item.Type == "HC") context.Profile.HardCurrency = item.Amount;
    if (item.Type == "Gear") context.Profile.UnlockedSummonerGear.push_back(item.Value);
    if (item.Type != "Minion" || !HasCard(context.Data, item.Value)) continue;
    context.GiveCard(item.Value, std::max(item.Amount, 1));
    hasCards = true;
  }
  if (!hasCards) {
    for (const std::string& id : DefaultStartingCards(context.Data)) context.GiveCard(id, 3);
  }
}

// Returns a bot's look: random clothes, or the body of another summoner. `gender` is what the bot's name suggests, and
// `isWoman` only matters if the name is gender-neutral.
CustomizationConfig GenerateBotAvatar(const Db::Data& data, unsigned number, Bots::Gender gender, bool isWoman) {
  // Use a separate generator, so that the look doesn't affect the bot's cards.
  std::mt19937 random(number * 2246822519u + 7);
  auto oneIn = [&](unsigned times) { return random() % times == 0; };
  auto pickFrom = [&](const auto& list) { return list[random() % std::size(list)]; };
  std::map<std::string_view, std::vector<std::string>> wardrobe;
  for (const Db::SummonerGearDefinition& piece : data.SummonerGear) {
    if (piece.InShop) wardrobe[piece.Type].push_back(piece.ID);
  }
  if (const auto& bodies = wardrobe["bodyId"]; gender == Bots::AnyGender && oneIn(3) && !bodies.empty())
    return {.BodyId = pickFrom(bodies)};
  if (gender != Bots::AnyGender) isWoman = gender == Bots::Woman;
  CustomizationConfig look{.BodyId = std::string(isWoman ? Db::Globals::SummonerFemale : Db::Globals::SummonerMale)};
  for (const auto& [type, pieces] : wardrobe) {
    bool isForWomen = type.starts_with("f_");
    if (type == "bodyId" || isForWomen != isWoman) continue;
    if (type.ends_with("hat") && !oneIn(3)) continue;
    look.SpriteOptions.Set(std::string(type), pickFrom(pieces));
  }
  look.SpriteOptions.Set(isWoman ? "f_skin_color" : "skin_color", pickFrom(Bots::Skins));
  return look;
}

// Returns a new public ID. The last one is stored, because listing all IDs would take longer with each new player.
std::string CreatePublicId(Store& store) {
  std::optional<std::string> lastId = store.Read("last", "public");
  // Older servers didn't store it, but numbered all players from 10,000 upwards.
  size_t number = lastId ? std::stoul(*lastId) + 1 : 10'000 + store.Keys("public").size();
  store.Write("last", "public", std::to_string(number));
  return "P" + std::to_string(number);
}

constexpr auto Overview = "player overview";  // The record kind for overviews. The key is the player's public ID.

// What others see of a player. It is stored in a small record of its own, because reading an account takes several
// times as long.
struct PlayerOverview {
  UserInfo Info;           // Without Key and Name, and with cards and levels that may no longer exist.
  std::string Name;        // Stored separately, because reading a UserInfo replaces an empty name and escapes tags.
  int64_t LastSeenAt = 0;  // Rounded down to a minute, so that this record doesn't change with each batch.
  FIELDS(Info, Name, LastSeenAt)
};

PlayerOverview BuildOverview(const Account& account) {
  const UserProfile& profile = account.Profile;
  UserInfo info{.ClanKey = profile.ClanKey,
                .Id = profile.Id,
                .Vip = profile.Vip,
                .LastKnownLevel = profile.Level,
                .LastKnownTrophies = profile.Trophies,
                .LeagueIndexes = profile.LeagueIndexes,
                .Customization = profile.Customization};
  if (size_t(profile.Cards.CurrentTeam) < profile.Cards.Teams.size()) {
    for (const auto& [slot, id] : profile.Cards.Teams[size_t(profile.Cards.CurrentTeam)]) {
      if (const CardInfo* card = profile.Cards.OwnedCards.Find(id))
        info.Units.push_back({id, card->Level, card->EquippedPerks});
    }
  }
  int64_t lastSeenAt = account.LastSeenAt / Minute * Minute;  // Rounded, so that the overview rarely changes.
  return {std::move(info), profile.Name, lastSeenAt};
}

void WriteOverview(Store& store, const Account& account) {
  std::string text = WriteRecord(BuildOverview(account)).Write();
  if (store.Read(Overview, account.Profile.Id) != text) store.Write(Overview, account.Profile.Id, text);
}

std::optional<PlayerOverview> ReadOverview(Store& store, const std::string& publicId) {
  if (auto overview = store.ReadAs<PlayerOverview>(Overview, publicId)) return overview;
  // The overview is missing, for example because the account was written by an older server.
  auto key = store.Read("public", publicId);
  auto account = key ? ReadAccount(store, *key) : std::nullopt;
  if (!account) return std::nullopt;
  WriteOverview(store, *account);
  return BuildOverview(*account);
}

}  // namespace

std::string NewKey() {
  unsigned char bytes[16];
  if (RAND_bytes(bytes, sizeof bytes) != 1) throw Error("Can't create a key: this machine provides no random numbers");
  static const char* digits = "0123456789abcdef";
  std::string key;
  for (unsigned char byte : bytes) key.append({digits[byte >> 4], digits[byte & 15]});
  return key;
}

Account NewAccount(const Db::Data& data, Store& store, int64_t now) {
  Account account;
  account.Key = NewKey();
  account.SessionKey = NewKey();
  account.Profile.Id = CreatePublicId(store);
  account.Battle.clear();  // The default, "any", is only for accounts from older servers.
  account.CreatedAt = now;
  // Devices remember the number of the last message that was read. So players who start over must get higher numbers
  // than before.
  account.Profile.Inbox.LastId = int(now / Minute);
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
  store.Write("public id", account.Key, account.Profile.Id);

  RequestContext context(account, data, store, now);
  GiveStartingGear(context);
  PostToInbox(account, now, InboxMessageTypes::PlainText, Json::Object({{"text", "STR_INBOX_WELCOME"}}),
              {.Soft = 100, .Hard = 10});
  return account;
}

void CompleteMissionsBefore(const Db::Data& data, Account& account, std::string_view mission) {
  UserProfile& player = account.Profile;
  const Db::Mission& nextMission = data.Missions[mission];
  const std::string* previousId = &nextMission.PreviousMissionId;
  // Stops at a mission that was already completed, because all missions before it were completed, too.
  while (!previousId->empty() && player.Progress.CompletedMissions.insert(*previousId).second)
    previousId = &data.Missions[*previousId].PreviousMissionId;

  // The map may require a certain league in the arena for this mission.
  constexpr std::string_view arena = Db::Globals::FIRST_ARENA;
  const auto* leagues = data.Leagues.Find(arena);
  if (!leagues || nextMission.League < 1 || size_t(nextMission.League) > data.MapProgress.size()) return;
  auto requiredLeague = size_t(data.MapProgress[size_t(nextMission.League) - 1].front().UnlockedInLeague);
  if (requiredLeague >= leagues->size() || player.Trophies.GetOrAdd(arena) >= (*leagues)[requiredLeague].Start) return;
  player.Trophies.Set(arena, (*leagues)[requiredLeague].Start);
  player.LeagueIndexes.Set(arena, int(requiredLeague));
  player.HighestLeagueIndexes.Set(arena, int(requiredLeague));
}

std::optional<Account> ReadAccount(Store& store, const std::string& key) {
  auto account = store.ReadAs<Account>("player", key);
  if (account) return account;
  // If the account is damaged, also delete its overview, so that others no longer see the player.
  if (auto publicId = store.Read("public id", key)) store.Delete(Overview, *publicId);
  return std::nullopt;
}

void WriteAccount(Store& store, const Account& account) {
  store.Write("player", account.Key, WriteRecord(account).Write());
  WriteOverview(store, account);
}

void UpdateOtherAccount(Store& store, const std::string& key, const std::function<void(Account&)>& change) {
  auto other = ReadAccount(store, key);
  if (!other) return;
  change(*other);
  other->IsChangedByOthers = true;
  WriteAccount(store, *other);
}

void PostToInbox(Account& account, int64_t now, InboxMessageTypes type, Json payload, const Db::Reward& reward) {
  if (reward.HasReward()) payload.Set("reward", WriteRecord(reward));
  constexpr int lowestPriority = -1;  // Gifts are shown before offers.
  UserInbox& inbox = account.Profile.Inbox;
  Json message = Json::Object({{"inboxId", ++inbox.LastId},
                               {"type", int(type)},
                               {"priority", type == InboxMessageTypes::ShopOffer ? lowestPriority : 0},
                               {"actionsTaken", 0},
                               {"created", FormatDate(now)}});
  message.Set("payload", std::move(payload));
  inbox.Messages.emplace(inbox.LastId, InboxMessageFactory::Create(message));
}

std::string RecoveryToken(const Account& account) {
  return HmacSHA1::CreateToken("recover " + account.Profile.Id, account.Key);
}

std::string VisibleKey(const Account& viewer, const Account& account) {
  return viewer.Key == account.Key ? account.Key : "p/" + account.Profile.Id;
}

// Adds default clothes for parts of the body that have none. Otherwise, other players' games would show an opponent's
// default clothes there.
static CustomizationConfig WithDefaultClothes(CustomizationConfig look) {
  // With any other body, opponents have the same default clothes as the player.
  if (look.BodyId != Db::Globals::SummonerMale) return look;
  for (auto [part, piece] : {std::pair("hair", "player_hair"), {"tshirt", "blue_tshirt"}, {"beard", "no_beard"}}) {
    if (look.GetCustomSpriteId(part).empty()) look.SpriteOptions.Set(part, piece);
  }
  return look;
}

std::string FindVisibleKey(RequestContext& viewer, const std::string& key) {
  if (key.empty() || IsBot(key) || key == viewer.Account.Key) return key;
  std::optional<std::string> id = viewer.Store.Read("public id", key);
  if (!id) {  // The account is from an older server, or doesn't exist.
    auto account = ReadAccount(viewer.Store, key);
    if (!account) return "";
    id = account->Profile.Id;
    viewer.Store.Write("public id", key, *id);
  }
  return "p/" + *id;
}

// Adjusts the overview to the current time and game database.
static UserInfo PublicInfo(const RequestContext& viewer, PlayerOverview overview, const std::string& visibleKey) {
  UserInfo info = std::move(overview.Info);
  info.Key = visibleKey;
  info.Name = overview.Name.empty() ? DefaultPlayerName : overview.Name;
  info.IsOnline = viewer.Now - overview.LastSeenAt < 5 * Minute;
  info.LastKnownLevel = std::min(info.LastKnownLevel, MaxLevel(viewer.Data));
  info.Customization = WithDefaultClothes(std::move(info.Customization));
  // An update of the game database may have removed cards or lowered their maximum level.
  std::erase_if(info.Units, [&](const PublicUnit& card) { return !viewer.Data.Units.Contains(card.Id); });
  for (PublicUnit& card : info.Units)
    card.Level = std::min(card.Level, MaxLevel(viewer.Data, viewer.Data.Units[card.Id].Rarity));
  info.TeamPower = viewer.Data.Utils.CalculateTeamPower(info.Units);
  return info;
}

UserInfo PublicInfo(const RequestContext& viewer, const Account& account) {
  return PublicInfo(viewer, BuildOverview(account), VisibleKey(viewer.Account, account));
}

std::string BotKey(unsigned number, int cardLevel, int trophies) {
  return fmt::format("m/{}/{}/{}", number, cardLevel, trophies);
}

struct BotProperties {
  unsigned Number = 0;
  int CardLevel = 0;
  int Trophies = 0;
};

static std::optional<BotProperties> ParseBotKey(const std::string& key) {
  BotProperties bot;
  if (std::sscanf(key.c_str(), "m/%u/%d/%d", &bot.Number, &bot.CardLevel, &bot.Trophies) != 3) return std::nullopt;
  bot.Trophies = std::max(0, bot.Trophies);
  return bot;
}

int BotTrophies(const std::string& key) {
  auto bot = ParseBotKey(key);
  return bot ? bot->Trophies : 0;
}

std::string BotKeyWithTrophies(const std::string& key, int trophies) {
  auto parts = ParseBotKey(key);
  if (!parts) return key;
  auto [number, level, previousTrophies] = *parts;
  int levelsGained = int(UsualCardLevel(trophies)) - int(UsualCardLevel(previousTrophies));
  return BotKey(number, level + levelsGained, trophies);
}

double UsualCardLevel(int trophies) { return 1.5 + 0.14 * std::sqrt(trophies); }

std::vector<UserInfo> FriendsOf(RequestContext& context) {
  constexpr size_t maxFriends = 50;
  std::vector<UserInfo> friends;
  // The keys have the form "facebook/ID". In ASCII, "0" follows "/", so 'facebook0' is the end of this range.
  constexpr auto nextLogins = R"(SELECT key, text FROM things WHERE kind = 'login' AND key > ? AND key < 'facebook0'
                           ORDER BY key LIMIT 50)";
  for (auto logins = context.Store.Query(nextLogins, {"facebook/"}); !logins.empty();
       logins = context.Store.Query(nextLogins, {logins.back()[0]})) {
    for (const Store::Row& login : logins) {
      if (login[1] == context.Account.Key) continue;
      if (auto player = FindPlayer(context, FindVisibleKey(context, login[1]))) friends.push_back(std::move(*player));
      if (friends.size() == maxFriends) return friends;
    }
  }
  return friends;
}

std::optional<UserInfo> FindPlayer(RequestContext& context, const std::string& key) {
  if (key == context.Account.Key || key == "p/" + context.Profile.Id) return PublicInfo(context, context.Account);
  if (key.starts_with("p/")) {
    auto overview = ReadOverview(context.Store, key.substr(2));
    if (overview) return PublicInfo(context, std::move(*overview), key);
  }
  auto parts = ParseBotKey(key);
  if (!parts) return std::nullopt;
  auto [number, level, trophies] = *parts;
  return GenerateBot(context.Data, number, level, trophies, context.User.MainArena());
}

// Returns the random generator that determines a bot's name and cards. The multiplication spreads the seeds of bots
// with similar numbers. The factor must never change: only the keys of bots are stored, so each bot would turn into a
// different one.
static std::mt19937 SeededRandom(unsigned number) { return std::mt19937(number * 2654435761u + 1); }

static const Bots::Name& PickName(std::mt19937& random) { return Bots::Names[random() % std::size(Bots::Names)]; }

unsigned FindUniqueBot(unsigned number, std::set<std::string>& usedNames) {
  for (size_t attempt = 0; attempt < 1000; attempt++, number++) {
    std::mt19937 random = SeededRandom(number);
    if (usedNames.insert(PickName(random).Text).second) break;
  }
  return number;
}

UserInfo GenerateBot(const Db::Data& data, unsigned number, int cardLevel, int trophies, std::string_view arena) {
  std::mt19937 random = SeededRandom(number);
  auto pickBelow = [&](size_t count) { return size_t(random() % count); };
  cardLevel = std::clamp(cardLevel, 1, 100);
  UserInfo info{.Key = BotKey(number, cardLevel, trophies), .Id = "M" + std::to_string(number)};
  const Bots::Name& name = PickName(random);  // Must use the first random number, as FindUniqueBot does.
  info.Name = name.Text;
  info.Customization = GenerateBotAvatar(data, number, name.Look, pickBelow(2) != 0);
  // A player's level is about twice as high as that of their cards.
  info.LastKnownLevel = std::clamp(cardLevel * 2 - 1 + int(pickBelow(3)), 1, MaxLevel(data));
  info.LastKnownTrophies.Set(arena, std::max(0, trophies));
  info.LeagueIndexes.Set(arena, FindLeagueIndex(data, arena, trophies));

  std::vector<const Db::UnitDefinition*> cards;
  size_t highestRarity = 1 + size_t(cardLevel - 1) / 2;  // Only bots with high card levels have legendary cards.
  for (const auto& [id, unit] : data.Units) {
    if (unit.InTheGame && Db::RarityIndex(unit.Rarity) <= highestRarity) cards.push_back(&unit);
  }
  if (cards.empty() && !data.Units.Empty()) cards.push_back(&data.Units.begin()->second);
  std::ranges::shuffle(cards, random);
  if (cards.size() > CardTeams::MaxInTeam) cards.erase(cards.begin() + CardTeams::MaxInTeam, cards.end());
  for (const Db::UnitDefinition* card : cards) {
    info.Units.push_back({card->Id, std::min(cardLevel, MaxLevel(data, card->Rarity)), {}});
  }
  info.TeamPower = data.Utils.CalculateTeamPower(info.Units);
  return info;
}

}  // namespace Server
