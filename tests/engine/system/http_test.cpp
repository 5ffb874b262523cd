/*
 * Tests the HTTP client against small local servers that record the requests they get, along with
 * compression and the parsing of addresses. The client works only while Update is called, so Fetch
 * drives it until the call is done and returns a copy of the result. The main concerns are which
 * calls count as failed, when a connection is reused, and that a purchase is never sent twice.
 */
#include "engine/system/http.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include "../../stub_server.h"
#include "base/error.h"
#include "engine/system/gzip.h"
#include "engine/system/url.h"

namespace {

// Waits up to about 5 seconds. The callback must not run inside Start, and must have run exactly
// once by the end. Holding the call is necessary, because a released one drops its response.
Engine::HttpCall Fetch(Engine::HttpClient& http, Engine::HttpRequest request) {
  int ended = 0;
  auto call = http.Start(std::move(request), [&](const Engine::HttpCall&) { ended++; });
  EXPECT_EQ(ended, 0);
  for (int i = 0; i < 5000 && !call->IsDone; i++) {
    http.Update();
    usleep(1000);
  }
  EXPECT_EQ(ended, 1);
  return *call;
}

}  // namespace

TEST(HttpClient, PostsFormInOrderAndKeepsGzippedBody) {
  std::string compressed = Engine::Compress("hello");
  StubServer server(Answer("200 OK", compressed));
  Engine::HttpClient http;
  auto call = Fetch(http, {.Url = server.Address() + "/api",
                           .Form = {{"data", "{\"a\":\"café & co\"}"}, {"sig", "x+/="}, {"bundle_code", "503"}},
                           .Headers = {{"Accept-Encoding", "gzip"}, {"User-Agent", "gzip"}}});
  EXPECT_EQ(call.Status, 200);
  EXPECT_EQ(call.Error, "");
  // The body arrives still compressed, although the request announced gzip. Unpacking is left to
  // the caller.
  EXPECT_EQ(Engine::Decompress(call.Body), "hello");
  ASSERT_EQ(server.Requests.size(), 1u);
  const std::string& sent = server.Requests[0];
  EXPECT_TRUE(sent.starts_with("POST /api HTTP/1.1\r\n"));
  EXPECT_NE(sent.find("\r\nAccept-Encoding: gzip\r\nUser-Agent: gzip\r\n"), sent.npos);
  EXPECT_NE(sent.find("\r\nContent-Type: application/x-www-form-urlencoded\r\n"), sent.npos);
  // The fields keep their order. A space becomes %20 rather than +, and é becomes its two UTF-8
  // bytes.
  EXPECT_EQ(sent.substr(sent.find("\r\n\r\n") + 4),
            "data=%7B%22a%22%3A%22caf%C3%A9%20%26%20co%22%7D&sig=x%2B%2F%3D&bundle_code=503");
}

TEST(HttpClient, DistinguishesErrorStatusFromFailure) {
  Engine::HttpClient http;
  StubServer outdated(Answer("904 Old", "update"));
  auto call = Fetch(http, {.Url = outdated.Address() + "/a b/é?x=<1>"});
  EXPECT_EQ(call.Status, 904);
  // Any answer from the server is no failure, whatever its status. Error is still set, so callers
  // have to check HasFailed to tell the two apart.
  EXPECT_FALSE(call.HasFailed);
  EXPECT_EQ(call.Body, "update");
  EXPECT_NE(call.Error, "");
  EXPECT_TRUE(outdated.Requests[0].starts_with("GET /a%20b/%C3%A9?x=%3C1%3E HTTP"));

  StubServer closing("");  // Closes the connection without a response. The request must not be sent again.
  for (size_t i = 1; i <= 2; i++) {
    call = Fetch(http, {.Url = closing.Address(), .Form = {{"buy", "1"}}});
    EXPECT_TRUE(call.HasFailed);
    EXPECT_EQ(call.Status, 0);
    EXPECT_EQ(closing.Requests.size(), i);
  }

  // Must be well below the time that Fetch waits, or the call wouldn't be done when Fetch gives
  // up.
  http.TimeoutSeconds = 1;
  StubServer slow("silence");
  EXPECT_TRUE(Fetch(http, {.Url = slow.Address()}).HasFailed);
  EXPECT_TRUE(Fetch(http, {.Url = "file:///etc/passwd"}).HasFailed);
}

