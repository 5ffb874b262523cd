/*
 * Builds inbox messages as JSON, reads them and checks the typed results. Message makes the
 * envelope, and CreateMessage passes it through the factory and casts the result to the expected
 * type. The first test reads a whole inbox instead and lets a visitor collect the texts, which
 * shows what was kept and in which order.
 */
#include <gtest/gtest.h>

#include "data/inbox.h"

using namespace App::Usr::Data;

namespace {

// The payload is parsed here and nested as JSON, not as a text. The priority is the same for all
// messages, so it can't influence their order in the inbox.
Json Message(int id, int type, const char* payload) {
  return Json::Object(
      {{"inboxId", id}, {"type", type}, {"priority", 1}, {"actionsTaken", 0}, {"payload", Json::Parse(payload)}});
}

// The cast is to a reference, so a message of another type throws std::bad_cast instead of giving
// a null pointer. The result is a copy, which outlives the local `message`.
template <class T>
T CreateMessage(int type, const char* payload, int64_t clockOffset = 0) {
  auto message = InboxMessageFactory::Create(Message(1, type, payload), {.ClockOffset = clockOffset});
  return dynamic_cast<const T&>(*message);
}

struct Reader : BaseInboxMessageVisitor {
  std::string read;
  void Visit(const DefaultTextMessage& message) override { read += message.Text + " "; }
  void Visit(const VipRenewedMessage& message) override { read += std::to_string(message.Reward->Hard) + " gems "; }
};

}  // namespace

// The ids 12, 7 and 3 decide the order, not the keys or the order in the text. The other four
// entries are dropped without an Error, so one bad message doesn't cost the player the inbox.
TEST(Inbox, ShowsNewestFirstAndSkipsInvalidMessages) {
  Json messages = Json::Object({{"x", Message(7, 3, R"({"text":"seven"})")},
                                {"y", Message(3, 3, R"({"text":"three"})")},
                                {"broken", Message(8, 5, R"({"key":"no end"})")},
                                {"unknown", Message(9, 14, "{}")},
                                {"attacked", Message(10, 4, "{}")},
                                {"no id", Json::Object()},
                                {"z", Message(12, 13, R"({"reward":{"SC":0,"HC":30,"SummonerGear":[]}})")}});
  UserInbox inbox;
  TypeOf<UserInbox>().Read(&inbox, Json::Object({{"lastId", 12}, {"messages", messages}}), {});
  Reader reader;
  inbox.Accept(reader);
  EXPECT_EQ(reader.read, "30 gems seven three ");

  UserInbox again;  // Write and read the inbox again, as the local server does.
  TypeOf<UserInbox>().Read(&again, TypeOf<UserInbox>().Write(&inbox, {}), {});
  EXPECT_EQ(again.Messages.size(), 3u);
}

TEST(Inbox, ConvertsOfferExpiryToDeviceTime) {
  // The expiry is multiplied by 1000 before the clock offset is added: 100 * 1000 + 2500 = 102500.
  // The -1 below is a special value that is neither scaled nor shifted.
  EXPECT_EQ(CreateMessage<ShopOfferMessage>(5, R"({"expiration":100})", 2500).LastsUntil, 102500);
  EXPECT_EQ(CreateMessage<ShopOfferMessage>(5, R"({"expiration":-1})", 2500).LastsUntil, -1);
}

TEST(Inbox, ReadsEachMessageType) {
  auto note = CreateMessage<LocalizedMessage>(2, R"({"text":"STR_HI","param1":"Ada","param3":"x"})");
  // Names and values alternate in Params. There is no param2, so reading ends there and param3 is
  // left out.
  EXPECT_EQ(note.Params, (std::vector<std::string>{"param1", "Ada"}));

  auto offer = CreateMessage<ShopOfferMessage>(
      5, R"({"expiration":1,"asset":"TwoCards_A","priceSoft":5,"locations":{"Event":"e1"}})");
  EXPECT_TRUE(offer.IsInGamePurchase() && offer.IsRewardInChest() && !offer.IsFree() && !offer.IsIAP());
  EXPECT_EQ(offer.OfferTypes["Event"], "e1");
  EXPECT_TRUE(CreateMessage<ShopOfferMessage>(5, R"({"expiration":1})").IsFree());

  auto news = CreateMessage<EventMessage>(8, R"({"expiration":1,"buttonLabels":["a"],"buttonUrls":["b"]})");
  EXPECT_TRUE(news.ShowTimer);

  auto result = CreateMessage<EventResultMessage>(11, R"({"eventId":"e","score":5,"position":2,"eventRewards":[
      {"SC":1,"HC":0,"SummonerGear":["hat","shoe"],"Units":{"u1":3,"u2":4}},{"SC":2,"HC":0}]})");
  ASSERT_EQ(result.TierRewards.size(), 2u);
  // A reward keeps one piece of gear and one card. Of several, the last one counts: \"shoe\" after
  // \"hat\", and u2 with its amount of 4 after u1.
  EXPECT_EQ(result.TierRewards[0].GearId, "shoe");
  EXPECT_EQ(result.TierRewards[0].CardId, "u2");
  EXPECT_EQ(result.TierRewards[0].CardAmount, 4);

  auto invite =
      CreateMessage<InviteRewardMessage>(7, R"({"inviterMessage":true,"claimedRewardIds":["r1"],"invitee":null})");
  EXPECT_FALSE(invite.Invitee);
  EXPECT_EQ(CreateMessage<ClanDonationMessage>(10, R"({"received":3,"donators":{"Bo":2}})").Donators["Bo"], 2);
}
