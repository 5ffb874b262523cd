#pragma once

#include <deque>
#include <optional>

#include "common/scheduler.h"
#include "net/action.h"
#include "net/server_connection.h"

namespace App::Net {

class Session;

// An error that the player usually sees. After the player has confirmed it, `Resume` sends the batch again, restarts
// the game or opens the store, depending on the error.
struct NetError {
  int Code = 0;
  std::string Message;
  std::function<void()> Resume;
};

// An action that will be sent or has been sent, and the callbacks for its response.
struct ActionOrder {
  int Id = 0;  // The action's 1-based number in its batch.
  const ActionType* Type = nullptr;
  std::shared_ptr<const void> Request;
  ResponseHandler<ActionResponse> Handler;
};

// Collects the player's actions in batches and sends one batch at a time. The current batch is stored on the device
// until the server has replied, and so are the pending actions for the next one, except transient ones. So even if the
// game is closed at any moment, these actions are neither lost nor carried out twice. The handlers of the responses are
// called after the profile has been updated.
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

  void Update();  // Called by the scheduler in each frame.
  void Retry();   // Sends the current batch again, unchanged.
  // Prepares the change to another account: discards all actions of the old one, and sends nothing until the game
  // restarts. `responseId` is the number of the new account's next batch.
  void ChangeUser(int responseId);
  bool IsBattleInFlight() const;  // True while the result of a battle is being sent.
  bool IsWorldUpToDate() const { return delayedWorldVersion.empty(); }

  // For tools: called for each action that is sent, except those that an earlier run of the game couldn't send.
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
  // Loads the actions that an earlier run of the game has stored, and sends its last batch again.
  void ResumeEarlierRun();
  std::vector<Json> WaitingActions() const;
  void SendBatch(Batch batch);
  // Deletes the actions that are stored on the device, so that they aren't sent after the next start.
  void DiscardStoredActions();
  void OnBatchResponse(const RequestBatchResponse& reply);
  // Creates a response for each action of the current batch. Returns whether one of the responses delays the restart
  // with a new game database.
  bool CreateResponses(const RequestBatchResponse& reply);
  void TrackWorldChange(const std::string& version, bool isDelayed);
  void Acknowledge(int responseId);
  void CallResponseHandlers();
  void OnError(const std::string& message, int code, bool shouldRestart);

  Session& session;
  ServerConnection& connection;
  Ref<ScheduledAction> updateAction;
  int lastResponseId = 0;
  std::optional<Batch> currentBatch;  // The batch to which the server hasn't replied yet.
  bool isStopped = false;             // True if nothing may be sent until the game restarts.
  bool hasLookedForStoredBatch = false;
  bool hasNewOrders = false;              // True if there are actions that aren't stored on the device yet.
  bool shouldStoreWaitingActions = true;  // False if pending actions must not be sent after a restart.
  std::deque<Json> unsentActions;         // Actions that an earlier run of the game couldn't send. They are sent first.
  std::string delayedWorldVersion;        // A new game database, for which the game hasn't restarted yet.
  std::deque<ActionOrder> delayedOrders;  // Actions that are held back until another one is sent. See AcceptRequest.
  std::deque<ActionOrder> readyOrders;    // Actions for the next batch.
  std::deque<PendingResponse> responses;  // Responses whose handlers haven't been called yet.
};

}  // namespace App::Net
