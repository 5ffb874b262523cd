#pragma once

#include <deque>
#include <optional>

#include "common/scheduler.h"
#include "net/action.h"
#include "net/server_connection.h"

namespace App::Net {

class Session;

// A failure that the player must see. Confirming it runs `Resume`.
struct NetError {
  int Code = 0;
  std::string Message;
  std::function<void()> Resume;
};

// One action on its way, with what to do on its answer.
struct ActionOrder {
  int Id = 0;  // Within its batch, from 1.
  const ActionType* Type = nullptr;
  std::shared_ptr<const void> Request;
  ResponseHandler<ActionResponse> Handler;
};

// Gathers the player's actions into batches and sends one at a time. The batch in flight lies on the device until the
// server has answered it, and so does what waits behind it: none gets lost and none is done twice, whenever the game is
// closed. What an answer changed is in the profile one frame before the answer is handed over.
class ServerQueue : public Tracked {
public:
  static constexpr size_t MaxBatchSize = 20;
  static constexpr size_t DelayedUploadLimit = 10;

  ServerQueue(Session& session, ServerConnection& remote);
  ~ServerQueue();

  // With `wait` the action travels with the next one that doesn't, or when too many have gathered.
  template <class Request>
  void AcceptRequest(Request request, ResponseHandler<typename Request::Response> reply, bool wait) {
    AcceptRequest(ActionOrder{.Type = &ActionTypeOf<Request>(),
                              .Request = std::make_shared<Request>(std::move(request)),
                              .Handler = {[done = std::move(reply.OnSuccess)](const ActionResponse& response) {
                                            if (done) done(static_cast<const typename Request::Response&>(response));
                                          },
                                          std::move(reply.OnOutdated)}},
                  wait);
  }
  void AcceptRequest(ActionOrder order, bool wait);
  void FlushRequests();

  void Update();                    // Once a frame.
  void Retry();                     // The batch in flight once more, as it was.
  void ChangeUser(int responseId);  // Leaves behind all that was meant for the old account. Only a restart goes on.
  bool IsBattleInFlight() const;    // Its end is on the way to the server.
  bool IsWorldUpToDate() const { return delayedWorldVersion.empty(); }

  static inline ::Event<const Json& /*action*/> Asks;  // For instruments: what the player wants of the server.

private:
  struct Batch {
    std::string Data;
    std::vector<ActionOrder> Orders;
    bool IsFromEarlierRun = false;
  };
  struct PendingResponse {
    ActionOrder Order;
    std::shared_ptr<ActionResponse> Response;
  };

  std::string Write(Json actions) const;
  Batch CollectBatch();
  Batch CollectLeftovers();
  std::vector<Json> Waiting() const;
  void Send(Batch batch);
  void DiscardPending();  // The next start begins with what the server knows.
  void OnBatchResponse(const RequestBatchResponse& reply);
  bool ProcessReactions(const RequestBatchResponse& reply);  // Whether one of them delays a new game database.
  void TrackWorldChange(const std::string& version, bool isDelayed);
  void Acknowledge(int responseId);
  void Deliver();
  void OnError(const std::string& message, int code, bool reset);

  Session& session;
  ServerConnection& remote;
  Ref<ScheduledAction> everyFrame;
  int lastResponseId = 0;
  std::optional<Batch> currentBatch;  // In flight.
  bool isOver = false;                // Nothing more is sent before the restart.
  bool hasLookedForStoredBatch = false;
  bool hasNewOrders = false;      // Which the device doesn't know yet.
  bool shouldSaveWaiting = true;  // Until the game has to start anew.
  std::deque<Json> leftovers;     // What an earlier run of the game couldn't send any more. It goes first.
  std::string delayedWorldVersion;
  std::deque<ActionOrder> delayedOrders;
  std::deque<ActionOrder> uploadOrders;
  std::deque<PendingResponse> responses;
};

}  // namespace App::Net
