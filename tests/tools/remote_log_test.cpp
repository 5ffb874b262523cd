/*
 * Sends log records to a local stub server through the Slack and Loggly loggers, and compares the
 * requests that arrive. The requests leave only while the test updates the HTTP client, so waiting
 * and updating happen in the same loop.
 */
#include "tools/remote_log.h"

#include <unistd.h>

#include "../stub_server.h"
#include "../ui_common/ui_common_test.h"
#include "engine/system/url.h"
#include "tools/register.h"

using namespace App::Log;

namespace {

struct RemoteLogTest : UiCommonTest {
  RemoteLogTest() {
    App::RegisterTools(world);
    Engine::Logged.Remove(logging);
    SlackConfig::Url = server.Address() + "/api/chat.postMessage";
    SlackConfig::Token = "bot";
  }
  // The URL is static and would outlast the server of this test.
  ~RemoteLogTest() override { SlackConfig::Url = ""; }
  // Waits about three seconds at most. Returns all requests since the start, not just new ones,
  // each as its path and decoded body.
  std::vector<std::string> Sent(size_t count) {
    for (int i = 0; i < 3000 && server.Requests.size() < count; i++) {
      http.Update();
      usleep(1000);
    }
    std::vector<std::string> sent;
    for (const std::string& request : server.Requests) {
      // Skips the five characters of "POST " and stops before " HTTP", which leaves the path.
      sent.push_back(request.substr(5, request.find(" HTTP") - 5) + " " +
                     Engine::UrlDecode(request.substr(request.find("\r\n\r\n") + 4)));
    }
    return sent;
  }

  StubServer server{Answer("200 OK", "{}")};
};

}  // namespace

TEST_F(RemoteLogTest, SendsExceptionOnceToEachLogger) {
  auto tools = Engine::Object::New("Tools");
  auto chat = tools->Add<SlackRemoteLogger>();
  chat->slackChannel = "#errors";
  chat->Log({"Phone", "Ann's", "1.2", 503}, "boom", "", {1024});
  auto sent = Sent(1);
  ASSERT_EQ(sent.size(), 1u);
  EXPECT_EQ(sent[0],
            "/api/chat.postMessage token=bot&channel=#errors&username=Phone&text="
            "Version: 1.2.503\nUsedHeap: 1024\nMessage: boom\nStack - start\nEnd stacktrace\n");

  auto collector = tools->Add<LogglyRemoteLogger>();
  collector->host = server.Address();
  collector->token = "k/1";
  tools->Add<LogHandler>()->exceptionLoggers = {collector};
  // Three equal exceptions have to result in one request, and the plain error in none.
  for (int i = 0; i < 3; i++) Engine::Log(Engine::Severity::Exception, "No card 7", "Hand");
  Engine::Log(Engine::Severity::Error, "Only an error");
  sent = Sent(2);
  ASSERT_EQ(sent.size(), 2u);
  EXPECT_TRUE(sent[1].starts_with("/inputs/k%2F1/tag/http/ Message=No card 7&Stack_Trace=Hand&Device_Model="))
      << sent[1];
}
