#pragma once

#include <deque>
#include <optional>

#include "common/scheduler.h"
#include "net/action.h"
#include "net/server_connection.h"

namespace App::Net {

class Session;

// An error that is usually shown to the player. Call `Resume` when the player has confirmed it: depending on the error,
// this sends the batch again, restarts the game or opens the store.
struct NetError {
  int Code = 0;
  std::string Message;
  std::function<void()> Resume;
};

// A pending or sent action, with the callbacks for its response.
struct ActionOrder {
  int Id = 0;  // The action's 1-based number within its batch.
  const ActionType* Type = nullptr;
  std::shared_ptr<const void> Request;
  ResponseHandler<ActionResponse> Handler;
};

// Collects the player's actions in batches and sends one batch at a time. The current batch is stored on the device
// until the server has replied, and pending actions are stored unless they are transient. No stored action is lost or
// carried out twice, no matter when the game is closed. Response handlers are called after the profile has been
// updated.
class ServerQueue : public Tracked {
public:
  static constexpr size_t MaxBatchSize = 20;
  static constexpr size_t DelayedUploadLimit = 10;

  ServerQueue(Session& session, ServerConnection& connection);
  ~ServerQueue();

  // Sends the action in the next batch. If `isDelayed` is true, the action is held back until another one is added
  // without delay, FlushRequests is called, or more than DelayedUploadLimit actions are delayed.
  template <class Request>
  void AcceptRequest(Request request, ResponseHandler<typename Request::Response> handler, bool isDelayed) {
    AcceptRequest(ActionOrder{.Type = &ActionTypeOf<Request>(),
                              .Request = std::make_shared<Request>(std::move(request)),
                              .Handler = {[onSuccess = std::move(handler.OnSuccess)](const ActionResponse& response) {
                                            if (onSuccess)
                                              onSuccess(static_cast<const typename Request::Response&>(response));
                                          },
                                          std::move(handler.OnOutdated)}},
                  isDelayed);
  }
  void AcceptRequest(ActionOrder order, bool isDelayed);
  void FlushRequests();

  void Update();  // Called by the scheduler every frame.
  void Retry();   // Sends the current batch again, unchanged.
  // Prepares to switch to another account: discards all of the old account's actions, and sends nothing until the game
  // restarts. `responseId` is the number of the new account's next batch.
  void ChangeUser(int responseId);
  bool IsBattleInFlight() const;  // True while a battle result is being sent.
  bool IsWorldUpToDate() const { return delayedWorldVersion.empty(); }

  // For tools: raised for each action that is sent, except those left over from an earlier run of the game.
  static inline ::Event<const Json& /*action*/> OnActionSent;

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

  std::string WriteBatch(Json actions) const;
  Batch CollectBatch();
  Batch CollectUnsentActions();
  // Loads the pending actions of an earlier run of the game, and resends its last batch if no reply was received.
  void ResumeEarlierRun();
  std::vector<Json> WaitingActions() const;
  void SendBatch(Batch batch);
  // Deletes the actions that are stored on the device, so that they aren't sent after a restart.
  void DiscardStoredActions();
  void OnBatchResponse(const RequestBatchResponse& reply);
  // Creates a response for each action in the current batch. Returns whether any of the responses delays the restart
  // for a new game database.
  bool CreateResponses(const RequestBatchResponse& reply);
  void TrackWorldChange(const std::string& version, bool isDelayed);
  void Acknowledge(int responseId);
  void CallResponseHandlers();
  void OnError(const std::string& message, int code, bool shouldRestart);

  Session& session;
  ServerConnection& connection;
  Ref<ScheduledAction> updateAction;
  int lastResponseId = 0;
  std::optional<Batch> currentBatch;  // The batch the server hasn't replied to yet.
  bool isStopped = false;             // True if nothing may be sent until the game restarts.
  bool hasLookedForStoredBatch = false;
  bool hasNewOrders = false;              // True if there are actions that aren't stored on the device yet.
  bool shouldStoreWaitingActions = true;  // False if pending actions must not be sent after a restart.
  std::deque<Json> unsentActions;         // Actions that an earlier run of the game couldn't send. They are sent first.
  std::string delayedWorldVersion;        // The version of a new game database that requires a restart, or empty.
  std::deque<ActionOrder> delayedOrders;  // Actions that are held back until another one is sent. See AcceptRequest.
  std::deque<ActionOrder> readyOrders;    // Actions for the next batch.
  std::deque<PendingResponse> responses;  // Responses whose handlers haven't been called yet.
};

}  // namespace App::Net
