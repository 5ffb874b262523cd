// Feeds malformed and hostile replies from the game server and the battle server to the connection. The game must
// continue, with an error message at most. Run by tools/fuzz.

#include "../../fuzz_json.h"
#include "../game.h"
#include "engine/system/gzip.h"

namespace {

// A player who has just sent a few actions.
struct Player : Folder, Game {
  Player() : Game(Path) {
    Session->UserProfile = std::make_unique<Usr::Data::UserProfile>();
    Session->UserUpdater = std::make_unique<Net::UserUpdater>(*Session);
  }
  // Queues requests of the given types first, so that the reply meets handlers waiting for it. The
  // text goes directly to the connection's callback, without HTTP.
  void ReceiveReply(std::string_view reply, std::span<const Net::ActionType* const> asked) {
    for (const Net::ActionType* type : asked) {
      Session->Queue->AcceptRequest({.Type = type,
                                     .Request = type->MakeRequest(),
                                     .Handler = [](const Net::ActionResponse& response) { response.Success(); }},
                                    false);
    }
    // Turns the queued requests into a batch before the reply arrives.
    Session->Queue->Update();
    Session->Connection.OnBatchResponseReceived(Net::RequestBatchResponse::Parse(reply));
    Session->Queue->Update();
    // Nobody confirms messages here, so they would pile up while the player is reused.
    MessageBoxes.clear();
  }
};

// Rejecting input with an Error is expected. Any other exception escapes and stops the fuzzer.
void IgnoreErrors(auto action) {
  try {
    action();
  } catch (const Error&) {
  }
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* bytes, size_t size) {
  std::string_view text(reinterpret_cast<const char*>(bytes), size);
  static const std::vector<const Net::ActionType*> types = [] {
    std::vector<const Net::ActionType*> all;
    for (const auto& [name, type] : Net::ActionType::All()) all.push_back(type);
    return all;
  }();
  // The hash selects three neighboring types, so an input is tried with the same types within a
  // build. The list must hold more than three, or the modulo fails.
  auto three = std::span(types).subspan(std::hash<std::string_view>()(text) % (types.size() - 3), 3);

  // Each step has its own IgnoreErrors, so an input rejected by one still reaches the next.
  IgnoreErrors([&] { Engine::Decompress(text); });
  IgnoreErrors([&] {
    auto event = Net::PvpServer::Api::PvpServerEvent::Deserialize(text);
    event.Serialize();
    Net::PvpServer::Data::SyncPvpBattle battle(event);
  });
  IgnoreErrors([&] {
    Json detail = Json::Parse(text);
    for (const Net::ActionType* type : three) type->CreateResponse(type->MakeRequest().get(), detail, -5000);
  });
  static std::unique_ptr<Player> player;
  static int runs = 0;
  // Setting up a player is costly, so one serves 50 inputs. A failure can therefore depend on
  // earlier inputs too.
  if (runs++ % 50 == 0) player = std::make_unique<Player>();
  IgnoreErrors([&] { player->ReceiveReply(text, three); });
  return 0;
}
