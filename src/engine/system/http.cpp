#include "engine/system/http.h"

#include <curl/curl.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <sys/socket.h>

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <deque>

#include "base/error.h"
#include "engine/system/clock.h"
#include "engine/system/url.h"

namespace Engine {

namespace {

constexpr long KeepOpenSeconds = 30;  // Not longer, because routers drop idle connections without closing them.
constexpr int MaxUnconfirmedMilliseconds = 3000;

std::string EncodeForm(const HttpRequest::Pairs& form) {
  std::string body;
  for (const auto& [name, value] : form) {
    body.append(body.empty() ? "" : "&").append(UrlEncode(name)).append("=").append(UrlEncode(value));
  }
  return body;
}

// Returns the hosts that bypass the proxy. Adds localhost, because a proxy can't reach a server on this machine.
std::string NoProxyHosts() {
  const char* value = std::getenv("no_proxy");
  if (!value) value = std::getenv("NO_PROXY");
  std::string hosts = value ? value : "";
  return hosts == "*" ? hosts : hosts + ",127.0.0.1,localhost";
}

// Limits how long data may remain unacknowledged on a finished request's connection. If the device has switched to
// another network, the connection is dead, but no error is reported. With the limit, the next request on this
// connection is soon retried on a new one. Without it, that request would fail after TimeoutSeconds.
void LimitUnconfirmedTime([[maybe_unused]] CURL* finishedRequest) {
#ifdef TCP_USER_TIMEOUT
  curl_socket_t socket = CURL_SOCKET_BAD;
  curl_easy_getinfo(finishedRequest, CURLINFO_ACTIVESOCKET, &socket);
  if (socket != CURL_SOCKET_BAD)
    setsockopt(socket, IPPROTO_TCP, TCP_USER_TIMEOUT, &MaxUnconfirmedMilliseconds, sizeof(int));
#endif
}

}  // namespace

struct HttpClient::Transfer {
  CURL* curl = curl_easy_init();
  curl_slist* headers = nullptr;
  std::string form;
  char errorText[CURL_ERROR_SIZE] = "";
  std::string body;
  std::weak_ptr<HttpCall> call;
  Callback callback;
  std::chrono::steady_clock::time_point start = std::chrono::steady_clock::now();

  Transfer() = default;
  Transfer(const Transfer&) = delete;
  ~Transfer() {
    curl_easy_cleanup(curl);
    curl_slist_free_all(headers);
  }

  static size_t Receive(char* data, size_t, size_t size, void* self) {
    auto& transfer = *static_cast<Transfer*>(self);
    if (transfer.body.size() + size > HttpClient::MaxBodySize) return 0;  // Cancels the transfer.
    transfer.body.append(data, size);
    return size;
  }
  static int ReportProgress(void* self, curl_off_t totalSize, curl_off_t receivedSize, curl_off_t, curl_off_t) {
    auto call = static_cast<Transfer*>(self)->call.lock();
    if (call && totalSize > 0) call->Progress = float(receivedSize) / float(totalSize);
    return 0;
  }

  void SetOptions(const HttpRequest& request, const HttpClient& http, CURLSH* shared) {
    auto setOption = [&](CURLoption option, auto value) { curl_easy_setopt(curl, option, value); };
    setOption(CURLOPT_URL, CleanUrl(request.Url).c_str());
    setOption(CURLOPT_PROTOCOLS_STR, http.IsPlainHttpAllowed ? "http,https" : "https");
    setOption(CURLOPT_WRITEFUNCTION, &Receive);
    setOption(CURLOPT_WRITEDATA, this);
    setOption(CURLOPT_XFERINFOFUNCTION, &ReportProgress);
    setOption(CURLOPT_XFERINFODATA, this);
    setOption(CURLOPT_NOPROGRESS, 0L);
    setOption(CURLOPT_ERRORBUFFER, errorText);
    setOption(CURLOPT_NOSIGNAL, 1L);
    setOption(CURLOPT_QUICK_EXIT, 1L);  // Cancelling a call must not wait for a DNS lookup.
    setOption(CURLOPT_NOPROXY, NoProxyHosts().c_str());
    setOption(CURLOPT_CONNECTTIMEOUT, long(http.TimeoutSeconds));
    setOption(CURLOPT_LOW_SPEED_LIMIT, long(request.MinBytesPerSecond));
    setOption(CURLOPT_LOW_SPEED_TIME, long(http.TimeoutSeconds));
    // If a reused connection turns out to be closed, the library sends the request again. See IsIdempotent.
    setOption(CURLOPT_FRESH_CONNECT, long(!request.IsIdempotent));
    setOption(CURLOPT_FORBID_REUSE, long(!request.IsIdempotent));
    setOption(CURLOPT_MAXAGE_CONN, KeepOpenSeconds);
    setOption(CURLOPT_SHARE, shared);
    if (request.Form.empty()) {
      setOption(CURLOPT_FOLLOWLOCATION, 1L);
      setOption(CURLOPT_MAXREDIRS, 8L);
      setOption(CURLOPT_REDIR_PROTOCOLS_STR, http.IsPlainHttpAllowed ? "http,https" : "https");
    } else {
      form = EncodeForm(request.Form);
      setOption(CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(form.size()));
      setOption(CURLOPT_POSTFIELDS, form.data());
      // Prevents the header "Expect: 100-continue", which costs a round trip.
      headers = curl_slist_append(headers, "Expect:");
    }
    for (const auto& [name, value] : request.Headers)
      headers = curl_slist_append(headers, (name + ": " + value).c_str());
    setOption(CURLOPT_HTTPHEADER, headers);
  }

