#include <unistd.h>

#include <iostream>

#include "base/logging.h"
#include "common/experimentation.h"
#include "common/scheduler.h"
#include "common/system_time.h"
#include "engine/system/http.h"
#include "net/session.h"

using namespace App;

namespace {

constexpr const char* help = R"(The game without the game: signs in, sends actions and prints what comes back.

  api_client [--server URL] [--device FOLDER] [--key SIGNING_KEY] [--log] [ACTION [MEMBER=VALUE...]]...

  api_client                                     the profile
  api_client buy_coins amount=1000
  api_client update_team 'teams=[[{"id":"u1","slot":0}]]' teamIndex=0 refresh

A value is JSON, or else a text. The same --device is the same player at the next start.
)";

// Replaces the app's screens: prints message boxes and confirms them, and ends the program when the app would restart.
class Terminal : public Net::NoShell {
public:
  explicit Terminal(std::string server) : server(std::move(server)) {}
  // There are no text tables here, but most keys explain themselves.
  std::string GetText(std::string_view key) override {
    return key == "STR_NO_CONNECTION" ? "No server answers at " + server : std::string(key);
  }
  void OpenMessage(const std::string& title, const std::string& message, int code, std::function<void()> confirmed,
                   std::string_view = {}) override {
    std::cout << "[" << (title.empty() ? "box" : title) << ", code " << code << "] " << message << std::endl;
    boxes++;
    if (boxes > 3) IsOver = true;
    else if (confirmed) confirmed();
  }
  void OpenUrl(const std::string& url) override { Leave("opens " + url); }
  void Restart() override { Leave("restarts"); }

  bool IsOver = false;

private:
  void Leave(const std::string& how) {
    std::cout << "[the game " << how << "]" << std::endl;
    IsOver = true;
  }
  std::string server;
  int boxes = 0;
};

struct Wish {
  const Net::ActionType* Type;
  std::shared_ptr<void> Request = Type->MakeRequest();
};

Json ReadValue(const std::string& text) {
  try {
    return Json::Parse(text);
  } catch (const JsonError&) {
    return text;
  }
}

}  // namespace

int main(int count, char** words) {
  try {
    ServerController controller;
    std::filesystem::path device = Engine::DataFolder::DefaultPath() / "vyx_client";
    std::vector<Wish> wishes;
    for (int i = 1; i < count; i++) {
      std::string word = words[i];
      size_t equals = word.find('=');
      if (word == "--log") Dbg::Logging::SetVerbose("net");
      else if (word == "--server" && i + 1 < count) controller.Url = words[++i];
      else if (word == "--device" && i + 1 < count) device = words[++i];
      else if (word == "--key" && i + 1 < count) controller.SigningKey = words[++i];
      else if (equals != word.npos && !wishes.empty())
        wishes.back().Type->Request.Read(wishes.back().Request.get(),
                                         Json::Object({{word.substr(0, equals), ReadValue(word.substr(equals + 1))}}),
                                         {.ShouldRejectUnknown = true});
      else if (auto type = Net::ActionType::Find(word)) wishes.push_back({type});
      else {
        std::cout << help;
        return word == "--help" ? 0 : 2;
      }
    }

    Engine::DataFolder files(device);
    Engine::Settings settings(files);
    Engine::HttpClient http;
    Scheduler scheduler;
    Experimentation experimentation;
    Terminal terminal(controller.Url);
    Net::Session session({settings, files, http, scheduler, experimentation, terminal, controller},
                         {.DeviceModel = "terminal"});
    session.OnNetError.Add(
        [&](const Net::NetError& error) { terminal.OpenMessage("error", error.Message, error.Code, error.Resume); });
    session.OnNewWorldVersion.Add([&](const std::string&, Net::Session::WorldChangeHandling& handling) {
      handling.CancelRestart = !session.User;
    });
    session.OnUserDesync.Add([&] { terminal.Restart(); });

    session.OnOutdatedRequest.Add(
        [](const std::string& why) { std::cout << "Nothing was done: " << why << std::endl; });

    size_t answered = 0;
    bool isLate = false;
    session.BootSequence.OnFinished.Add([&] {
      std::cout << "Signed in as " << session.User->Profile.Id << ", game database " << session.Data->Version
                << std::endl;
      if (wishes.empty()) std::cout << WriteRecord(*session.UserProfile).WriteIndented() << std::endl;
      for (const Wish& wish : wishes) {
        auto print = [&](const Net::ActionResponse& response) {
          std::cout << wish.Type->Name << ": " << (response.Success() ? "" : response.Message + " ")
                    << wish.Type->Response.Write(&response).WriteIndented() << std::endl;
          answered++;
        };
        auto tellLate = [&] {
          std::cout << wish.Type->Name << ": too late" << std::endl;
          answered++;
          isLate = true;
        };
        session.Queue->AcceptRequest({.Type = wish.Type, .Request = wish.Request, .Handler = {print, tellLate}}, false);
      }
    });
    session.BootSequence.Boot();
    while (!terminal.IsOver && (!session.User || answered < wishes.size())) {
      SystemTime::UpdateFrametime();
      scheduler.Update(SystemTime::UtcFrameTime);
      http.Update();
      usleep(1000);
    }
    if (session.User) {
      std::cout << "Now " << session.User->Profile.SoftCurrency << " coins, " << session.User->Profile.HardCurrency
                << " gems, level " << session.User->Profile.Level << std::endl;
    }
    return terminal.IsOver || isLate ? 1 : 0;
  } catch (const std::exception& error) {
    std::cerr << "api_client: " << error.what() << std::endl;
    return 1;
  }
}
