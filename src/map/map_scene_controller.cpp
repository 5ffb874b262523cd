/*
 * Prepares the lobby each time it is entered. Init updates the section buttons, then stores and
 * applies the parameters, if there are any. OnInitialize comes afterwards, so its listeners see
 * the new Params. The consent check is last and opens its window in the front layer, because a
 * window from the parameters may already be open.
 */
#include "map/map_scene_controller.h"

#include <charconv>

#include "data/globals.h"
#include "data/user.h"
#include "engine/core/world.h"
#include "engine/system/clock.h"
#include "engine/system/settings.h"
#include "inbox/inbox_controller.h"
#include "progress/clans_utils.h"
#include "services/analytics_manager.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/main_frame.h"
#include "ui/resource_lists.h"
#include "ui/ui_manager.h"
#include "ui_common/main_frame_handler.h"

namespace App::Map {

namespace KvUiConfig = Ui::KvUiConfig;

void MapSceneController::Init() { Init(std::any()); }

void MapSceneController::Init(const std::any& data) {
  AnalyticsManager::Instance().OnMapEnter();
  Context->InboxController->CheckInbox();
  LockButtons();
  // The cast gives null unless the data is exactly this map type. That includes the empty value
  // from Init(), and Params then keeps what it held before.
  if (const auto* params = std::any_cast<std::map<std::string, std::string>>(&data)) {
    Params = *params;
    auto cancelledAction = Params.find("CancelAutomaticActions");
    Ref<Ui::IWorldMap> map = Engine::World::Current().Get<Ui::IWorldMap>();
    if (map && cancelledAction != Params.end()) map->CancelAutomaticActions(cancelledAction->second);
    Ref<Lib::Ui::ITutorial> tutorial = Context->UiManager->Tutorial;
    constexpr bool isAutomatic = true;  // Not opened by the player.
    auto windowToOpen = Params.find("WindowToOpen");
    // A window is opened only if there is a tutorial object and no lesson is active.
    if (windowToOpen != Params.end() && tutorial && !tutorial->IsLessonActive())
      Context->WindowManager->OpenWindow(windowToOpen->second, isAutomatic);
  }
  OnInitialize(*this);
  CheckGdprAgreement();
}

// Disables the buttons for sections that the player hasn't unlocked yet.
void MapSceneController::LockButtons() {
  auto frame = Context->UiManager->GetController<Lib::Ui::MainFrameController>();
  if (!frame) return;
  const Usr::User& user = Player();
  const int* trophies = user.Profile.Trophies.Find("arena");
  // Sets both the unlocked and the locked look, so that a button unlocked since the last visit
  // loses its grey material.
  auto updateButton = [&](const char* button, bool isUnlocked) {
    frame->SetButtonInteractable(
        button, isUnlocked, isUnlocked ? nullptr : Context->UiManager->Resources->GetSharedMaterial("UiGrayscale"));
  };
  // Any arena trophies keep the arena open, even if the level or mission requirement isn't met.
  bool hasTrophies = trophies && *trophies > 0;
  bool isArenaUnlocked =
      user.Data.Utils.FulFillRequirements(user.Data.Globals.ArenaLockedLevelOrMission, user) || hasTrophies;
  updateButton("QxArena", isArenaUnlocked);
  updateButton("Clans", Ui::IsClanUnlocked(user));
}

// Asks players for their consent again if the terms have changed since they agreed.
void MapSceneController::CheckGdprAgreement() {
  const int64_t* termsDate = Context->PersistentData->GetData<int64_t>(KvUiConfig::DataKey::GdprServerTimestamp);
  if (!termsDate) return;
  Engine::Settings& settings = *Context->DataSaver;
  if (!settings.HasKey(KvUiConfig::DataKey::GdprAgreedTimestamp)) {
    // The date of the player's consent is unknown. Assume today, so that they are only asked about later changes.
    settings.Save(KvUiConfig::DataKey::GdprAgreedTimestamp, std::to_string(Engine::Clock::UtcMilliseconds()));
    return;
  }
  std::string savedDate = settings.GetString(KvUiConfig::DataKey::GdprAgreedTimestamp);
  int64_t agreementDate = 0;
  // If the saved text isn't a number, agreementDate stays 0. That is earlier than any positive
  // terms date, so the player is asked again.
  std::from_chars(savedDate.data(), savedDate.data() + savedDate.size(), agreementDate);
  if (agreementDate < *termsDate)
    Context->WindowManager->OpenWindow(KvUiConfig::Window::GDPRWindow, {}, {.ToFrontLayer = true});
}

}  // namespace App::Map
