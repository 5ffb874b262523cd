/*
 * Keeps the keys, world version and clock offset that the server queue works with. The constructor
 * restores the keys and version from the store, and the queue writes them into its batches.
 * Replies then change them through the setters here, and a new version or account can lead to a
 * restart.
 */
#include "net/session.h"

#include "base/logging.h"
#include "engine/system/clock.h"
#include "net/boot_steps.h"
#include "net/net_actions.h"

namespace App::Net {

bool ConsentSettings::Has(std::string_view service) const {
  // A service without an entry counts as refused.
  const bool* consent = settings.Find(service);
  return consent && *consent;
}

Session::Session(const Net::Services& services, Api::UserInfoRequest client)
    : actions(std::make_unique<NetActions>(*this)),
      Services(services),
      Client(std::move(client)),
      Store(services.DataSaver, services.Files),
      Connection(Services, Client.ClientBundleCode),
      PvpServerConnection(*this) {
  SetUserKey(Store.ReadUserKey());
  sessionKey = Store.ReadSessionKey();
  WorldVersion = Store.ReadWorldVersion();
  Queue = std::make_unique<ServerQueue>(*this, Connection);
  BootSequence.Steps = BootSteps(*this);
  ResumeSequence.Steps = ResumeSteps(*this);
  // Retrying boots the same sequence that failed, so each one captures its own pointer.
  for (Net::BootSequence* sequence : {&BootSequence, &ResumeSequence}) {
    sequence->OnFailed = [this, sequence](const StepResult& result) {
      Dbg::Logging::Get("net").Error("Can't start the session: " + result.Message);
      Services.Shell.OpenMessage(
          "", Services.Shell.GetText("STR_NO_SERVER"), -1, [sequence] { sequence->Boot(); }, "STR_RETRY");
    };
  }
}

Session::~Session() = default;

void Session::SetUserKey(const std::string& key) {
  if (key == userKey) return;
  Store.SaveUserKey(key);
  userKey = key;
}

void Session::SetSessionKey(const std::string& key) {
  if (key == sessionKey) return;
  Store.SaveSessionKey(key);
  sessionKey = key;
}

void Session::FireWorldUpdate(const std::string& version) {
  // Set this even without listeners, because the queue compares it with the version in each reply
  // and would otherwise announce the same one again.
  WorldVersion = version;
  if (!OnNewWorldVersion.HasListeners()) return;
  WorldChangeHandling handling;
  OnNewWorldVersion(version, handling);
  if (handling.CancelRestart) return;
  Shell& shell = Services.Shell;
  constexpr int noErrorCode = -1;
  shell.OpenMessage(
      "", shell.GetText("STR_WARNING_VERSION_CHANGED"), noErrorCode, [&shell] { shell.Restart(); }, "STR_RESTART");
}

void Session::ChangeUser(const std::string& newUserKey, const std::string& newSessionKey, int lastResponseKey) {
  // Check this first, so that a failed change leaves the old account untouched.
  if (newUserKey.empty()) throw Error("Can't change the account: the server sent no key");
  SetUserKey(newUserKey);
  SetSessionKey(newSessionKey);
  Queue->ChangeUser(lastResponseKey);
  Services.Shell.DeleteSavedData();
  Services.Shell.Restart();
}

// Positive if the device's clock is ahead: 10,000 here and 9,400 on the server give 600.
void Session::SetServerTime(int64_t serverTime) { timeOffset = Engine::Clock::UtcMilliseconds() - serverTime; }

}  // namespace App::Net
