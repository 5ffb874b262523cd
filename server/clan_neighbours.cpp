#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <ranges>

#include "data/chest_records.h"
#include "data/globals.h"
#include "server/clans.h"
#include "server/players.h"

// The made-up members of clans: they found the first ones, join others, talk, and give and ask for cards.
namespace Server {

namespace {

std::vector<std::string> Neighbours(const ClanState& clan) {
  std::vector<std::string> neighbours;
  std::ranges::copy_if(clan.Members, std::back_inserter(neighbours), IsMadeUp);
  return neighbours;
}

template <class T>
const T& Any(Turn& turn, const std::vector<T>& of) {
  return of[size_t(turn.Roll(0, int(of.size()) - 1))];
}

// The made-up members who can answer a request: nobody gives to themselves.
std::vector<std::string> Givers(const ClanState& clan, const ClanState::Line& request) {
  std::vector<std::string> givers = Neighbours(clan);
  std::erase(givers, request.Sender);
  return givers;
}

// They begin with a first card soon, and then give one every twenty minutes. Requests of their own they leave to the
// player for the most part.
int GiftsBy(const ClanState& clan, const ClanState::Line& request, int64_t now) {
  if (request.Type != "card_request" || request.IsSettled || Givers(clan, request).empty()) return 0;
  int limit = request.Payload["receiveLimit"].Int();
  auto waited = now - request.Created;
  if (IsMadeUp(request.Sender)) return std::min(int(waited / Hour), limit / 2);
  return waited < Minute ? 0 : std::min(int(waited / (Hour / 3)) + 1, limit);
}

void GiveCards(Turn& turn, ClanState& clan) {
  for (ClanState::Line& line : clan.Chat) {
    while (ReceivedCards(line) < GiftsBy(clan, line, turn.Now)) {
      std::vector<std::string> givers = Givers(clan, line);
      auto next = size_t(line.Index + ReceivedCards(line));  // Each time others begin.
      GiveToRequest(clan, line, givers[next % givers.size()], turn.Now);
      if (ReceivedCards(line) >= line.Payload["receiveLimit"].Int()) SettleRequest(turn, line);
    }
  }
}

// Now and then some of them need something, best of all what the player can spare. They ask at once, since the game
// looks at the chat only when there is news.
void AskForCards(Turn& turn, ClanState& clan, std::vector<std::string> neighbours) {
  constexpr size_t most = 4;
  auto asks = [](const ClanState::Line& line) { return line.Type == "card_request" && IsMadeUp(line.Sender); };
  auto isFresh = [&](const ClanState::Line& line) { return asks(line) && turn.Now - line.Created < 4 * Hour; };
  if (std::ranges::any_of(clan.Chat, isFresh)) return;
  std::vector<const Usr::Data::CardInfo*> wishes, spare;
  for (const auto& [id, card] : turn.Profile.Cards.OwnedCards) {
    if (!turn.Data.ClanDonations.Contains(card.Definition().Rarity) || card.Definition().Rarity == "Epic") continue;
    wishes.push_back(&card);
    if (card.Count > 0 && card.Level < card.MaxLevel()) spare.push_back(&card);
  }
  if (wishes.empty()) return;
  if (spare.empty()) spare = {Any(turn, wishes)};
  std::ranges::shuffle(spare, turn.Random);
  std::ranges::shuffle(neighbours, turn.Random);
  for (size_t i = 0; i < std::min({most, spare.size(), neighbours.size()}); i++) {
    const Usr::Data::CardInfo& card = *spare[i];
    Say(turn, clan, "card_request",
        Json::Object({{"cardRequested", card.Id},
                      {"receiveLimit", turn.Data.ClanDonations[card.Definition().Rarity].RequestAmount},
                      {"receivedBy", Json::Object()}}),
        neighbours[i], ShownName(turn, neighbours[i]));
  }
  std::erase_if(clan.Chat, [&](const auto& line) { return asks(line) && !isFresh(line); });
}

void Talk(Turn& turn, ClanState& clan) {
  // Whoever comes back finds that they have talked meanwhile.
  if (std::ranges::any_of(clan.Remarks, [&](const auto& remark) { return remark.At < turn.Now - 4 * Hour; })) {
    for (size_t i = clan.Remarks.size(); i < 3; i++) PlanRemark(turn, clan, People::Chatter, 0, 0);
  }
  std::vector<ClanState::Remark> due;
  std::ranges::copy_if(clan.Remarks, std::back_inserter(due),
                       [&](const auto& remark) { return remark.At <= turn.Now; });
  std::erase_if(clan.Remarks, [&](const auto& remark) { return remark.At <= turn.Now; });
  for (const ClanState::Remark& remark : due) {
    Say(turn, clan, "plain_text", Spoken(remark.Text), remark.Speaker, ShownName(turn, remark.Speaker));
  }
  if (clan.Remarks.empty()) PlanRemark(turn, clan, People::Chatter, 4 * Minute, 25 * Minute);
}

// Whoever founds a clan isn't alone for long. Those who come are about as good as they are.
void LetSomebodyJoin(Turn& turn, ClanState& clan) {
  constexpr size_t enough = 12;
  if (clan.NextNewcomer == 0 && Neighbours(clan).empty()) clan.NextNewcomer = turn.Now + 20 * Second;
  while (clan.NextNewcomer > 0 && clan.NextNewcomer <= turn.Now) {
    clan.NextNewcomer += int64_t(clan.Members.size()) * turn.Roll(10, 30) * Minute;
    if (!clan.Password.empty() || clan.Members.size() >= enough) continue;
    const int* trophies = turn.Profile.Trophies.Find(turn.User.MainArena());
    std::set<std::string> names;
    for (const std::string& other : clan.Members) names.insert(ShownName(turn, other));
    unsigned number = WithFreshName(unsigned(turn.Roll(1, 1'000'000)), names);
    std::string member =
        MadeUpKey(number, turn.Profile.Level / 2 + 1, (trophies ? *trophies : 0) * turn.Roll(60, 110) / 100);
    clan.Members.push_back(member);
    AnnounceNewsOf(turn, clan, ShownName(turn, member), "STR_CLAN_CHAT_JOINED");
  }
}

}  // namespace

// Clans of made-up players, so that there are some to join.
void FoundFirstClans(Turn& turn) {
  int flag = 0;
  for (const People::MadeUpClan& founder : People::Clans) {
    ClanState clan{.Key = "c" + NewKey(),
                   .Name = founder.Name,
                   .Icon = "ClanFlag" + std::to_string(2 * flag++),
                   .Description = founder.Description,
                   .GotBetterIn = turn.Now / Week};
    std::set<std::string> names;
    for (int i = 0; i < founder.Members; i++) {
      unsigned number = WithFreshName(unsigned(turn.Roll(1, 1'000'000)), names);
      clan.Members.push_back(MadeUpKey(number, turn.Roll(founder.Level, founder.Level + 2),
                                       turn.Roll(founder.Level * 40, founder.Level * 100)));
    }
    for (int i = 0; i < 4; i++) PlanRemark(turn, clan, People::Chatter, 0, 0);
    clan.Leader = clan.Members.front();
    RenewChest(turn, clan);
    WriteClan(turn.Store, clan);
  }
}

int EagernessOf(const std::string& madeUp) { return int(std::strtoul(madeUp.c_str() + 2, nullptr, 10) % 4); }

// All that names them goes along. Only who has given cards for a wish stays there as they were: games that show it would
// count them twice.
static void Rename(ClanState& clan, const std::string& member, const std::string& now) {
  std::ranges::replace(clan.Members, member, now);
  if (clan.Leader == member) clan.Leader = now;
  for (ClanState::Line& line : clan.Chat) {
    if (line.Sender == member) line.Sender = now;
  }
  for (ClanState::Remark& remark : clan.Remarks) {
    if (remark.Speaker == member) remark.Speaker = now;
  }
  if (!clan.Victories.Contains(member)) return;
  clan.Victories.Remove(member);
  clan.Victories.Set(now, 0);  // It's known by the days how many they have won.
}

void LetNeighboursGetBetter(ClanState& clan, int64_t now) {
  int64_t last = std::exchange(clan.GotBetterIn, now / Week);
  int64_t weeks = last > 0 ? clan.GotBetterIn - last : 1;  // Earlier servers didn't count them.
  if (weeks <= 0) return;                                  // Or a clock was wrong.
  constexpr int rest = 2400;  // Where people win half of their fights. The most eager ones get 6 % nearer to it a week.
  for (const std::string& member : Neighbours(clan)) {
    int trophies = MadeUpTrophies(member);
    auto won = int((rest - trophies) * (1 - std::pow(1 - 0.02 * EagernessOf(member), weeks)));
    if (won > 0) Rename(clan, member, WithTrophies(member, trophies + won));
  }
  Freshen(clan, now);
}

void LetNeighboursLive(Turn& turn, ClanState& clan) {
  LetSomebodyJoin(turn, clan);
  std::vector<std::string> neighbours = Neighbours(clan);
  if (neighbours.empty()) return;
  GiveCards(turn, clan);
  Talk(turn, clan);
  AskForCards(turn, clan, neighbours);
}

// Whoever reads it does so in their own language. Games know one or the other.
Json Spoken(const std::string& textId) { return Json::Object({{"textId", textId}, {"text", textId}}); }

// What they have said last, or are about to say, isn't said again while there is anything else.
static std::vector<std::string> FreshWords(const ClanState& clan, std::span<const People::Talk> about) {
  std::vector<std::string> words;
  for (const auto& [kind, lines] : about) {
    for (int i = 1; i <= lines; i++) words.push_back(fmt::format("STR_TALK_{}_{}", kind, i));
  }
  auto leaveOut = [&](const std::string& text) {
    if (words.size() > 1) std::erase(words, text);
  };
  for (const ClanState::Remark& remark : clan.Remarks | std::views::reverse) leaveOut(remark.Text);
  auto isSpoken = [](const ClanState::Line& line) { return IsMadeUp(line.Sender) && line.Payload["textId"].IsText(); };
  for (const auto& line : clan.Chat | std::views::reverse | std::views::filter(isSpoken) | std::views::take(20))
    leaveOut(line.Payload["textId"].Text());
  return words;
}

void PlanRemark(Turn& turn, ClanState& clan, std::span<const People::Talk> about, int64_t soonest, int64_t latest,
                std::string speaker) {
  constexpr size_t most = 10;  // However much the others write.
  std::vector<std::string> neighbours = Neighbours(clan);
  std::vector<std::string> words = FreshWords(clan, about);
  if (neighbours.empty() || words.empty() || clan.Remarks.size() >= most) return;
  if (speaker.empty()) speaker = Any(turn, neighbours);
  int64_t at = turn.Now + turn.Roll(int(soonest), int(latest));
  clan.Remarks.push_back({at, std::move(speaker), Any(turn, words)});
}

void PlanThanks(Turn& turn, ClanState& clan, const std::string& speaker) {
  constexpr int64_t pause = 12 * Second;  // Each new line moves the chat away from under the finger that gives.
  for (ClanState::Remark& remark : clan.Remarks) remark.At = std::max(remark.At, turn.Now + pause);
  if (!IsMadeUp(speaker)) return;
  auto isThanks = [](std::string_view text) { return text.starts_with("STR_TALK_THANKS_"); };
  JsonView last = clan.Chat.back().Payload["textId"];
  if (last.IsText() && isThanks(last.Text())) return;
  if (std::ranges::any_of(clan.Remarks, isThanks, &ClanState::Remark::Text)) return;
  PlanRemark(turn, clan, People::Thanks, pause, pause + 3 * Second, speaker);
}

int64_t ChatMark(const ClanState& clan, int64_t now) {
  bool hasNews =
      clan.GotBetterIn < now / Week || (clan.NextNewcomer > 0 && clan.NextNewcomer <= now) ||
      std::ranges::any_of(clan.Remarks, [&](const auto& remark) { return remark.At <= now; }) ||
      std::ranges::any_of(clan.Chat, [&](const auto& line) { return ReceivedCards(line) < GiftsBy(clan, line, now); });
  return clan.LastUpdate + (hasNews ? 1 : 0);
}

bool IsAwake(const ClanState& clan, const std::string& madeUp, int64_t now) {
  bool hasJustSpoken = std::ranges::any_of(
      clan.Chat, [&](const auto& line) { return line.Sender == madeUp && now - line.Created < 5 * Minute; });
  return hasJustSpoken || (std::strtoul(madeUp.c_str() + 2, nullptr, 10) + uint64_t(now / Hour)) % 3 == 0;
}

}  // namespace Server
