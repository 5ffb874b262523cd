/*
 * Sets up the two-player mode and turns keyboard input into controller events. The root first
 * makes sure that the game's services exist, then configures the scenes, creates a keyboard
 * controller for each player, and builds a profile from the game database. After that it shows the
 * loading screen, which stays until the landing scene reports that it has loaded. From then on,
 * the controllers check the key events in each frame and raise button events, to which the team
 * selection and the battle listen.
 */
#include "kiosk/kiosk_root.h"

#include <algorithm>

#include "data/data.h"
#include "data/globals.h"
#include "engine/canvas/label.h"
#include "engine/core/frame_time.h"
#include "engine/core/world.h"
#include "engine/system/device.h"
#include "engine/system/log.h"
#include "net/session.h"
#include "res/resource_manager.h"
#include "res/sound_manager.h"
#include "startup/root.h"
#include "ui/kv_ui_config.h"
#include "ui/level_loading_visual.h"
#include "ui/ui_manager.h"

namespace App::Kiosk {

using Engine::Key;
using Lib::Ui::UiManager;

constexpr auto Landing = "VyxOMatLanding";

// The index has to be 0 or 1, because it isn't checked. The cast relies on letter keys having the
// character codes of lower-case letters. Each row has exactly as many letters as keyMapping has
// elements; a longer one would be written past the end of the array.
void VyxOMatKeyboardController::Init(int playerIndex) {
  constexpr std::string_view rows[] = {"qwerty", "zxcvbn"};
  std::ranges::transform(rows[playerIndex], keyMapping.begin(), [](char letter) { return static_cast<Key>(letter); });
}

void VyxOMatKeyboardController::Frame() {
  for (const Engine::KeyEvent& key : Engine::Input.KeyEvents()) {
    auto mappedKey = std::ranges::find(keyMapping, key.PhysicalKey);
    if (mappedKey != keyMapping.end()) {
      auto button = int(mappedKey - keyMapping.begin());
      // Holding W until it repeats once and then releasing it raises OnButtonDown(1) once, but
      // OnButtonPressed(1) three times.
      if (key.IsDown && !key.IsRepeat) OnButtonDown(button);
      OnButtonPressed(button);
    }
    // Equals counts as plus, because on a US keyboard both signs are on the same key and plus
    // would need Shift.
    bool isPlus = key.Code == Key::Plus || key.Code == Key::Equals || key.Code == Key::KeypadPlus;
    bool isMinus = key.Code == Key::Minus || key.Code == Key::KeypadMinus;
    if (isPlus || isMinus) ChangeSpeed(isPlus);
  }
  if (Engine::Time.UnscaledNow < speedResetTime) return;
  // Infinity means that no reset is pending. Without this, the lines below would overwrite the
  // time scale in every later frame, even if other code had set it.
  speedResetTime = std::numeric_limits<double>::infinity();
  Engine::Time.Scale = 1;  // The next players should start at normal speed.
}

void VyxOMatKeyboardController::ChangeSpeed(bool isFaster) {
  // Slowing down ends at 0.1, so that the time scale never reaches zero: from 0.15, a step leads
  // to 0.1 and not to 0.05. There is no upper limit.
  constexpr float step = 0.1f, minSpeed = 0.1f;
  constexpr double resetDelay = 10;  // In seconds.
  float& speed = Engine::Time.Scale;
  if (isFaster) speed += step;
  else if (speed > minSpeed) speed = std::max(minSpeed, speed - step);
  // Uses unscaled time, so the delay doesn't depend on the speed being set here. Each further
  // change starts the delay again.
  speedResetTime = Engine::Time.UnscaledNow + resetDelay;
}

void VyxOMatKeyCap::Created() {
  Ref<Engine::Label> label = Get<Engine::Label>();
  const std::string& letter = label->Text();
  // Leaves the label as it is if the platform can't look up key caps, or if the text isn't a
  // single character.
  if (!Engine::Device.KeyCap || letter.size() != 1) return;
  // Expects an upper-case letter: 'Q' is 81, and 81 - 65 + 97 = 113, which is 'q'.
  auto lowerCaseLetter = char(letter[0] - 'A' + 'a');
  label->SetText(Engine::Device.KeyCap(lowerCaseLetter));
}

Ref<VyxOMatRoot> VyxOMatRoot::Instance() { return Engine::World::Current().Get<VyxOMatRoot>(); }

void VyxOMatRoot::Created() {
  // Has to come first, so that a second root doesn't create another pair of controllers or replace
  // the user.
  if (Instance() && Instance() != this) return SetEnabled(false);  // There is already a root.
  Owner()->Keep();
  Root::Instance();  // Creates the game's services.
  UiManager& ui = *UiManager::Current();
  ui.Config.StateMachinesBehavs = {
      {.StateName = "VyxOMatIntro", .SceneUi = "UiSceneIntro"},
      {.StateName = Landing,
       .SceneUi = "UiSceneVyxOMat",
       .MusicName = "MenuMusic",
       .LoadingSceneFlag = true,
       .ShowMainFrame = false},
      {.StateName = Ui::KvUiConfig::Scene::Loading, .SceneUi = "UiSceneLoading", .ShowMainFrame = false},
      {.StateName = Ui::KvUiConfig::Scene::Game,
       .SceneUi = "UiSceneVyxOMatGame",
       .LoadingSceneFlag = true,
       .StopMusicOnLeave = true,
       .DestroyMainFrame = true},
  };
  for (int i = 0; i < 2; i++) {
    Ref<VyxOMatKeyboardController> keyboardController =
        Engine::Object::New(i == 0 ? "Player1Controller" : "Player2Controller", Owner())
            ->Add<VyxOMatKeyboardController>();
    keyboardController->Init(i);
    // The position in Players is the player index that the battle and the team selection use.
    Players[size_t(i)] = keyboardController;
  }
  // Has to run before the next line, because the user is null until then. The root keeps ownership
  // of it.
  CreatePlayer();
  ui.Context.User = user.get();
  ui.Context.SoundManager->LoadSoundDef();
  Ui::LevelLoadingVisual::Show({.PrivacyPolicy = true});
  Ui::LevelLoadingVisual::SetProgress(80, 40);
  // Registered before the scene is requested, so that its loaded event can't be missed.
  Lib::Ui::Evt::Event::Register<&VyxOMatRoot::OnUiEvent>(this);
  // Wait for the next frame, because the UI hasn't entered the current scene yet.
  Engine::CallLater(this, 0, [] {
    Ui::LevelLoadingVisual::SetProgress(100, 50);
    UiManager::Current()->LoadScene(Landing);
  });
}

// Loads the latest game database that this device has received from its server. If there is none or it can't be read,
// loads the built-in one.
static std::unique_ptr<const Db::Data> LoadGameData(Net::Session& session) {
  if (std::optional<std::string> cachedJson = session.Store.ReadCachedWorld()) {
    Db::JSONDataFactory factory;
    if (const std::string& key = session.Services.ServerController.DatabaseKey; !key.empty()) factory.Id = key;
    // A failure is only logged, and control then falls through to the built-in database. An
    // exception from that one isn't caught here.
    try {
      return factory.Create(*cachedJson);
    } catch (const std::exception& error) {
      Engine::Log(Engine::Severity::Warning,
                  std::string("Can't read the cached game database, using the built-in one instead: ") + error.what());
    }
  }
  return Db::JSONDataFactory().Create(Engine::World::Current().Assets.Read("Data/gamedb", ".json"));
}

// Creates a player who owns every card at level 1.
void VyxOMatRoot::CreatePlayer() {
  data = LoadGameData(*UiManager::Current()->Context.Session);
  profile.Customization.BodyId = Db::Globals::SummonerMale;
  profile.Level = 1;
  for (const auto& [id, unit] : data->Units) {
    Usr::Data::CardInfo card;
    card.Id = id;
    card.Level = 1;
    profile.Cards.OwnedCards.Set(id, card);
  }
  // Provides one empty team, which VyxOMatVersusController::OnStartBattle fills before each
  // battle.
  profile.Cards.Teams.resize(1);
  profile.Cards.SetUnitDefinitions(*data);
  // Comes last, because the user is built from the finished profile and the loaded database.
  user = std::make_unique<Usr::User>(profile, *data);
}

void VyxOMatRoot::OnUiEvent(const Lib::Ui::Evt::Event& event) {
  if (event.Type != Lib::Ui::Evt::Types::UiSceneLoaded || event.Param != Landing) return;
  // One event is enough: the loading screen shown by Created has to be hidden only once.
  Lib::Ui::Evt::Event::Unregister<&VyxOMatRoot::OnUiEvent>(this);
  Ui::LevelLoadingVisual::Hide();
}

Usr::Data::UserInfo VyxOMatDummyEnemy(std::vector<Usr::Data::PublicUnit> team) {
  Usr::Data::UserInfo enemy;
  enemy.LastKnownLevel = 1;
  // The same body as the opponent's icon in the team selection window.
  enemy.Customization.BodyId = Db::Globals::SummonerFemale;
  enemy.LeagueIndexes.Set(std::string(Db::Globals::FIRST_ARENA), 1);
  enemy.Units = std::move(team);
  return enemy;
}

}  // namespace App::Kiosk
