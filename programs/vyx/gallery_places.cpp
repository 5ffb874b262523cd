/*
 * Lets the keyboard fill a gallery scene with battlefields and with the bodies that stand on them.
 * One component owns the battlefield: its start and its keys all lead to the same method, which
 * replaces the old battlefield with a new one. The other owns no bodies, but hands them to the
 * preview session that it finds in the world. The two components don't refer to each other, and
 * both poll their keys once per frame.
 */
#include <array>
#include <optional>

#include "battle/view/battle_env.h"
#include "battle/view/battle_templates.h"
#include "battle/view/preview_session.h"
#include "engine/core/input.h"
#include "engine/core/world.h"
#include "figure/context.h"
#include "gallery.h"

namespace {

// Shows a battlefield. The keys 1 to 8 switch to another one, and "l" reloads the current one with the camera at its
// left end.
class ShowsEnvironment final : public Engine::Component {
public:
  void Started() override { ShowBattlefield(0, App::Db::CameraStartPosition::Center); }

  void Frame() override {
    for (int key = 0; key < int(environments.size()); key++) {
      // Index 0 belongs to the key 1, and index 7 to the key 8. This works for up to nine
      // battlefields, because the character after '9' isn't a digit.
      if (Engine::Input.WasKeyPressed(Engine::Key('1' + key)))
        ShowBattlefield(key, App::Db::CameraStartPosition::Center);
    }
    if (Engine::Input.WasKeyPressed(Engine::Key('l'))) ShowBattlefield(shownIndex, App::Db::CameraStartPosition::Left);
  }

private:
  static constexpr std::array environments = {"Env_01_a_forest", "Env_01_b_village", "Env_02_a_beach",
                                              "Env_02_b_cave",   "Env_03_a_snow",    "Env_03_b_castle",
                                              "Env_04_a_swamp",  "Env_05_a_volcano"};

  void ShowBattlefield(int index, App::Db::CameraStartPosition start) {
    // The old battlefield goes first, so that two of them never overlap. On the first call there
    // is none.
    if (environment) environment->Owner()->DestroyNow();
    shownIndex = index;
    std::string name = environments[size_t(index)];
    // The folder and the template have the same name, so "Env_02_b_cave" is loaded from
    // "Prefabs/Battle/Env/Env_prefabs/Env_02_b_cave/Env_02_b_cave". A new entry in the list needs
    // a template at such a path.
    environment = Engine::Instantiate(
                      Engine::World::Current().Templates.Load("Prefabs/Battle/Env/Env_prefabs/" + name + "/" + name))
                      ->Get<App::Vis::BattleEnv>();
    environment->Init({.LevelLength = 17, .OverrideCameraX = true, .CameraStartPosition = start}, context, false);
    environment->SetInitialView();
  }

  App::Vis::Context context;
  Ref<App::Vis::BattleEnv> environment;
  int shownIndex = 0;
};

// Adds bodies to a battlefield without a battle: "u" adds the next unit on the left, "e" on the right, and "s" a
// summoner.
class SpawnsUnits final : public Engine::Component {
public:
  void Frame() override {
    // Looked up in each frame instead of being stored, because the session can be absent or not
    // ready yet. Until it is ready, key presses have no effect.
    Ref<App::Vis::BattlePreviewSession> preview = Engine::World::Current().Get<App::Vis::BattlePreviewSession>();
    if (!preview || !preview->IsReady()) return;
    if (Engine::Input.WasKeyPressed(Engine::Key('u')))
      preview->AddUnit(*LoadNextUnit(), 1, App::Battle::CombatSide::Player);
    if (Engine::Input.WasKeyPressed(Engine::Key('e')))
      preview->AddUnit(*LoadNextUnit(), 1, App::Battle::CombatSide::Enemy);
    if (Engine::Input.WasKeyPressed(Engine::Key('s')))
      preview->AddCharacter(*App::Vis::BattleTemplates::Character("SummonerMale"));
  }

private:
  // Both sides share one counter, so "u" followed by "e" adds two successive units of the list
  // rather than the same one twice. After the last unit it starts again: with three files, the
  // fourth press gives 3 % 3 = 0. The template's name is the path without the folder.
  Ref<App::Vis::Prototype> LoadNextUnit() {
    constexpr std::string_view folder = "Prefabs/Battle/Units/Prototypes/";
    std::vector<std::string> units = Engine::World::Current().Assets.List(std::string(folder), ".json");
    return App::Vis::BattleTemplates::Unit(units[addedCount++ % units.size()].substr(folder.size()));
  }
  size_t addedCount = 0;
};

}  // namespace

void RegisterGalleryPlaces(Engine::ComponentRegistry& classes) { classes.Add<ShowsEnvironment, SpawnsUnits>(); }
