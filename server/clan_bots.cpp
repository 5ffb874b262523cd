#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <ranges>

#include "data/chest_records.h"
#include "data/globals.h"
#include "server/clans.h"
#include "server/players.h"

// The bots in clans: they create the first clans, join others, chat, and donate and request cards.
namespace Server {

namespace {

std::vector<std::string> FindBots(const ClanState& clan) {
  std::vector<std::string> bots;
  std::ranges::copy_if(clan.Members, std::back_inserter(bots), IsBot);
  return bots;
}

template <class T>
const T& RandomItem(RequestContext& context, const std::vector<T>& list) {
  return list[size_t(context.Roll(0, int(list.size()) - 1))];
}

// Returns the bots that can donate cards for this request: all except its sender.
std::vector<std::string> FindDonors(const ClanState& clan, const ClanState::ChatMessage& request) {
  std::vector<std::string> donors = FindBots(clan);
  std::erase(donors, request.Sender);
  return donors;
}

// Returns how many cards the bots should have donated for a request by now. Players get the first card after a minute,
// and then one every 20 minutes. Requests from bots are mostly left to the players: the other bots donate one card an
// hour, and at most half of the cards.
int CountDueDonations(const ClanState& clan, const ClanState::ChatMessage& request, int64_t now) {
  if (request.Type != "card_request" || request.IsClosed || FindDonors(clan, request).empty()) return 0;
  int limit = request.Payload["receiveLimit"].Int();
  auto waitingTime = now - request.Created;
  if (IsBot(request.Sender)) return std::min(int(waitingTime / Hour), limit / 2);
  return waitingTime < Minute ? 0 : std::min(int(waitingTime / (Hour / 3)) + 1, limit);
}

void DonateBotCards(RequestContext& context, ClanState& clan) {
  for (ClanState::ChatMessage& request : clan.Chat) {
    while (ReceivedCards(request) < CountDueDonations(clan, request, context.Now)) {
      std::vector<std::string> donors = FindDonors(clan, request);
      // The bots take turns. Because of the index, different requests start with different bots.
      auto donorIndex = size_t(request.Index + ReceivedCards(request));
      AddDonation(clan, request, donors[donorIndex % donors.size()], context.Now);
      if (ReceivedCards(request) >= request.Payload["receiveLimit"].Int()) CloseCardRequest(context, request);
    }
  }
}

// If there is no recent request from a bot, lets up to four bots request cards, preferably ones that the player can
// spare. They all do so at the same time, because the game only reloads the chat when its version has changed.
void RequestBotCards(RequestContext& context, ClanState& clan, std::vector<std::string> bots) {
  constexpr size_t maxRequests = 4;
  auto isBotRequest = [](const ClanState::ChatMessage& message) {
    return message.Type == "card_request" && IsBot(message.Sender);
  };
  auto isRecent = [&](const ClanState::ChatMessage& message) {
    return isBotRequest(message) && context.Now - message.Created < 4 * Hour;
  };
  if (std::ranges::any_of(clan.Chat, isRecent)) return;
  std::vector<const Usr::Data::CardInfo*> allowedCards, spareCards;
  for (const auto& [id, card] : context.Profile.Cards.OwnedCards) {
    // Epic cards can be requested only shortly before a clan chest ends.
    if (!context.Data.ClanDonations.Contains(card.Definition().Rarity) || card.Definition().Rarity == "Epic") continue;
    allowedCards.push_back(&card);
    if (card.Count > 0 && card.Level < card.MaxLevel()) spareCards.push_back(&card);
  }
  if (allowedCards.empty()) return;
  if (spareCards.empty()) spareCards = {RandomItem(context, allowedCards)};
  std::ranges::shuffle(spareCards, context.Random);
  std::ranges::shuffle(bots, context.Random);
  for (size_t i = 0; i < std::min({maxRequests, spareCards.size(), bots.size()}); i++) {
    const Usr::Data::CardInfo& card = *spareCards[i];
    AddChatMessage(context, clan, "card_request",
                   Json::Object({{"cardRequested", card.Id},
                                 {"receiveLimit", context.Data.ClanDonations[card.Definition().Rarity].RequestAmount},
                                 {"receivedBy", Json::Object()}}),
                   bots[i], DisplayName(context, bots[i]));
  }
  std::erase_if(clan.Chat, [&](const auto& message) { return isBotRequest(message) && !isRecent(message); });
}

void PostDueRemarks(RequestContext& context, ClanState& clan) {
  // If nobody has looked at the chat for hours, add a few remarks, as if the bots had talked in the meantime.
  bool isOverdue =
      std::ranges::any_of(clan.PendingRemarks, [&](const auto& remark) { return remark.At < context.Now - 4 * Hour; });
  if (isOverdue) {
    for (size_t i = clan.PendingRemarks.size(); i < 3; i++)
      ScheduleRemark(context, clan, Bots::Chatter, /*minDelay*/ 0, /*maxDelay*/ 0);
  }
  auto isDue = [&](const ClanState::Remark& remark) { return remark.At <= context.Now; };
  std::vector<ClanState::Remark> dueRemarks;
  std::ranges::copy_if(clan.PendingRemarks, std::back_inserter(dueRemarks), isDue);
  std::erase_if(clan.PendingRemarks, isDue);
  for (const ClanState::Remark& remark : dueRemarks) {
    AddChatMessage(context, clan, "plain_text", MakeTextPayload(remark.Text), remark.Speaker,
                   DisplayName(context, remark.Speaker));
  }
  if (clan.PendingRemarks.empty()) ScheduleRemark(context, clan, Bots::Chatter, 4 * Minute, 25 * Minute);
}

// Lets bots join a clan founded by a player, so that the player isn't alone for long. The bots are about as good as the
// player. They don't join clans with a password.
void AddBotMembers(RequestContext& context, ClanState& clan) {
  constexpr size_t maxMembers = 12;
  // If a player founded the clan on an older server, the time of the next bot isn't set yet.
  if (clan.NextBotJoin == 0 && FindBots(clan).empty()) clan.NextBotJoin = context.Now + 20 * Second;
  while (clan.NextBotJoin > 0 && clan.NextBotJoin <= context.Now) {
    // The larger the clan, the longer it takes until the next bot joins.
    clan.NextBotJoin += int64_t(clan.Members.size()) * context.Roll(10, 30) * Minute;
    if (!clan.Password.empty() || clan.Members.size() >= maxMembers) continue;
    const int* trophies = context.Profile.Trophies.Find(context.User.MainArena());
    std::set<std::string> names;
    for (const std::string& other : clan.Members) names.insert(DisplayName(context, other));
    unsigned number = FindUniqueBot(unsigned(context.Roll(1, 1'000'000)), names);
    int botTrophies = (trophies ? *trophies : 0) * context.Roll(60, 110) / 100;
    int botCardLevel = context.Profile.Level / 2 + 1;
    std::string member = BotKey(number, botCardLevel, botTrophies);
    clan.Members.push_back(member);
    AddSystemMessage(context, clan, DisplayName(context, member), "STR_CLAN_CHAT_JOINED");
  }
}

}  // namespace

// Creates clans of bots, so that new players find clans to join.
void CreateBotClans(RequestContext& context) {
  int flag = 0;  // Each clan gets its own flag. There are twice as many flags as clans, so only use every second one.
  for (const Bots::BotClan& definition : Bots::Clans) {
    ClanState clan{.Key = "c" + NewKey(),
                   .Name = definition.Name,
                   .Icon = "ClanFlag" + std::to_string(2 * flag++),
                   .Description = definition.Description,
                   .LastBotWeek = context.Now / Week};
    std::set<std::string> names;
    for (int i = 0; i < definition.Members; i++) {
      unsigned number = FindUniqueBot(unsigned(context.Roll(1, 1'000'000)), names);
      clan.Members.push_back(BotKey(number, context.Roll(definition.Level, definition.Level + 2),
                                    context.Roll(definition.Level * 40, definition.Level * 100)));
    }
    // Fill the chat, so that the first player who looks at it finds a few remarks.
    for (int i = 0; i < 4; i++) ScheduleRemark(context, clan, Bots::Chatter, /*minDelay*/ 0, /*maxDelay*/ 0);
    clan.Leader = clan.Members.front();
    RefreshChest(context, clan);
    WriteClan(context.Store, clan);
  }
}

// Returns the number in a bot's key, which begins with "m/NUMBER/".
static unsigned long BotNumber(const std::string& bot) { return std::strtoul(bot.c_str() + 2, nullptr, 10); }

int ActivityLevel(const std::string& bot) { return int(BotNumber(bot) % 4); }

// Changes a bot's key everywhere in the clan, except in the donor lists of card requests: a game that is already
// showing such a list would count the bot twice.
static void RenameBot(ClanState& clan, const std::string& oldKey, const std::string& newKey) {
  std::ranges::replace(clan.Members, oldKey, newKey);
  if (clan.Leader == oldKey) clan.Leader = newKey;
  for (ClanState::ChatMessage& message : clan.Chat) {
    if (message.Sender == oldKey) message.Sender = newKey;
  }
  for (ClanState::Remark& remark : clan.PendingRemarks) {
    if (remark.Speaker == oldKey) remark.Speaker = newKey;
  }
  if (!clan.Victories.Contains(oldKey)) return;
  clan.Victories.Remove(oldKey);
  // `Victories` also determines who takes part in the clan chest, so the bot needs an entry. Its value isn't used,
  // because VictoriesOf computes a bot's victories from the elapsed time.
  clan.Victories.Set(newKey, 0);
}

void RaiseBotTrophies(ClanState& clan, int64_t now) {
  int64_t lastWeek = std::exchange(clan.LastBotWeek, now / Week);
  int64_t weeks = lastWeek > 0 ? clan.LastBotWeek - lastWeek : 1;  // Clans from older servers don't contain the week.
  if (weeks <= 0) return;                                          // Negative if the server's clock was wrong.
  // Players with this many trophies win half of their battles. The most active bots get 6% closer to this number each
  // week.
  constexpr int restingTrophies = 2400;
  for (const std::string& member : FindBots(clan)) {
    int trophies = BotTrophies(member);
    auto gained = int((restingTrophies - trophies) * (1 - std::pow(1 - 0.02 * ActivityLevel(member), weeks)));
    // A bot's trophies are part of its key.
    if (gained > 0) RenameBot(clan, member, BotKeyWithTrophies(member, trophies + gained));
  }
  MarkUpdated(clan, now);
}

void UpdateBots(RequestContext& context, ClanState& clan) {
  AddBotMembers(context, clan);
  std::vector<std::string> bots = FindBots(clan);
  if (bots.empty()) return;
  DonateBotCards(context, clan);
  PostDueRemarks(context, clan);
  RequestBotCards(context, clan, bots);
}

// Returns the payload of a chat message whose text is translated by the game. Contains the text key twice, because some
// versions of the game read "textId" and others "text".
Json MakeTextPayload(const std::string& textId) { return Json::Object({{"textId", textId}, {"text", textId}}); }

// Returns the lines for these topics, except those that bots have used recently or will use soon. Always leaves at
// least one line.
static std::vector<std::string> FindUnusedLines(const ClanState& clan, std::span<const Bots::ChatTopic> topics) {
  std::vector<std::string> textIds;
  for (const auto& [kind, lineCount] : topics) {
    for (int i = 1; i <= lineCount; i++) textIds.push_back(fmt::format("STR_TALK_{}_{}", kind, i));
  }
  auto excludeLine = [&](const std::string& text) {
    if (textIds.size() > 1) std::erase(textIds, text);
  };
  // Exclude the latest lines first. If all lines have been used, the one that was used longest ago remains.
  for (const ClanState::Remark& remark : clan.PendingRemarks | std::views::reverse) excludeLine(remark.Text);
  auto isSpoken = [](const ClanState::ChatMessage& message) {
    return IsBot(message.Sender) && message.Payload["textId"].IsText();
  };
  for (const auto& message : clan.Chat | std::views::reverse | std::views::filter(isSpoken) | std::views::take(20))
    excludeLine(message.Payload["textId"].Text());
  return textIds;
}

void ScheduleRemark(RequestContext& context, ClanState& clan, std::span<const Bots::ChatTopic> topics, int64_t minDelay,
                    int64_t maxDelay, std::string speaker) {
  constexpr size_t maxRemarks = 10;  // Limits the number of answers, even if players write a lot.
  std::vector<std::string> bots = FindBots(clan);
  std::vector<std::string> textIds = FindUnusedLines(clan, topics);
  if (bots.empty() || textIds.empty() || clan.PendingRemarks.size() >= maxRemarks) return;
  if (speaker.empty()) speaker = RandomItem(context, bots);
  int64_t time = context.Now + context.Roll(int(minDelay), int(maxDelay));
  clan.PendingRemarks.push_back({time, std::move(speaker), RandomItem(context, textIds)});
}

void ScheduleThanks(RequestContext& context, ClanState& clan, const std::string& speaker) {
  // Keep the bots silent for a while: each new line moves the chat, and with it the button that the player is tapping.
  constexpr int64_t pause = 12 * Second;
  for (ClanState::Remark& remark : clan.PendingRemarks) remark.At = std::max(remark.At, context.Now + pause);
  if (!IsBot(speaker)) return;
  // If several cards are donated in a row, a bot says thank you only once.
  auto isThanksLine = [](std::string_view text) { return text.starts_with("STR_TALK_THANKS_"); };
  JsonView lastTextId = clan.Chat.back().Payload["textId"];
  if (lastTextId.IsText() && isThanksLine(lastTextId.Text())) return;
  if (std::ranges::any_of(clan.PendingRemarks, isThanksLine, &ClanState::Remark::Text)) return;
  ScheduleRemark(context, clan, Bots::Thanks, pause, pause + 3 * Second, speaker);
}

int64_t ChatVersion(const ClanState& clan, int64_t now) {
  bool isNewWeek = clan.LastBotWeek < now / Week;
  bool isBotJoining = clan.NextBotJoin > 0 && clan.NextBotJoin <= now;
  bool hasNewRemark = std::ranges::any_of(clan.PendingRemarks, [&](const auto& remark) { return remark.At <= now; });
  bool hasNewDonation = std::ranges::any_of(
      clan.Chat, [&](const auto& message) { return ReceivedCards(message) < CountDueDonations(clan, message, now); });
  bool hasNews = isNewWeek || isBotJoining || hasNewRemark || hasNewDonation;
  // When this number changes, the game reloads the chat. That refreshes the clan, which applies the pending changes.
  return clan.LastUpdate + (hasNews ? 1 : 0);
}

bool IsBotOnline(const ClanState& clan, const std::string& bot, int64_t now) {
  bool hasJustSpoken = std::ranges::any_of(
      clan.Chat, [&](const auto& message) { return message.Sender == bot && now - message.Created < 5 * Minute; });
  // Each bot is online every third hour, so about a third of them are online at any time.
  return hasJustSpoken || (BotNumber(bot) + uint64_t(now / Hour)) % 3 == 0;
}

}  // namespace Server
