/*
 * Plays clan and account scenarios in two ways. Most tests let simulated games send actions to a
 * running server and wait with `Until` for the callbacks, whose captured variables carry the
 * results. Others call the server's functions directly on accounts and clans in a store of their
 * own, which lets them choose the time. Some mix both and edit the running server's store to
 * imitate older data. Actions of one game are answered in the order in which they were sent, so
 * several tests wait only for the last one.
 */
#include <fmt/format.h>
#include <gtest/gtest.h>

#include <fstream>
#include <optional>

#include "base/files.h"
#include "engine/system/clock.h"
#include "server/bots.h"
#include "server/clans.h"
#include "server/players.h"
#include "server_world.h"

// Tests clans with their chats, chests and bots, and access to accounts. Uses the real game database.

namespace {

// Adds two blocking steps to the server world: joining a clan and letting time pass.
struct ClanHandlersTest : ServerWorld {
  // Returns the server's verdict, such as "ok" or "banned". The result is empty if a message box
  // ended the wait instead, so a comparison with "ok" fails in that case too.
  std::string Join(Game& game, const std::string& clan) {
    // Shared, because the response can still arrive after a message box has ended the wait.
    auto result = std::make_shared<std::string>();
    game.Session->Actions.Clans->JoinClan(clan, "", [=](const auto& response) { *result = response.JoinResult; });
    // Boxes left over from earlier steps would end this wait at once.
    game.Until([&] { return !result->empty() || !game.MessageBoxes.empty(); });
    return *result;
  }