// Proxies are common in schools and offices.
TEST(HttpClient, UsesProxyOnlyForOtherHosts) {
  StubServer proxy(Answer("200 OK", "proxy")), server(Answer("200 OK", "server"));
  // Includes the colon, so it can be appended directly to a host name.
  std::string port = server.Address().substr(server.Address().rfind(':'));
  Engine::HttpClient http;
  setenv("http_proxy", proxy.Address().c_str(), 1);
  setenv("no_proxy", "", 1);  // The developer's machine may have its own setting.
  EXPECT_EQ(Fetch(http, {.Url = "http://127.0.0.1" + port}).Body, "server");
  EXPECT_EQ(Fetch(http, {.Url = "http://localhost" + port}).Body, "server");
  EXPECT_EQ(Fetch(http, {.Url = "http://127.0.0.2" + port}).Body, "proxy");
  setenv("no_proxy", "127.0.0.2", 1);
  EXPECT_TRUE(Fetch(http, {.Url = "http://127.0.0.2" + port}).HasFailed);
  // The environment belongs to the whole process, so later tests would use the proxy too.
  unsetenv("http_proxy");
  unsetenv("no_proxy");
}

// Repeating a request could buy something twice.
TEST(HttpClient, OnlyIdempotentRequestsUseAnOpenConnectionAndAreRepeated) {
  std::atomic<bool> hangsUp = false;
  // The exchange resets the flag, so just one request is left unanswered and a repetition of it
  // succeeds.
  StubServer server([&](const std::string&) { return hangsUp.exchange(false) ? "" : Answer("200 OK", "done"); });
  server.KeepsConnections = true;
  Engine::HttpClient http;
  // Returns how many new connections the requests needed.
  auto countConnections = [&](bool isIdempotent, int requests) {
    int before = server.Connections;
    for (int i = 0; i < requests; i++) {
      Engine::HttpRequest request{.Url = server.Address(), .Form = {{"buy", "1"}}, .IsIdempotent = isIdempotent};
      EXPECT_EQ(Fetch(http, request).Body, "done");
    }
    return server.Connections - before;
  };
  // Five idempotent requests share one connection, five others open one each. The shared
  // connection is still open afterwards, so the last request needs no new one.
  EXPECT_EQ(countConnections(true, 5), 1);
  EXPECT_EQ(countConnections(false, 5), 5);
  EXPECT_EQ(countConnections(true, 1), 0);

  server.Requests.clear();
  hangsUp = true;
  // The server hangs up on the open connection, and the client repeats the request on a new one:
  // one more connection, two requests.
  EXPECT_EQ(countConnections(true, 1), 1);
  EXPECT_EQ(server.Requests.size(), 2u);
  hangsUp = true;
  // Without IsIdempotent the same hang-up is final, so the server sees only one more request.
  EXPECT_TRUE(Fetch(http, {.Url = server.Address(), .Form = {{"buy", "1"}}}).HasFailed);
  EXPECT_EQ(server.Requests.size(), 3u);
}

TEST(HttpClient, DropsResponseOfReleasedCall) {
  StubServer server(Answer("200 OK", ""));
  Engine::HttpClient http;
  bool hasEnded = false;
  // The returned call is discarded at once, which releases it. Its callback must then never run,
  // even though the server answers.
  http.Start({.Url = server.Address()}, [&](const Engine::HttpCall&) { hasEnded = true; });
  for (int i = 0; i < 50; i++) {
    http.Update();
    usleep(1000);
  }
  EXPECT_FALSE(hasEnded);
}

TEST(Gzip, RejectsTruncatedData) {
  std::string text(100'000, 'x');
  std::string compressed = Engine::Compress(text);
  EXPECT_EQ(Engine::Decompress(compressed), text);
  // The two bytes that begin gzip data are not enough to count as compressed.
  EXPECT_FALSE(Engine::IsCompressed("\x1F\x8B"));
  // Half of the data must cause an error instead of returning the part that could be unpacked.
  EXPECT_THROW(Engine::Decompress(std::string_view(compressed).substr(0, compressed.size() / 2)), Error);
  EXPECT_THROW(Engine::Decompress("\x1F\x8B\x08 no"), Error);
}

TEST(Url, ParsesParts) {
  auto url = Engine::Url::Parse("wss://battle.test/room?key=1");
  // The port follows from the scheme if none is given, and the query remains part of the path.
  EXPECT_EQ(url.Host + " " + url.Port + " " + url.Path, "battle.test 443 /room?key=1");
  // The colons inside the brackets belong to the host and must not be mistaken for the start of
  // the port.
  EXPECT_EQ(Engine::Url::Parse("http://[::1]:8080").Port, "8080");
  EXPECT_THROW(Engine::Url::Parse("not an address"), Error);
}
