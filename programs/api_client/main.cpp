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

constexpr const char* help = R"(Signs in to the server like the game, sends actions and prints the responses.

Usage: api_client [--server URL] [--device FOLDER] [--key SIGNING_KEY] [--log] [ACTION [MEMBER=VALUE...]]...

  api_client                                     prints the player's profile
  api_client buy_coins amount=200
  api_client update_team 'teams=[[{"id":"Peasant1","slot":0}]]' teamIndex=0 refresh

Values that aren't valid JSON are sent as text. --device is the folder with the player's key: use the same one again to
continue as the same player, or a new one to create a player. --log also prints the network log.
)";

// Replaces the app's screens: prints message boxes and confirms them. Ends the program when the app would restart or
// open a web page, and after a few messages.
class Terminal : public Net::NullShell {
public:
  explicit Terminal(std::string server) : server(std::move(server)) {}
  // Returns most text keys unchanged: this program has no text tables, and most keys are self-explanatory.
  std::string GetText(std::string_view key) override {
    return key == "STR_NO_CONNECTION" ? "Can't connect to the server at " + server : std::string(key);
  }
  void OpenMessage(const std::string& title, const std::string& message, int code, std::function<void()> confirmed,
                   std::string_view = {}) override {
    std::cout << "[" << (title.empty() ? "message" : title) << ", code " << code << "] " << message << std::endl;
    messageCount++;
    if (messageCount > 3) HasExited = true;
    else if (confirmed) confirmed();
  }
  void OpenUrl(const std::string& url) override { Exit("opens " + url); }
  void Restart() override { Exit("restarts"); }

  bool HasExited = false;

private:
  void Exit(const std::string& reason) {
    std::cout << "[the game " << reason << "]" << std::endl;
    HasExited = true;
  }
  std::string server;
  int messageCount = 0;
};

struct Action {
  const Net::ActionType* Type;
  std::shared_ptr<void> Request = Type->MakeRequest();
};

// Parses a value from the command line. Text that isn't valid JSON is treated as a string, so that strings need no
// quotes.
Json ParseValue(const std::string& text) {
  try {
    return Json::Parse(text);
  } catch (const JsonError&) {
    return text;
  }
}

struct Options {
  ServerController Server;
  std::filesystem::path Device = Engine::DataFolder::DefaultPath() / "vyx_client";
  std::vector<Action> Actions;
  bool ShouldLog = false;
};

// Parses the command line. Returns nullopt if the arguments are invalid.
std::optional<Options> ParseArguments(const std::vector<std::string>& arguments) {
  Options options;
  for (size_t i = 0; i < arguments.size(); i++) {
    const std::string& argument = arguments[i];
    if (argument == "--log") {
      options.ShouldLog = true;
    } else if (argument.starts_with("--")) {
      if (++i == arguments.size()) return std::nullopt;
      if (argument == "--server") options.Server.Url = arguments[i];
      else if (argument == "--device") options.Device = arguments[i];
      else if (argument == "--key") options.Server.SigningKey = arguments[i];
      else return std::nullopt;
    } else if (size_t equals = argument.find('='); equals != argument.npos && !options.Actions.empty()) {
      // A member of the last action, such as "amount=200".
      Json member = Json::Object({{argument.substr(0, equals), ParseValue(argument.substr(equals + 1))}});
      Action& action = options.Actions.back();
      action.Type->Request.Read(action.Request.get(), member, {.ShouldRejectUnknown = true});
    } else if (auto type = Net::ActionType::Find(argument)) {
      options.Actions.push_back({type});
    } else {
      return std::nullopt;
    }
  }
  return options;
}

}  // namespace

int main(int count, char** arguments) {
  try {
    const std::vector<std::string> argumentList(arguments + 1, arguments + count);
    std::optional<Options> options = ParseArguments(argumentList);
    if (!options) {
      std::cout << help;
      return std::ranges::count(argumentList, "--help") > 0 ? 0 : 2;
    }
    if (options->ShouldLog) Dbg::Logging::SetVerbose("net");
    const std::vector<Action>& actions = options->Actions;

    Engine::DataFolder files(options->Device);
    Engine::Settings settings(files);
    Engine::HttpClient http;
    Scheduler scheduler;
    Experimentation experimentation;
    Terminal terminal(options->Server.Url);
    Net::Session session({settings, files, http, scheduler, experimentation, terminal, options->Server},
                         {.DeviceModel = "terminal"});
    session.OnNetError.Add(
        [&](const Net::NetError& error) { terminal.OpenMessage("error", error.Message, error.Code, error.Resume); });
    session.OnNewWorldVersion.Add([&](const std::string&, Net::Session::WorldChangeHandling& handling) {
      handling.CancelRestart = !session.User;  // Before the player is signed in, no restart is necessary.
    });
    session.OnUserDesync.Add([&] { terminal.Restart(); });

    session.OnOutdatedRequest.Add(
        [](const std::string& why) { std::cout << "The action was too late: " << why << std::endl; });

    size_t responseCount = 0;
    bool isOutdated = false;
    session.BootSequence.OnFinished.Add([&] {
      std::cout << "Signed in as " << session.User->Profile.Id << ", game database " << session.Data->Version
                << std::endl;
      if (actions.empty()) std::cout << WriteRecord(*session.UserProfile).WriteIndented() << std::endl;
      for (const Action& action : actions) {
        auto print = [&](const Net::ActionResponse& response) {
          std::cout << action.Type->Name << ": " << (response.Success() ? "" : response.Message + " ")
                    << action.Type->Response.Write(&response).WriteIndented() << std::endl;
          responseCount++;
        };
        auto reportOutdated = [&] {
          std::cout << action.Type->Name << ": no effect, because it was too late" << std::endl;
          responseCount++;
          isOutdated = true;
        };
        session.Queue->AcceptRequest(
            {.Type = action.Type, .Request = action.Request, .Handler = {print, reportOutdated}}, /*isDelayed*/ false);
      }
    });
    session.BootSequence.Boot();
    while (!terminal.HasExited && (!session.User || responseCount < actions.size())) {
      SystemTime::UpdateFrametime();
      scheduler.Update(SystemTime::UtcFrameTime);
      http.Update();
      usleep(1000);
    }
    if (session.User) {
      std::cout << "The player now has " << session.User->Profile.SoftCurrency << " coins, "
                << session.User->Profile.HardCurrency << " gems and level " << session.User->Profile.Level << std::endl;
    }
    return terminal.HasExited || isOutdated ? 1 : 0;
  } catch (const std::exception& error) {
    std::cerr << "api_client: " << error.what() << std::endl;
    return 1;
  }
}
