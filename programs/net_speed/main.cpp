// Measures how much frame time requests to the server take. See `net_speed --help`.

#include <benchmark/benchmark.h>

#include "../../tests/folder.h"
#include "../bench_arguments.h"
#include "base/date.h"
#include "base/files.h"
#include "common/experimentation.h"
#include "common/scheduler.h"
#include "engine/system/http.h"
#include "net/card_actions.h"
#include "net/session.h"

using namespace App;

namespace {

constexpr const char* help = R"(Usage: net_speed WORLD_DOCUMENT

Measures how much frame time it takes to send a batch of actions to the server, and to process the response, for a
player with 100 cards. WORLD_DOCUMENT is the game database, build/content/Data/gamedb.json.
)";

// SendRequest names card1 to card8, which exist only if this is at least 9.
constexpr int CardCount = 100;

// A game client without a server: SendRequest issues an action, and ReceiveResponse hands the
// session a prepared reply. The order of the members matters, because `files`, `settings` and
// `session` are constructed from the members above them.
struct Client {
  Folder device;
  Engine::DataFolder files{device.Path};
  Engine::Settings settings{files};
  Engine::HttpClient http;
  Scheduler scheduler;
  Experimentation flags;
  Net::NullShell shell;
  Net::Session session{{settings, files, http, scheduler, flags, shell, {}}};
  std::string reply;

  explicit Client(const std::string& world) {
    Json document = Json::Parse(world);
    Json units(document["Minions"]);
    // The first minion of the world serves as the template for all cards, so the document needs at
    // least one. Only the id differs between the copies.
    Json card((*document["Minions"].begin()).value);
    Usr::Data::UserProfile profile;
    for (int i = 0; i < CardCount; i++) {
      std::string id = "card" + std::to_string(i);
      card.Set("Id", id);
      units.Set(id, card);
      Usr::Data::CardInfo owned;
      owned.Id = id;
      owned.Count = i;
      profile.Cards.OwnedCards.Add(owned);
      profile.Cards.Teams.resize(3);
      for (auto& team : profile.Cards.Teams) {
        // The size is the next free position: card0 to card7 get positions 0 to 7 in each of the
        // three teams, and later cards are left out.
        if (team.size() < 8) team[int(team.size())] = id;
      }
      profile.ChestSlots.resize(4);
      profile.Progress.CompletedMissions.insert("l01_t01_pve" + id);
    }
    document.Set("Minions", units);
    session.Data = Db::JSONDataFactory().Create(document.Write());
    // The session starts with an empty profile. The filled one goes only into `reply`. Both the
    // profile and the data have to exist before `User`, which is constructed from them.
    session.UserProfile = std::make_unique<Usr::Data::UserProfile>();
    session.UserUpdater = std::make_unique<Net::UserUpdater>(session);
    session.User = std::make_unique<Usr::User>(*session.UserProfile, *session.Data);
    session.WorldVersion = session.Data->Version;

    Json sections = WriteRecord(profile);
    // The reply carries this section beside "userProfile" instead of inside it, so it is taken out
    // of the other sections.
    Json matchProfile(sections["matchProfile"]);
    sections.Remove("matchProfile");
    Json updates = Json::Object(
        {{"userProfile", sections}, {"matchProfile", matchProfile}, {"worldVersion", session.WorldVersion}});
    reply = Json::Object(
                {{"responseId", 0},
                 {"responseCode", "OK"},
                 {"time", FormatDate(0)},
                 {"updates", updates},
                 {"reactions", Json::List({Json::Object({{"id", 1}, {"detail", Json::Object({{"status", "OK"}})}})})}})
                .Write();
  }
  void SendRequest() {
    session.Actions.Cards->UpdateTeam({{"card1", "card2", "card3", "card4", "card5", "card6", "card7", "card8"}}, 0,
                                      {});
    scheduler.Update(1);
  }
  // Parses the text anew on each call, so the measured time includes parsing.
  void ReceiveResponse() { session.Connection.OnBatchResponseReceived(Net::RequestBatchResponse::Parse(reply)); }
};

}  // namespace

int main(int count, char** arguments) try {
  // Has to come before Initialize, which would answer --help with the benchmark library's own
  // text.
  if (count == 2 && arguments[1] == std::string_view("--help")) ShowHelp(help, arguments[1]);
  // Removes the library's own flags from the arguments, so that only the program's name and the
  // document are left to count.
  benchmark::Initialize(&count, arguments);
  if (count != 2) {
    std::fputs(help, stderr);
    return 2;
  }
  // Static, so that the benchmark functions below can use it without capturing it.
  static Client client(IOUtils::LoadText(arguments[1]));
  // Runs two complementary steps in turn but times only the first. The second restores the state
  // that the next iteration needs.
  static auto measure = [](benchmark::State& state, auto measured, auto unmeasured) {
    for (auto _ : state) {
      measured();
      state.PauseTiming();
      unmeasured();
      state.ResumeTiming();
    }
  };
  benchmark::RegisterBenchmark("send an action", [](benchmark::State& state) {
    measure(
        state, [] { client.SendRequest(); }, [] { client.ReceiveResponse(); });
  })->Unit(benchmark::kMicrosecond);
  benchmark::RegisterBenchmark(("handle a reply of " + std::to_string(client.reply.size() / 1024) + " KB").c_str(),
                               [](benchmark::State& state) {
                                 client.SendRequest();  // ReceiveResponse needs a pending request.
                                 // Each iteration answers the pending request and then sends the
                                 // next one. With the calls before and after, n iterations make n
                                 // + 1 requests and n + 1 responses.
                                 measure(
                                     state, [] { client.ReceiveResponse(); }, [] { client.SendRequest(); });
                                 // Answers the request left over from the last iteration, so that
                                 // the next run starts with none pending.
                                 client.ReceiveResponse();
                               })
      ->Unit(benchmark::kMicrosecond);
  benchmark::RunSpecifiedBenchmarks();
  return 0;
} catch (const std::exception& error) {
  std::fprintf(stderr, "%s\n", error.what());
  return 1;
}
