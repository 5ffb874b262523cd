#include "net/server_queue.h"

#include "base/logging.h"
#include "data/battle_record.h"
#include "data/globals.h"
#include "net/battle_actions.h"
#include "net/event_actions.h"
#include "net/local_server.h"
#include "net/session.h"
#include "net/user_updater.h"

namespace App::Net {

ServerQueue::ServerQueue(Session& session, ServerConnection& connection) : session(session), connection(connection) {
  updateAction = &session.Services.Scheduler.Add([this](int64_t) { Update(); });
  connection.OnBatchResponseReceived.Add<&ServerQueue::OnBatchResponse>(this);
  connection.OnError.Add<&ServerQueue::OnError>(this);
  lastResponseId = session.Store.ReadLastResponseId();
}

ServerQueue::~ServerQueue() {
  session.Services.Scheduler.Remove(updateAction);
  connection.OnBatchResponseReceived.Remove<&ServerQueue::OnBatchResponse>(this);
  connection.OnError.Remove<&ServerQueue::OnError>(this);
}

void ServerQueue::AcceptRequest(ActionOrder order, bool isDelayed) {
  if (!IsWorldUpToDate()) {
    // The game has to restart first, to load a new game database. Drop this action: the player can repeat it after the
    // restart.
    session.FireWorldUpdate(std::exchange(delayedWorldVersion, {}));
    return;
  }
  if (session.User) {
    // Some actions are handled on this device. For all others, the response is null.
    if (auto response = LocalServer::HandleRequest(*session.User, order)) {
      responses.push_back({std::move(order), std::move(response)});
      return;
    }
  }
  hasNewOrders = true;
  if (!isDelayed) {
    readyOrders.push_back(std::move(order));
    return;
  }
  delayedOrders.push_back(std::move(order));
  if (delayedOrders.size() > DelayedUploadLimit) FlushRequests();
}

void ServerQueue::FlushRequests() {
  std::ranges::move(delayedOrders, std::back_inserter(readyOrders));
  delayedOrders.clear();
}

void ServerQueue::Update() {
  if (isStopped) return CallResponseHandlers();
  if (!readyOrders.empty() && !hasLookedForStoredBatch) ResumeEarlierRun();
  if (!currentBatch && !readyOrders.empty()) {
    Batch batch = unsentActions.empty() ? CollectBatch() : CollectUnsentActions();
    session.Store.SaveLastRequest(batch.Data, WaitingActions());
    hasNewOrders = false;
    SendBatch(std::move(batch));
  } else if (hasLookedForStoredBatch && hasNewOrders) {
    // Wait until ResumeEarlierRun has read the actions of the last run, because SaveWaitingActions overwrites them.
    hasNewOrders = false;
    session.Store.SaveWaitingActions(WaitingActions());
  }
  CallResponseHandlers();
}

void ServerQueue::ResumeEarlierRun() {
  hasLookedForStoredBatch = true;
  std::ranges::move(session.Store.ReadWaitingActions(), std::back_inserter(unsentActions));
  auto storedBatch = session.Store.ReadLastRequest();
  // Despite its name, lastResponseId is the number of the next batch, and changes with each reply. If the stored batch
  // still has this number, the game hasn't received a reply to it, so send it again.
  if (storedBatch && storedBatch->RequestId == lastResponseId)
    SendBatch({.Data = storedBatch->Data, .IsFromEarlierRun = true});
}

static Json WriteAction(const ActionOrder& order) {
  Json action = Json::Object({{"id", order.Id}, {"type", order.Type->Name}});
  order.Type->Request.WriteInto(action, order.Request.get(), {.IsCamelCase = true});
  return action;
}

std::string ServerQueue::WriteBatch(Json actions) const {
  Json data =
      Json::Object({{"key", session.UserKey()}, {"sessionKey", session.SessionKey()}, {"requestId", lastResponseId}});
  data.Set("version", session.WorldVersion.empty() ? Json() : Json(session.WorldVersion));
  data.Set("actions", std::move(actions));
  data.Set("simulation", Battle::SimulationVersion);
  return data.Write();
}

// Returns a batch of actions that an earlier run of the game couldn't send. They were loaded by ResumeEarlierRun.
ServerQueue::Batch ServerQueue::CollectUnsentActions() {
  Json actions = Json::List();
  while (!unsentActions.empty() && actions.Size() < MaxBatchSize) {
    Json action = std::move(unsentActions.front());
    unsentActions.pop_front();
    action.Set("id", int(actions.Size()) + 1);  // Ids are 1-based within each batch.
    actions.Add(std::move(action));
  }
  return {.Data = WriteBatch(std::move(actions)), .IsFromEarlierRun = true};
}

// Returns the pending actions that have to be sent after a restart if the game is closed now.
std::vector<Json> ServerQueue::WaitingActions() const {
  if (!shouldStoreWaitingActions) return {};
  std::vector<Json> actions(unsentActions.begin(), unsentActions.end());
  for (const auto* orders : {&delayedOrders, &readyOrders}) {
    for (const ActionOrder& order : *orders) {
      if (!order.Type->IsTransient) actions.push_back(WriteAction(order));
    }
  }
  return actions;
}

ServerQueue::Batch ServerQueue::CollectBatch() {
  Batch batch;
  Json actions = Json::List();
  for (auto* orders : {&delayedOrders, &readyOrders}) {
    while (!orders->empty() && batch.Orders.size() < MaxBatchSize) {
      ActionOrder& order = batch.Orders.emplace_back(std::move(orders->front()));
      orders->pop_front();
      order.Id = int(batch.Orders.size());
      Json action = WriteAction(order);
      OnActionSent(action);
      actions.Add(std::move(action));
    }
  }
  batch.Data = WriteBatch(std::move(actions));
  return batch;
}

void ServerQueue::SendBatch(Batch batch) {
  currentBatch = std::move(batch);
  connection.SendRequestBatch(currentBatch->Data);
}

void ServerQueue::Retry() {
  if (currentBatch) connection.SendRequestBatch(currentBatch->Data);
}

void ServerQueue::ChangeUser(int responseId) {
  isStopped = true;
  connection.Abandon();
  currentBatch.reset();
  lastResponseId = responseId;
  DiscardStoredActions();
  session.Store.Acknowledge(responseId);
}

void ServerQueue::DiscardStoredActions() {
  shouldStoreWaitingActions = false;
  session.Store.ClearLastRequest();
}

bool ServerQueue::IsBattleInFlight() const {
  const ActionType* battleResults[] = {&ActionTypeOf<Api::FinishMissionRequest>(),
                                       &ActionTypeOf<Api::FinishPvpMissionRequest>(),
                                       &ActionTypeOf<Api::FinishEventMissionRequest>()};
  return currentBatch && std::ranges::any_of(currentBatch->Orders, [&](const ActionOrder& order) {
           return std::ranges::find(battleResults, order.Type) != std::end(battleResults);
         });
}

// Stores the number of the next batch. A normal reply repeats the number of its batch, which is incremented for the
// next one. A "START" reply can contain a different number, which the next batch then has to use.
void ServerQueue::Acknowledge(int responseId) {
  lastResponseId = responseId == lastResponseId ? responseId + 1 : responseId;
  session.Store.Acknowledge(lastResponseId);
}

void ServerQueue::OnBatchResponse(const RequestBatchResponse& reply) {
  if (reply.ResponseCode == "START") {
    // The game and the server are out of sync, for example because the player has continued on another device.
    // Resending the batch would only result in the same reply.
    DiscardStoredActions();
    Acknowledge(reply.LastResponseId);
    isStopped = true;
    session.OnUserDesync();
    return;
  }
  if (!reply.Key.empty() && reply.Key != session.UserKey()) {
    // The server has created a new account. If the player already had one, the server has lost it, so the data saved
    // for it on this device is wrong.
    if (session.UserKey() != UserSerializer::NewPlayerKey) session.Services.Shell.DeleteSavedData();
    session.SetUserKey(reply.Key);
  }
  if (reply.SessionKey) session.SetSessionKey(*reply.SessionKey);
  // The response handlers of an earlier run no longer exist, and the next reply contains the whole profile.
  if (currentBatch && currentBatch->IsFromEarlierRun) {
    Acknowledge(reply.LastResponseId);
    currentBatch.reset();
    return;
  }
  session.SetServerTime(reply.Time);
  if (session.UserUpdater) session.UserUpdater->UpdateFrom(reply.UserProfileUpdates, reply.MatchProfileUpdates);
  session.OnProfileUpdated();
  bool isWorldChangeDelayed = CreateResponses(reply);
  // Acknowledge the reply only now, because the same batch has to be sent again if an error occurs before this line.
  Acknowledge(reply.LastResponseId);
  currentBatch.reset();
  TrackWorldChange(reply.Version, isWorldChangeDelayed);
}

bool ServerQueue::CreateResponses(const RequestBatchResponse& reply) {
  if (!currentBatch) return false;
  bool isWorldChangeDelayed = false;
  auto reportFailure = [this](const ActionType& type, const ActionResponse& response, int code) {
    Dbg::Logging::Get("net").Error("The request " + std::string(type.Name) + " failed: " + response.Message);
    if (!type.IsSilent) OnError(response.Message, code, /*shouldRestart*/ true);
  };
  for (const auto& [id, detail] : reply.Reactions) {
    auto order = std::ranges::find(currentBatch->Orders, id, &ActionOrder::Id);
    if (order == currentBatch->Orders.end()) continue;
    auto response = order->Type->CreateResponse(order->Request.get(), detail, session.TimeOffset());
    isWorldChangeDelayed |= response->DelaysWorldChange;
    if (!response->Success() && !response->IsOutdated) reportFailure(*order->Type, *response, response->ResponseCode);
    responses.push_back({std::move(*order), std::move(response)});
    currentBatch->Orders.erase(order);
  }
  // The server didn't respond to the remaining actions.
  for (ActionOrder& order : currentBatch->Orders) {
    auto response = order.Type->MakeResponse(order.Request.get());
    response->Message = "Wrong response from server";
    reportFailure(*order.Type, *response, ServerConnection::WRONG_RESPONSE);
    responses.push_back({std::move(order), std::move(response)});
  }
  currentBatch->Orders.clear();
  return isWorldChangeDelayed;
}

void ServerQueue::TrackWorldChange(const std::string& version, bool isDelayed) {
  if (version.empty() || version == session.WorldVersion) return;
  if (isDelayed) delayedWorldVersion = version;
  else session.FireWorldUpdate(version);
}

void ServerQueue::CallResponseHandlers() {
  // If several actions in a row were too late for the same reason, the player sees only one message. Errors aren't
  // handled here, because CreateResponses has already reported them.
  std::string lastMessage;
  while (!responses.empty()) {
    PendingResponse pending = std::move(responses.front());
    responses.pop_front();
    if (pending.Response->Success() || pending.Order.Type->IsSilent) {
      pending.Order.Handler.OnSuccess(*pending.Response);
    } else if (pending.Response->IsOutdated) {
      if (pending.Order.Handler.OnOutdated) pending.Order.Handler.OnOutdated();
      if (pending.Response->Message == lastMessage) continue;
      lastMessage = pending.Response->Message;
      session.OnOutdatedRequest(lastMessage);
    }
  }
}

void ServerQueue::OnError(const std::string& message, int code, bool shouldRestart) {
  // If the stored batch of an earlier run is damaged, sending it again wouldn't help. The game continues without it.
  if (code == ServerConnection::DATA_ERR && currentBatch && currentBatch->IsFromEarlierRun) {
    session.Store.ClearLastRequest();
    unsentActions.clear();
    return currentBatch.reset();
  }
  Shell& shell = session.Services.Shell;
  NetError error{.Code = code, .Message = message};
  if (code == ServerConnection::SIGNATURE_ERR || code == ServerConnection::VERSION_ERR) {
    // This version of the game is too old. The player can get the new one in the store.
    DiscardStoredActions();
    error.Resume = [&shell] { shell.OpenUrl(std::string(Db::Globals::StoreUrl)); };
    session.OnNetError(error);
    return;
  }
  if (message.starts_with("JSON/")) error.Message = shell.GetText("STR_SERVER_INTERNAL_ERROR");
  if (message.starts_with("Invalid/")) error.Message = shell.GetText("STR_WARNING_USER_CHANGED");
  if (shouldRestart) {
    DiscardStoredActions();
    error.Resume = [&shell] { shell.Restart(); };
  } else {
    error.Resume = [self = Ref<ServerQueue>(this)] {
      if (self) self->Retry();
    };
  }
  session.OnNetError(error);
}

}  // namespace App::Net