  // Asks the running server to act as if it were that many hours later. Returns only after the
  // reply, so the actions that follow meet the new time. Only whole hours can be skipped.
  void SkipHours(int hours) {
    Engine::HttpClient http;
    auto call = http.Start({.Url = server->Url() + "/fault?do=later&with=" + std::to_string(hours)});
    while (!call->IsDone) http.Update();
  }
};

// Checks that the reason for a kick decides whether the member may come back, and that the news
// about it doesn't pile up in the inbox.
TEST_F(ClanHandlersTest, RejectsKickedMembers) {
  auto ann = Enter("ann"), ben = Enter("ben");
  bool isDone = false;
  ann->Session->Actions.Accounts->ApplyCheat(true, false, [&](const auto&) { isDone = true; });
  // `exchange` reads the flag and clears it in one go, so that the next wait can't end because of
  // an earlier reply.
  ann->Until([&] { return std::exchange(isDone, false); });
  // The flag is set only if the server answers "ok". A refused name therefore fails the
  // expectation here and is printed with it.
  auto createClan = [&](const char* name) {
    ann->Session->Actions.Clans->CreateClan(name, "", "ClanFlag0", "",
                                            [&](const auto& response) { isDone = response.CreateResult == "ok"; });
    EXPECT_TRUE(ann->Until([&] { return std::exchange(isDone, false); })) << name;
  };
  // Lets Ben join Ann's current clan and be kicked again. Since it starts by expecting "ok" from
  // `Join`, a second call also proves that the previous kick didn't ban him.
  auto kickBen = [&](const char* reason) {
    EXPECT_EQ(Join(*ben, ann->Profile().ClanKey), "ok");
    std::string member;
    // Ben is the latest to join, so his key is taken from the end of the member list.
    ann->Session->Actions.Clans->GetClanInfo(ann->Profile().ClanKey,
                                             [&](const auto& response) { member = response.Clan.Members.back().Key; });
    // A failed assertion leaves only this lambda, not the whole test.
    ASSERT_TRUE(ann->Until([&] { return !member.empty(); }));
    ann->Session->Actions.Clans->KickFromClan(member, reason, [&](const auto&) { isDone = true; });
    ann->Until([&] { return std::exchange(isDone, false); });
    // The kick changes Ben's account on the server. His game sees the new message only after it
    // has fetched the profile again.
    ben->Session->Actions.Accounts->Refresh([&](const auto&) { isDone = true; });
    ben->Until([&] { return std::exchange(isDone, false); });
  };
  auto messagesToBen = [&] {
    return std::ranges::count_if(ben->Profile().Inbox.Messages, [](const auto& message) {
      // The inbox holds messages of several kinds. The cast gives null for those that aren't about
      // clans, and they aren't counted.
      const auto* news = dynamic_cast<const Usr::Data::ClanMessage*>(message.second.get());
      return news && news->ClanMsgType == "kicked";
    });
  };
  createClan("Zz");  // The shortest possible name.
  kickBen("INACTIVITY");
  kickBen("ABUSIVE");
  // The kick for "INACTIVITY" still let Ben return, but the one for "ABUSIVE" doesn't.
  EXPECT_EQ(Join(*ben, ann->Profile().ClanKey), "banned");
  EXPECT_EQ(messagesToBen(), 1);  // Each message about the same clan replaces the previous one.
  ann->Session->Actions.Clans->LeaveClan([&](const auto&) { isDone = true; });
  ann->Until([&] { return std::exchange(isDone, false); });
  createClan("Another");
  // Ben may join this clan, so the ban applies to the first clan and not to everything that Ann
  // leads.
  kickBen("INACTIVITY");
  // One message about "Zz" and one about "Another": messages replace each other per clan.
  EXPECT_EQ(messagesToBen(), 2);
}

// Sends spaces at the end of a name, a search text and a password, and expects each to behave as
// if they weren't there.
TEST_F(ClanHandlersTest, IgnoresTrailingSpaces) {
  auto ann = Enter("ann"), ben = Enter("ben");
  std::string clan, name, result;
  ann->Session->Actions.Clans->CreateClan("Two Words ", "", "ClanFlag0", "secret ",
                                          [&](const auto&) { clan = ann->Profile().ClanKey; });
  ASSERT_TRUE(ann->Until([&] { return !clan.empty(); }));
  // The search text differs from the name in case and matches only its second word, so this also
  // covers searching inside names.
  ben->Session->Actions.Clans->FindClan("words ", "", 0, 0, 0, 0, [&](const auto& response) {
    if (!response.Clans.empty()) name = response.Clans[0].Name;
  });
  ASSERT_TRUE(ben->Until([&] { return !name.empty(); }));
  EXPECT_EQ(name, "Two Words");
  ben->Session->Actions.Clans->JoinClan(clan, "secret", [&](const auto& response) { result = response.JoinResult; });
  ASSERT_TRUE(ben->Until([&] { return !result.empty(); }));
  EXPECT_EQ(result, "ok");

  // Asks the server anew on each call. The optional separates "no answer yet" from "no password",
  // because the wait must also end when the answer is false.
  auto hasPassword = [&] {
    std::optional<bool> has;
    ann->Session->Actions.Clans->GetClanInfo(clan, [&](const auto& response) { has = response.Clan.UsePassword; });
    EXPECT_TRUE(ann->Until([&] { return has.has_value(); }));
    return has == true;
  };
  EXPECT_TRUE(hasPassword());
  // A password of one space becomes an empty one, which removes the protection. There is no need
  // to wait for the edit: the question that follows is answered after it.
  ann->Session->Actions.Clans->EditClan("", "ClanFlag0", " ", [](const auto&) {});
  EXPECT_FALSE(hasPassword());
  // Opens the database of the running server, so that its next answer is based on the changed
  // clan.
  Server::Store store(settings.Data);
  auto state = Server::ReadClan(store, clan);
  state->Password = " ";  // Older servers accepted passwords that consist of spaces.
  Server::WriteClan(store, *state);
  EXPECT_FALSE(hasPassword());
}

// Passes the leadership back and forth and checks that Ben's inbox follows the current state
// instead of collecting news.
TEST_F(ClanHandlersTest, LeaderWhoLeavesLosesTheRole) {
  auto ann = Enter("ann"), ben = Enter("ben");
  std::string clan;
  ann->Session->Actions.Clans->CreateClan("Two", "", "ClanFlag0", "",
                                          [&](const auto&) { clan = ann->Profile().ClanKey; });
  ASSERT_TRUE(ann->Until([&] { return !clan.empty(); }));
  EXPECT_EQ(Join(*ben, clan), "ok");
  // The baseline is taken after Ben has joined, so whatever he already has by then doesn't disturb
  // the counts below.
  size_t messages = ben->Profile().Inbox.Messages.size();
  bool isDone = false;
  auto done = [&](const auto&) { isDone = true; };
  // Ben has only one message about leading the clan, no matter how often Ann becomes the leader again and leaves.
  for (int times = 0; times < 3; times++) {
    // Each round begins with Ann as the leader. When she leaves, the role goes to Ben along with
    // one message. She then joins again as an ordinary member, and Ben's resignation gives the
    // role back to her for the next round.
    ann->Session->Actions.Clans->LeaveClan(done);
    ASSERT_TRUE(ann->Until([&] { return std::exchange(isDone, false); }));
    ben->Session->Actions.Accounts->Refresh(done);
    ASSERT_TRUE(ben->Until([&] { return std::exchange(isDone, false); }));
    EXPECT_EQ(ben->Profile().Inbox.Messages.size(), messages + 1);
    EXPECT_EQ(Join(*ann, clan), "ok");
    ben->Session->Actions.Clans->ResignClanRole(done);
    ASSERT_TRUE(ben->Until([&] { return std::exchange(isDone, false); }));
  }
  ben->Session->Actions.Clans->LeaveClan(done);
  ASSERT_TRUE(ben->Until([&] { return std::exchange(isDone, false); }));
  // Leaving the clan also removes the message about leading it, so the inbox is back at the
  // baseline.
  EXPECT_EQ(ben->Profile().Inbox.Messages.size(), messages);
}

// A later welcome would scroll the chat while the player is donating their first card.
TEST_F(ClanHandlersTest, NewMembersAreWelcomedImmediately) {
  auto ann = Enter("ann");
  std::string clan;
  // Takes a clan that the server suggests to newcomers, as its members must already be there to
  // greet Ann. `at` throws if there is no suggestion.
  ann->Session->Actions.Clans->GetSuggestedClans([&](const auto& response) { clan = response.Clans.at(0).Key; });
  ASSERT_TRUE(ann->Until([&] { return !clan.empty(); }));
  // Joining twice shows that every arrival is greeted: the chat has one welcome after the first
  // round and two after the second, since the old one stays.
  for (int times = 1; times <= 2; times++) {
    EXPECT_EQ(Join(*ann, clan), "ok");
    int welcomes = 0;
    bool isDone = false;
    ann->Session->Actions.Clans->GetClanChat([&](const auto& response) {
      for (const auto& line : response.Messages)
        welcomes += line.Payload.Write().find("STR_TALK_WELCOME") != std::string::npos;
    });
    // Waiting for this reply is enough, because the chat was requested before it. By then
    // `welcomes` has its final value.
    ann->Session->Actions.Clans->LeaveClan([&](const auto&) { isDone = true; });
    ASSERT_TRUE(ann->Until([&] { return isDone; }));
    EXPECT_EQ(welcomes, times);
  }
  Server::Store store(settings.Data);
  auto state = Server::ReadClan(store, clan);
  // Remarks that the bots still have in store must lie more than three minutes ahead, which leaves
  // the new member undisturbed for that long.
  for (const auto& remark : state->PendingRemarks)
    EXPECT_GT(remark.At, Engine::Clock::UtcMilliseconds() + 3 * Minute) << remark.Text;
}

// When the first member opens their clan in a new week, the server sends all chests that weren't opened to their
// owners. Similarly, the fifth invited friend triggers the reward for the player who has invited them. The content must
// suit the recipient, not the player who has triggered it.
TEST_F(ClanHandlersTest, MailedChestsMatchTheirOwnersProgress) {
  auto data = Db::JSONDataFactory().Create(IOUtils::LoadText(settings.World));
  // A store of its own, apart from the running server's, so that nothing but the calls below
  // changes the accounts.
  Server::Store store(folder.Path / "mail.db");
  const int64_t now = Engine::Clock::UtcMilliseconds();
  auto beginner = Server::NewAccount(*data, store, now), veteran = Server::NewAccount(*data, store, now);
  // The veteran has reached the last league and completed every mission, while the beginner keeps
  // the progress of a new account. Their available cards differ, so content chosen for the wrong
  // one can be noticed.
  veteran.Profile.Progress.MapLeague = int(data->MapProgress.size());
  for (const auto& [id, mission] : data->Missions) veteran.Profile.Progress.CompletedMissions.insert(id);
  // The chest started one millisecond after the epoch, so its week is long over.
  Server::ClanState clan{.Key = "c1", .Members = {beginner.Key, veteran.Key}, .ChestStart = 1};
  for (Server::Account* account : {&beginner, &veteran}) {
    account->Profile.ClanKey = clan.Key;
    account->Profile.Inbox.Messages.clear();
    account->World = "older";  // Accounts are updated to a new game database only when their owners play.
    // One short of the five friends that bring the reward, so a single accepted invitation
    // triggers it.
    account->InvitedFriends = 4;
    clan.Victories.Set(account->Key, 100);
  }
  // Runs the scene in both directions: first the beginner triggers the veteran's chest, then the
  // veteran triggers the beginner's. Everything is written anew in each round, so the second
  // doesn't depend on the first.
  for (auto [reader, other] : {std::pair(&beginner, &veteran), {&veteran, &beginner}}) {
    Server::WriteAccount(store, *other);
    Server::WriteClan(store, clan);
    // Works on a copy, because handling the request changes the account and the original is still
    // needed for the comparisons and the second round.
    Server::Account reading = *reader;
    Server::RequestContext context(reading, *data, store, now);
    // A change that exists only in memory. If the server loaded the reader from the store while it
    // hands out chests to the members, this value would be lost, and the check after the action
    // would fail.
    reading.Profile.SoftCurrency = 12'345;  // Not stored yet.
    Server::RefreshOwnClan(context);
    Json accept = Json::Object({{"id", 1}, {"type", "accept_invite"}, {"inviter", other->Profile.Id}});
    Server::ActionHandlers().HandleAction(context, accept);
    EXPECT_EQ(reading.Profile.SoftCurrency, 12'345);

    Server::Account changed = *Server::ReadAccount(store, other->Key);
    // Pairs each owner with the messages they received. `exchange` also empties the other player's
    // inbox in `changed`, as it was before the round, for the comparison at the end.
    for (const auto& [owner, messages] : {std::pair(reader, reading.Profile.Inbox.Messages),
                                          std::pair(other, std::exchange(changed.Profile.Inbox.Messages, {}))}) {
      // Both get their clan chest. The other player gets a second message for the fifth friend.
      EXPECT_EQ(messages.size(), owner == reader ? 1u : 2u);
      Server::Account copy = *owner;
      // The cards are computed from the owner's untouched progress. The context needs an account
      // that it may change, hence the copy.
      auto available = Server::RequestContext(copy, *data, store, now).AvailableCards();
      for (const auto& [id, message] : messages) {
        int epics = 0;
        for (const auto& [card, copies] : message->Reward->Units) {
          // Compares addresses: the available cards point into the same database, so a card counts
          // only if it is that very entry.
          EXPECT_TRUE(std::ranges::count(available, &data->Units[card])) << card;
          if (data->Units[card].Rarity == "Epic") epics += copies;
        }
        // Each of the veteran's messages must contain an epic card. Nothing is required of the
        // beginner here, whose cards are already checked above.
        EXPECT_TRUE(owner == &beginner || epics > 0);
      }
    }
    // Puts back the fields that the mailing may change. All others must then be written exactly as
    // before, including `World`: a message from someone else doesn't update the account to the new
    // database.
    changed.Profile.Inbox.LastId = other->Profile.Inbox.LastId;
    changed.InvitedFriends = other->InvitedFriends;
    changed.IsChangedByOthers = false;
    EXPECT_EQ(WriteRecord(changed).Write(), WriteRecord(*other).Write());
  }
}

// If leaving didn't send the chest, it would only be sent when another player opens the clan in a new week, and there
// may be no other player.
TEST_F(ClanHandlersTest, LeavingSendsTheWaitingChestOnce) {
  auto data = Db::JSONDataFactory().Create(IOUtils::LoadText(settings.World));
  Server::Store store(folder.Path / "leaving.db");
  // Integer division rounds the present down to the start of its week. With weeks of 7 days, day
  // 17 would give 17 / 7 * 7 = 14.
  const int64_t start = Engine::Clock::UtcMilliseconds() / Server::Week * Server::Week;
  const int64_t opens = start + 5 * Day;
  auto leaver = Server::NewAccount(*data, store, opens), friendWhoStays = Server::NewAccount(*data, store, opens);
  Server::ClanState clan{.Key = "c1", .Members = {leaver.Key, friendWhoStays.Key}, .ChestStart = start};
  for (Server::Account* account : {&leaver, &friendWhoStays}) {
    account->Profile.ClanKey = clan.Key;
    account->Profile.Inbox.Messages.clear();
    clan.Victories.Set(account->Key, 100);
  }
  Server::WriteClan(store, clan);
  // The time is passed in with the context, so this test moves through the week without waiting or
  // a running server.
  Server::RequestContext leaving(leaver, *data, store, opens);
  Server::ActionHandlers().HandleAction(leaving, Json::Object({{"id", 1}, {"type", "leave_clan"}}));
  EXPECT_EQ(leaver.Profile.ClanKey, "");
  ASSERT_EQ(leaver.Profile.Inbox.Messages.size(), 1u);
  // The message must carry real content, not just an empty reward.
  EXPECT_TRUE(leaver.Profile.Inbox.Messages.begin()->second->Reward->HasReward());

  // The leaver's state existed only in memory. It must be in the store before the next step, so
  // that a chest sent a second time would land there and be counted.
  Server::WriteAccount(store, leaver);
  // Exactly one week after the start, the first moment of the new week. The friend's refresh now
  // hands out the chests of the old one.
  Server::RequestContext nextWeek(friendWhoStays, *data, store, start + Server::Week);
  Server::RefreshOwnClan(nextWeek);
  EXPECT_EQ(friendWhoStays.Profile.Inbox.Messages.size(), 1u);
  // Still the one message from leaving: the leaver's victories don't earn the same chest twice.
  EXPECT_EQ(Server::ReadAccount(store, leaver.Key)->Profile.Inbox.Messages.size(), 1u);
}

TEST_F(ClanHandlersTest, DonationsHaveDailyLimit) {
  Json world = Json::Parse(IOUtils::LoadText(settings.World), "world");
  // The nested objects are copied, changed and set again from the inside out, because a change to
  // a copy doesn't reach the object that it came from.
  Json donations(world["ClanDonations"]), common(donations["Common"]);
  common.Set("DailyLimit", 1);
  donations.Set("Common", std::move(common));
  world.Set("ClanDonations", std::move(donations));
  settings.World = folder.Path / "world.json";
  IOUtils::Save(world.Write(), settings.World);
  // The server must start again to use the changed database, and this has to happen before the
  // players enter.
  Restart();

  auto ann = Enter("ann"), ben = Enter("ben");
  std::string clan;
  ann->Session->Actions.Clans->CreateClan("Givers", "", "ClanFlag0", "",
                                          [&](const auto&) { clan = ann->Profile().ClanKey; });
  ASSERT_TRUE(ann->Until([&] { return !clan.empty(); }));
  EXPECT_EQ(Join(*ben, clan), "ok");
  bool isDone = false;
  ben->Session->Actions.Clans->RequestCards("Peasant1", [&](const auto&) { isDone = true; });
  ASSERT_TRUE(ben->Until([&] { return isDone; }));
  // -1 stands for "no request seen yet", as 0 can be a valid index.
  int requestIndex = -1, given = 0;
  ann->Session->Actions.Clans->GetClanChat([&](const auto& response) {
    for (const auto& line : response.Messages) {
      if (line.Type == "card_request") requestIndex = line.Index;
    }
  });
  ASSERT_TRUE(ann->Until([&] { return requestIndex >= 0; }));
  // With fewer than two cards, the second donation could fail for lack of cards, and the limit
  // wouldn't be tested.
  ASSERT_GE(ann->Profile().Cards.OwnedCards["Peasant1"].Count, 2);
  for (int i = 0; i < 2; i++) ann->Session->Actions.Clans->DonateCards(requestIndex, [&](const auto&) { given++; });
  // The first donation reaches its callback, the second ends in a message box instead. Waiting for
  // both makes sure that the second has been decided before `given` is compared.
  ASSERT_TRUE(ann->Until([&] { return given > 0 && !ann->MessageBoxes.empty(); }));
  EXPECT_EQ(given, 1);
}

TEST_F(ClanHandlersTest, BotsJoinNewClans) {
  auto ann = Enter("ann");
  std::string clan;
  ann->Session->Actions.Clans->CreateClan("Open Door", "", "ClanFlag0", "",
                                          [&](const auto&) { clan = ann->Profile().ClanKey; });
  ASSERT_TRUE(ann->Until([&] { return !clan.empty(); }));
  // Moves the server ahead so that bots have had time to find the clan.
  SkipHours(9);
  Net::Api::Clan clanInfo;
  ann->Session->Actions.Clans->GetClanInfo(clan, [&](const auto& response) { clanInfo = response.Clan; });
  ASSERT_TRUE(ann->Until([&] { return !clanInfo.Key.empty(); }));
  // More than two means Ann and at least two bots.
  EXPECT_GT(clanInfo.Members.size(), 2u);
  // Bots that join must not take over the leadership.
  EXPECT_EQ(clanInfo.Leader, ann->Session->UserKey());

  std::string news;
  // The last member is one of the bots. The chat is requested right after the kick, so its latest
  // message should be the news about it, with the reason among its parameters.
  ann->Session->Actions.Clans->KickFromClan(clanInfo.Members.back().Key, "PERFORMANCE", [](const auto&) {});
  ann->Session->Actions.Clans->GetClanChat(
      [&](const auto& response) { news = response.Messages.back().Payload["params"].Write(); });
  ASSERT_TRUE(ann->Until([&] { return !news.empty(); }));
  EXPECT_NE(news.find("PERFORMANCE"), news.npos);

  int messagesSent = 0;
  for (int i = 0; i < 40; i++)
    ann->Session->Actions.Clans->SendClanChatMessage("Hello!", [&](const auto&) { messagesSent++; });
  ASSERT_TRUE(ann->Until([&] { return messagesSent == 40; }));
  // Replies that bots have yet to write are kept with the clan. Forty messages may leave at most
  // ten of them.
  Server::Store store(settings.Data);
  // Bots don't reply to every message if a player writes a lot.
  EXPECT_LE(Server::ReadClan(store, clan)->PendingRemarks.size(), 10u);
}

// All members contribute to a clan's first chest, even if the clan was founded while other clans were opening theirs.
TEST_F(ClanHandlersTest, NewClanFillsItsFirstChestTogether) {
  // Both are in hours: a week has 168, and other clans have filled their chests after 120.
  constexpr int week = 7 * 24, fills = 5 * 24;
  auto ann = Enter("ann"), ben = Enter("ben");
  // Goes to hour 121 of the next week, when the chests of other clans are already open. If it is
  // hour 50 now, 168 + 120 + 1 - 50 = 239 hours are skipped, which leads to hour 289 = 168 + 121.
  // The result is at least 122, so time never runs backwards.
  SkipHours(week + fills + 1 - int(Engine::Clock::UtcSeconds() / 3600 % week));
  std::string clan;
  ann->Session->Actions.Clans->CreateClan("Two", "", "ClanFlag0", "secret",
                                          [&](const auto&) { clan = ann->Profile().ClanKey; });
  ASSERT_TRUE(ann->Until([&] { return !clan.empty(); }));
  // Fetches the chest as the given player sees it. The shared optional outlives this call in case
  // the response comes late. Without any response, `value` throws and the test fails.
  auto chest = [&](Game& game) {
    auto seen = std::make_shared<std::optional<Net::Api::ClanChestEvent>>();
    game.Session->Actions.Clans->GetClanInfo(clan, [=](const auto& response) { *seen = response.Clan.ClanChest; });
    game.Until([&] { return seen->has_value(); });
    return seen->value();
  };
  EXPECT_EQ(chest(*ann).State, Net::Api::ClanChestEvent::EventState::CLOSED);
  // Another 48 hours lead from hour 121 to hour 169, the first hour after the week has changed.
  SkipHours(week - fills);
  // Only Ann so far. No bot counts here, whereas the clan without a password in `BotsJoinNewClans`
  // has gained some after nine hours.
  EXPECT_EQ(chest(*ann).Contributors.Size(), 1u);
  bool isDone = false;
  ben->Session->Actions.Clans->JoinClan(clan, "secret", [&](const auto&) { isDone = true; });
  ASSERT_TRUE(ben->Until([&] { return isDone; }));
  // Ben joined after the chest had begun to fill and still counts as a contributor.
  EXPECT_EQ(chest(*ben).Contributors.Size(), 2u);
}

// The chat keeps only the latest messages and open card requests. Text keys in players' messages aren't translated.
TEST_F(ClanHandlersTest, ChatMessagesDontRemoveCardRequests) {
  auto ann = Enter("ann"), ben = Enter("ben");
  std::string clan;
  ann->Session->Actions.Clans->CreateClan("Two", "", "ClanFlag0", "secret",
                                          [&](const auto&) { clan = ann->Profile().ClanKey; });
  ASSERT_TRUE(ann->Until([&] { return !clan.empty(); }));
  int done = 0;
  ben->Session->Actions.Clans->JoinClan(clan, "secret", [&](const auto&) { done++; });
  // Sent without waiting for the join, which the server handles first. The request has to be in
  // the chat before the flood of messages begins.
  ben->Session->Actions.Clans->RequestCards("Peasant1", [&](const auto&) { done++; });
  ASSERT_TRUE(ben->Until([&] { return done == 2; }));
  // More than the 100 entries that the chat keeps, so the request would be pushed out if it were
  // treated like a message.
  constexpr int words = 150;
  for (int i = 0; i < words; i++)
    ann->Session->Actions.Clans->SendClanChatMessage("STR_TALK_JOKE_1", [&](const auto&) { done++; });
  ASSERT_TRUE(ann->Until([&] { return done == 2 + words; }));
  std::vector<Net::Api::ClanChatMessage> chat;
  ann->Session->Actions.Clans->GetClanChat([&](const auto& response) { chat = response.Messages; });
  ASSERT_TRUE(ann->Until([&] { return !chat.empty(); }));
  // The request and the latest 99 messages. The other 51 are gone.
  EXPECT_EQ(chat.size(), 100u);
  EXPECT_EQ(chat.front().Type, "card_request");
  // The payload has no `textId`, so the game shows the key literally, as the player typed it.
  EXPECT_EQ(chat.back().Payload.Write(), R"({"text":"STR_TALK_JOKE_1"})");
}

// Older servers stored bots' messages in the same way as players' messages, or only as a text key. Both must still be
// translated.
TEST_F(ClanHandlersTest, OldBotMessagesAreStillTranslated) {
  auto ann = Enter("ann");
  std::string clan;
  ann->Session->Actions.Clans->CreateClan("Old", "", "ClanFlag0", "secret",
                                          [&](const auto&) { clan = ann->Profile().ClanKey; });
  ASSERT_TRUE(ann->Until([&] { return !clan.empty(); }));
  {
    // The inner block closes the store again before the game asks for the chat.
    Server::Store store(settings.Data);
    auto state = Server::ReadClan(store, clan);
    // Two lines from a bot, one in each old form, and one from Ann that looks like the first. Only
    // the sender tells them apart. The first pair names its type, so that the others can be
    // converted to it.
    for (auto [speaker, member] : {std::pair<std::string, const char*>("m/1/1/1", "text"),
                                   {"m/1/1/1", "textId"},
                                   {ann->Session->UserKey(), "text"}})
      state->Chat.push_back(
          {.Sender = speaker, .Type = "plain_text", .Payload = Json::Object({{member, "STR_TALK_JOKE_1"}})});
    Server::WriteClan(store, *state);
  }
  std::string payloads;
  ann->Session->Actions.Clans->GetClanChat([&](const auto& response) {
    for (const auto& line : response.Messages) payloads += line.Type == "plain_text" ? line.Payload.Write() : "";
  });
  ASSERT_TRUE(ann->Until([&] { return !payloads.empty(); }));
  // Both old forms lead to the same payload with `textId` and `text`. Ann's line stays as it was,
  // so nobody can pass off a text key as a bot's line.
  std::string both = R"({"textId":"STR_TALK_JOKE_1","text":"STR_TALK_JOKE_1"})";
  EXPECT_EQ(payloads, both + both + R"({"text":"STR_TALK_JOKE_1"})");
}

// Bots improve every week. This changes their keys, which contain their trophies.
TEST_F(ClanHandlersTest, BotsKeepTheirIdentityAsTheyImprove) {
  auto ann = Enter("ann");
  std::string clan;
  ann->Session->Actions.Clans->CreateClan("Old", "", "ClanFlag0", "secret", [](const auto&) {});
  // The clan's key is taken when the chat arrives, because creating the clan has been answered by
  // then.
  ann->Session->Actions.Clans->GetClanChat([&](const auto&) { clan = ann->Profile().ClanKey; });
  ASSERT_TRUE(ann->Until([&] { return !clan.empty(); }));
  {
    Server::Store store(settings.Data);
    auto state = Server::ReadClan(store, clan);
    // The last part of the key is the number of trophies, 200, which is also where `trophies`
    // starts below.
    const std::string ben = "m/7/3/200";
    // Puts the key in every place that the loop looks at: members, leader, chat and victories.
    // When the key changes, all of them must change together, or the bot would fall apart into
    // several people.
    state->Members.push_back(ben);
    state->Leader = ben;
    state->Chat = {{.Sender = ben, .Type = "plain_text", .Payload = Json::Object({{"text", "STR_TALK_JOKE_1"}})}};
    state->Victories.Set(ben, 0);
    state->LastBotWeek = 0;  // As in a clan from an older server.
    Server::WriteClan(store, *state);
  }
  std::string name;
  int trophies = 200;
  for (int week = 0; week < 3; week++) {
    Net::Api::Clan info;
    std::string speaker;
    ann->Session->Actions.Clans->GetClanInfo(clan, [&](const auto& response) { info = response.Clan; });
    ann->Session->Actions.Clans->GetClanChat(
        [&](const auto& response) { speaker = response.Messages.front().SenderKey; });
    ASSERT_TRUE(ann->Until([&] { return !speaker.empty(); }));
    // Looks for the leader by key among the members. It isn't found if only one of the two places
    // received the new key.
    auto leader = std::ranges::find(info.Members, info.Leader, &Usr::Data::UserInfo::Key);
    ASSERT_NE(leader, info.Members.end());
    EXPECT_EQ(speaker, info.Leader);
    EXPECT_TRUE(info.ClanChest.Contributors.Contains(info.Leader));
    // The first name seen is the reference for the following weeks.
    if (week == 0) name = leader->Name;
    EXPECT_EQ(leader->Name, name);
    // `exchange` returns the trophies of the previous round and stores the new ones for the next.
    // The first round must already exceed 200, since the bot's last update lies far back.
    EXPECT_GT(leader->LastKnownTrophies["arena"], std::exchange(trophies, leader->LastKnownTrophies["arena"]));
    SkipHours(7 * 24);
  }
}

// Ann links an external account, then another player tries the same ID with a different token,
// through both forms of the login call.
TEST_F(ClanHandlersTest, ExternalAccountRequiresItsOwnersToken) {
  auto ann = Enter("ann"), thief = Enter("thief");
  std::string ok, stolen;
  ann->Session->Actions.Accounts->FacebookLogin("f1", "right", [&](const auto&) { ok = "ok"; });
  ASSERT_TRUE(ann->Until([&] { return !ok.empty(); }));
  // Would receive Ann's key if the login were accepted. It must stay empty.
  auto answered = [&](const auto& response) { stolen = response.UseKey; };
  thief->Session->Actions.Accounts->FacebookLogin("f1", "guessed", answered);
  EXPECT_TRUE(thief->Until([&] { return !thief->MessageBoxes.empty(); }));
  EXPECT_EQ(stolen, "");
  // The next wait also ends on a message box, so the one from the first attempt has to go.
  thief->MessageBoxes.clear();
  bool isLeftOpen = false;  // No message is shown if the game has renewed the token automatically.
  // This form reports the refusal to the callback instead of showing a box: a decision is needed,
  // and no key is given away.
  thief->Session->Actions.Accounts->FacebookLogin("f1", "guessed", false, [&](const auto& response) {
    isLeftOpen = response.NeedsDecision && response.UseKey.empty();
  });
  EXPECT_TRUE(thief->Until([&] { return isLeftOpen || !thief->MessageBoxes.empty(); }));
  EXPECT_TRUE(isLeftOpen);
}

// If earlier accounts stayed linked, a script could fill the disk and the friend lists of other players.
TEST_F(ClanHandlersTest, OnlyLatestExternalAccountIsLinked) {
  auto ann = Enter("ann");
  int done = 0;
  // The repeated "f1" covers logging in again with the same account, "f2" the change to another
  // one.
  for (const char* id : {"f1", "f1", "f2"}) {
    ann->Session->Actions.Accounts->FacebookLogin(id, "token", [&](const auto&) { done++; });
  }
  ASSERT_TRUE(ann->Until([&] { return done == 3; }));
  using Keys = std::vector<std::string>;
  Server::Store store(settings.Data);
  // Each link consists of two records, and both must move on to the new account together.
  for (const char* record : {"login", "proof"}) EXPECT_EQ(store.Keys(record), Keys{"facebook/f2"}) << record;
  // The provider is called "fb" here, but "facebook" in the keys of the records. Logging out must
  // find them all the same.
  ann->Session->Actions.Accounts->ExternalAccountLogout("fb", [&](const auto&) { done++; });
  ASSERT_TRUE(ann->Until([&] { return done == 4; }));
  for (const char* record : {"login", "proof"}) EXPECT_EQ(store.Keys(record), Keys()) << record;
}

TEST(ClanBots, AllLinesHaveTexts) {
  constexpr auto file = SOURCE_DIR "/content/texts/English/clan_talk.json";
  Json texts = Json::Parse(IOUtils::LoadText(file), file);
  using namespace Server::Bots;
  // The tables are viewed as spans, so that one loop can go through all three even if their
  // lengths differ.
  for (std::span<const ChatTopic> about : std::initializer_list<std::span<const ChatTopic>>{Chatter, Welcome, Thanks}) {
    for (const auto& [kind, lines] : about) {
      // Lines are numbered from 1, so the number of lines is also the number of the last one. With
      // three jokes, STR_TALK_JOKE_3 must exist and STR_TALK_JOKE_4 must not.
      auto has = [&](int line) { return !texts[fmt::format("STR_TALK_{}_{}", kind, line)].IsAbsent(); };
      EXPECT_TRUE(has(lines) && !has(lines + 1))
          << "server/bots.h expects exactly " << lines << " texts named STR_TALK_" << kind;
    }
  }
}

// A bot is online in some hours only, but one that has just written must not appear to be offline.
TEST(ClanBots, AreOnlineWhenTheyWrite) {
  constexpr int64_t hour = 3'600'000;
  int onlineHours = 0;
  for (int64_t now = hour; now <= 3 * hour; now += hour) {
    Server::ClanState clan;
    // Adds 1 if the bot is online. The clan is new in each round, so the chat of the previous hour
    // has no influence, and one of the three hours is expected to count.
    onlineHours += Server::IsBotOnline(clan, "m:7", now);
    // Written one second ago, as times are in milliseconds. This makes the bot online in the other
    // two hours as well.
    clan.Chat.push_back({.Sender = "m:7", .Created = now - 1000});
    EXPECT_TRUE(Server::IsBotOnline(clan, "m:7", now));
  }
  EXPECT_EQ(onlineHours, 1);
}

TEST_F(ClanHandlersTest, DamagedDatabaseIsQuarantined) {
  std::string id = Enter("ann")->Profile().Id;
  // The server must let go of its database before the file is overwritten. The temporary stream
  // below closes the file at the end of its statement, before the restart.
  server.reset();
  std::ofstream(settings.Data, std::ios::trunc)
      << "This is no database, whatever its name says. It goes on for a while, though.";
  settings.Strangers = "welcome";
  Restart();
  // The damaged file is kept under another name, so its content isn't lost when the server begins
  // a new database.
  EXPECT_TRUE(std::filesystem::exists(settings.Data + ".broken"));
  auto ann = Enter("ann");                              // The server no longer recognises her, but she can start over.
  EXPECT_EQ(ann->Profile().Inbox.Messages.size(), 2u);  // A welcome, and the reason for starting over.
}

}  // namespace
