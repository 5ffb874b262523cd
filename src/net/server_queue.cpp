#include "net/server_queue.h"

#include "base/logging.h"
#include "data/globals.h"
#include "net/battle_actions.h"
#include "net/event_actions.h"
#include "net/local_server.h"
#include "net/session.h"
#include "net/user_updater.h"

namespace App::Net {

ServerQueue::ServerQueue(Session& session, ServerConnection& remote) : session(session), remote(remote) {
  updateAction = &session.Services.Scheduler.Add([this](int64_t) { Update(); });
  remote.OnBatchResponseReceived.Add<&ServerQueue::OnBatchResponse>(this);
  remote.OnError.Add<&ServerQueue::OnError>(this);
  lastResponseId = session.Store.ReadLastResponseId();
}

ServerQueue::~ServerQueue() {
  session.Services.Scheduler.Remove(updateAction);
  remote.OnBatchResponseReceived.Remove<&ServerQueue::OnBatchResponse>(this);
  remote.OnError.Remove<&ServerQueue::OnError>(this);
}

void ServerQueue::AcceptRequest(ActionOrder order, bool wait) {
  if (!IsWorldUpToDate()) {
    // There is a new game database, for which the game has to restart first. This action is dropped, but players can
    // repeat it after the restart.
    session.FireWorldUpdate(std::exchange(delayedWorldVersion, {}));
    return;
  }
  if (session.User) {
    if (auto answer = LocalServer::HandleRequest(*session.User, order)) {
      responses.push_back({std::move(order), std::move(answer)});
      return;
    }
  }
  hasNewOrders = true;
  if (!wait) {
    uploadOrders.push_back(std::move(order));
    return;
  }
  delayedOrders.push_back(std::move(order));
  if (delayedOrders.size() > DelayedUploadLimit) FlushRequests();
}

void ServerQueue::FlushRequests() {
  std::ranges::move(delayedOrders, std::back_inserter(uploadOrders));
  delayedOrders.clear();
}

void ServerQueue::Update() {
  if (isStopped) return CallResponseHandlers();
  if (!uploadOrders.empty() && !hasLookedForStoredBatch) {
    hasLookedForStoredBatch = true;
    std::ranges::move(session.Store.ReadWaitingActions(), std::back_inserter(unsentActions));
    auto stored = session.Store.ReadLastRequest();
    if (stored && stored->RequestId == lastResponseId) Send({.Data = stored->Data, .IsFromEarlierRun = true});
  }
  if (!currentBatch && !uploadOrders.empty()) {
    Batch batch = unsentActions.empty() ? CollectBatch() : CollectUnsentActions();
    session.Store.SaveLastRequest(batch.Data, WaitingActions());
    hasNewOrders = false;
    Send(std::move(batch));
  } else if (hasLookedForStoredBatch && hasNewOrders) {
    hasNewOrders = false;
    session.Store.SaveWaitingActions(WaitingActions());
  }
  CallResponseHandlers();
}

static Json WriteAction(const ActionOrder& order) {
  Json action = Json::Object({{"id", order.Id}, {"type", order.Type->Name}});
  order.Type->Request.WriteInto(action, order.Request.get(), {.IsCamelCase = true});
  return action;
}

std::string ServerQueue::Write(Json actions) const {
  Json data =
      Json::Object({{"key", session.UserKey()}, {"sessionKey", session.SessionKey()}, {"requestId", lastResponseId}});
  data.Set("version", session.WorldVersion.empty() ? Json() : Json(session.WorldVersion));
  data.Set("actions", std::move(actions));
  return data.Write();
}

ServerQueue::Batch ServerQueue::CollectUnsentActions() {
  Json actions = Json::List();
  for (; !unsentActions.empty() && actions.Size() < MaxBatchSize; unsentActions.pop_front()) {
    unsentActions.front().Set("id", int(actions.Size()) + 1);
    actions.Add(std::move(unsentActions.front()));
  }
  return {.Data = Write(std::move(actions)), .IsFromEarlierRun = true};
}

// Returns the actions that must be sent even if the game is closed first.
std::vector<Json> ServerQueue::WaitingActions() const {
  if (!shouldSaveWaiting) return {};
  std::vector<Json> actions(unsentActions.begin(), unsentActions.end());
  for (const auto* orders : {&delayedOrders, &uploadOrders}) {
    for (const ActionOrder& order : *orders) {
      if (!order.Type->IsTransient) actions.push_back(WriteAction(order));
    }
  }
  return actions;
}

ServerQueue::Batch ServerQueue::CollectBatch() {
  Batch batch;
  Json actions = Json::List();
  for (auto* orders : {&delayedOrders, &uploadOrders}) {
    while (!orders->empty() && batch.Orders.size() < MaxBatchSize) {
      ActionOrder& order = batch.Orders.emplace_back(std::move(orders->front()));
      orders->pop_front();
      order.Id = int(batch.Orders.size());
      Json action = WriteAction(order);
      OnActionSent(action);
      actions.Add(std::move(action));
    }
  }
  batch.Data = Write(std::move(actions));
  return batch;
}

void ServerQueue::Send(Batch batch) {
  currentBatch = std::move(batch);
  remote.SendRequestBatch(currentBatch->Data);
}

void ServerQueue::Retry() {
  if (currentBatch) remote.SendRequestBatch(currentBatch->Data);
}

void ServerQueue::ChangeUser(int responseId) {
  isStopped = true;
  remote.Abandon();
  currentBatch.reset();
  lastResponseId = responseId;
  DiscardPending();
  session.Store.Acknowledge(responseId);
}

void ServerQueue::DiscardPending() {
  shouldSaveWaiting = false;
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

void ServerQueue::Acknowledge(int responseId) {
  lastResponseId = responseId == lastResponseId ? responseId + 1 : responseId;
  session.Store.Acknowledge(lastResponseId);
}

void ServerQueue::OnBatchResponse(const RequestBatchResponse& reply) {
  if (reply.ResponseCode == "START") {
    // The player has continued on another device, for example. If the batch was sent again, the server would only give
    // the same reply.
    DiscardPending();
    Acknowledge(reply.LastResponseId);
    isStopped = true;
    session.OnUserDesync();
    return;
  }
  if (!reply.Key.empty()) session.SetUserKey(reply.Key);
  if (reply.SessionKey) session.SetSessionKey(*reply.SessionKey);
  if (currentBatch && currentBatch->IsFromEarlierRun) {
    Acknowledge(reply.LastResponseId);
    currentBatch.reset();
    return;
  }
  session.SetServerTime(reply.Time);
  if (session.UserUpdater) session.UserUpdater->UpdateFrom(reply.UserProfileUpdates, reply.MatchProfileUpdates);
  session.OnProfileUpdated();
  bool isDelayed = CreateResponses(reply);
  // Not earlier: if an error occurs before this line, the same batch is sent again.
  Acknowledge(reply.LastResponseId);
  currentBatch.reset();
  TrackWorldChange(reply.Version, isDelayed);
}

bool ServerQueue::CreateResponses(const RequestBatchResponse& reply) {
  if (!currentBatch) return false;
  bool isDelayed = false;
  auto fail = [this](const ActionType& type, const ActionResponse& response, int code) {
    Dbg::Logging::Get("net").Error("The request " + std::string(type.Name) + " failed: " + response.Message);
    if (!type.IsSilent) OnError(response.Message, code, true);
  };
  for (const auto& [id, detail] : reply.Reactions) {
    auto order = std::ranges::find(currentBatch->Orders, id, &ActionOrder::Id);
    if (order == currentBatch->Orders.end()) continue;
    auto response = order->Type->CreateResponse(order->Request.get(), detail, session.TimeOffset());
    isDelayed |= response->DelaysWorldChange;
    if (!response->Success() && !response->IsOutdated) fail(*order->Type, *response, response->ResponseCode);
    responses.push_back({std::move(*order), std::move(response)});
    currentBatch->Orders.erase(order);
  }
  for (ActionOrder& order : currentBatch->Orders) {
    auto response = order.Type->MakeResponse(order.Request.get());
    response->Message = "Wrong response from server";
    fail(*order.Type, *response, ServerConnection::WRONG_RESPONSE);
    responses.push_back({std::move(order), std::move(response)});
  }
  currentBatch->Orders.clear();
  return isDelayed;
}

void ServerQueue::TrackWorldChange(const std::string& version, bool isDelayed) {
  if (version.empty() || version == session.WorldVersion) return;
  if (isDelayed) delayedWorldVersion = version;
  else session.FireWorldUpdate(version);
}

void ServerQueue::CallResponseHandlers() {
  std::string lastMessage;  // Several actions in a row can be too late for the same reason. One message is enough.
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

void ServerQueue::OnError(const std::string& message, int code, bool reset) {
  // The stored batch is damaged, so sending it again wouldn't help. The game continues without it.
  if (code == ServerConnection::DATA_ERR && currentBatch && currentBatch->IsFromEarlierRun) {
    session.Store.ClearLastRequest();
    unsentActions.clear();
    return currentBatch.reset();
  }
  Shell& shell = session.Services.Shell;
  NetError error{.Code = code, .Message = message};
  if (code == ServerConnection::SIGNATURE_ERR || code == ServerConnection::VERSION_ERR) {
    DiscardPending();
    error.Resume = [&shell] { shell.OpenUrl(std::string(Db::Globals::StoreUrl)); };
  } else {
    if (message.starts_with("JSON/")) error.Message = shell.GetText("STR_SERVER_INTERNAL_ERROR");
    if (message.starts_with("Invalid/")) error.Message = shell.GetText("STR_WARNING_USER_CHANGED");
    if (reset) {
      DiscardPending();
      error.Resume = [&shell] { shell.Restart(); };
    } else {
      error.Resume = [self = Ref<ServerQueue>(this)] {
        if (self) self->Retry();
      };
    }
  }
  session.OnNetError(error);
}

}  // namespace App::Net