  void Finish(CURLcode result) {
    auto finishedCall = call.lock();
    if (!finishedCall) return;
    finishedCall->IsDone = true;
    if (result == CURLE_OK) {
      long status = 0;
      curl_easy_getinfo(curl, CURLINFO_RESPONSE_CODE, &status);
      finishedCall->Status = int(status);
      finishedCall->Body = std::move(body);
      finishedCall->Progress = 1;
      if (status >= 400) finishedCall->Error = "The server responded with status " + std::to_string(status);
    } else {
      finishedCall->HasFailed = true;
      finishedCall->HasTimedOut = result == CURLE_OPERATION_TIMEDOUT;
      finishedCall->Error = *errorText ? errorText : curl_easy_strerror(result);
    }
    if (callback) callback(*finishedCall);
  }
};

struct HttpClient::State {
  CURLM* multi = curl_multi_init();
  CURLSH* shared = curl_share_init();  // Caches TLS sessions, so that further connections to a server are faster.
  std::vector<std::unique_ptr<Transfer>> running;
  std::deque<std::pair<std::unique_ptr<Transfer>, CURLcode>> finished;

  State() { curl_share_setopt(shared, CURLSHOPT_SHARE, CURL_LOCK_DATA_SSL_SESSION); }
  State(const State&) = delete;
  ~State() {
    for (auto& transfer : running) curl_multi_remove_handle(multi, transfer->curl);
    running.clear();
    finished.clear();
    curl_multi_cleanup(multi);
    curl_share_cleanup(shared);
  }

  // In headless runs, game time would pass much faster than the network responds. So wait until a request has finished,
  // or until all of them have been running for two seconds. From then on, only delay each frame slightly.
  void WaitForResponse(int runningCount) {
    auto isRecent = [](const auto& transfer) {
      return std::chrono::steady_clock::now() - transfer->start < std::chrono::seconds(2);
    };
    constexpr int maxPollMilliseconds = 33;
    int newRunningCount = runningCount;
    do {
      curl_multi_poll(multi, nullptr, 0, maxPollMilliseconds, nullptr);
      curl_multi_perform(multi, &newRunningCount);
    } while (newRunningCount == runningCount && std::ranges::any_of(running, isRecent));
  }

  std::unique_ptr<Transfer> RemoveTransfer(const CURL* curl) {
    auto entry = std::ranges::find_if(running, [&](auto& transfer) { return transfer->curl == curl; });
    auto transfer = std::move(*entry);
    running.erase(entry);
    curl_multi_remove_handle(multi, transfer->curl);
    return transfer;
  }
};

HttpClient::HttpClient() {
  static const CURLcode ready = curl_global_init(CURL_GLOBAL_DEFAULT);
  if (ready != CURLE_OK) throw Error(std::string("Can't initialise the HTTP library: ") + curl_easy_strerror(ready));
  state = std::make_unique<State>();
}

HttpClient::~HttpClient() = default;

std::shared_ptr<const HttpCall> HttpClient::Start(HttpRequest request, Callback callback) {
  auto call = std::make_shared<HttpCall>();
  auto transfer = std::make_unique<Transfer>();
  transfer->call = call;
  transfer->callback = std::move(callback);
  transfer->SetOptions(request, *this, state->shared);
  curl_multi_add_handle(state->multi, transfer->curl);
  state->running.push_back(std::move(transfer));
  return call;
}

void HttpClient::Update() {
  std::vector<CURL*> cancelled;
  for (auto& transfer : state->running) {
    if (transfer->call.expired()) cancelled.push_back(transfer->curl);
  }
  for (CURL* curl : cancelled) state->RemoveTransfer(curl);

  int runningCount = 0;
  curl_multi_perform(state->multi, &runningCount);
  // A new connection to localhost has been established by now. Continue immediately, so that its request is sent this
  // frame instead of next frame.
  curl_multi_perform(state->multi, &runningCount);
  if (runningCount > 0 && Clock::IsManual()) state->WaitForResponse(runningCount);
  int queuedCount = 0;
  while (CURLMsg* message = curl_multi_info_read(state->multi, &queuedCount)) {
    if (message->msg != CURLMSG_DONE) continue;
    CURLcode result = message->data.result;
    LimitUnconfirmedTime(message->easy_handle);
    state->finished.emplace_back(state->RemoveTransfer(message->easy_handle), result);
  }
  // If a callback throws, the remaining callbacks are called in the next frame.
  while (!state->finished.empty()) {
    auto [transfer, result] = std::move(state->finished.front());
    state->finished.pop_front();
    transfer->Finish(result);
  }
}

}  // namespace Engine
