// Shows the bodies of all units or summoners with their names and animations.
#include <array>

#include "engine/core/animator.h"
#include "engine/core/input.h"
#include "engine/draw/world_text.h"
#include "figure/figure.h"
#include "figure/paths.h"
#include "gallery.h"
#include "motion/arrangement.h"

namespace {

using namespace Engine;

// A page of bodies, one in each cell of its grid. The space bar plays the next animation, and the arrow keys turn the
// pages.
class GalleryCast final : public Engine::Component {
public:
  // Any folder with body prefabs works here; the scene chooses between units and summoners through
  // this field.
  std::string Folder = App::Paths::UnitVisualDir;
  int Page = 0;
  // Index into animations, so a scene may only set 0 to 11. It is kept when the page turns.
  int State = 0;
  Ref<Object> Label;
  FIELDS(Folder, Page, State, Label)

  void Started() override {
    bodies = World::Current().Assets.List(Folder, ".json");
    ShowPage();
  }

  void Frame() override {
    const InputState& input = Input;
    int cellCount = Get<Lib::Vis::Grid>()->GetCellCount();
    // Rounds up, so that a last page that isn't full counts too: 50 bodies in 12 cells give (50 +
    // 11) / 12 = 5 pages.
    int pageCount = (int(bodies.size()) + cellCount - 1) / cellCount;
    int pageStep = int(input.WasKeyPressed(Key::Right)) - int(input.WasKeyPressed(Key::Left));
    if (pageStep != 0) {
      // Adding pageCount keeps the dividend from being negative: Left on page 0 of 5 gives (0 - 1
      // + 5) % 5 = 4, the last page.
      Page = (Page + pageStep + pageCount) % pageCount;
      ShowPage();
    }
    if (input.WasKeyPressed(Key::Space)) {
      State = (State + 1) % int(animations.size());
      PlayAnimation();
    }
  }

private:
  static constexpr std::array<const char*, 12> animations = {"Idle",  "Move",   "Back", "Attack", "Hit",    "Dazed",
                                                             "Death", "Summon", "Cast", "Cheer",  "Afraid", "Flee"};

  void ShowPage() {
    Ref<Lib::Vis::Grid> grid = Get<Lib::Vis::Grid>();
    // Nothing else in this class removes the bodies of the previous page, so the new page relies
    // on Create to start with empty cells.
    grid->Create();
    int cellCount = grid->GetCellCount();
    for (int i = 0; i < cellCount; i++) {
      auto index = size_t(Page * cellCount + i);
      // The last page may have more cells than bodies; the rest stay empty.
      if (index >= bodies.size()) break;
      Ref<Object> cell = grid->GetCell(i);
      Ref<Object> body = Instantiate(World::Current().Templates.Load(bodies[index]), cell);
      Ref<Object> label = Instantiate(Label, cell);
      label->SetLocalPosition({0, -0.25f});
      label->Get<WorldText>()->Value = body->Name;
    }
    // New bodies join in the animation that was chosen before the page turned.
    PlayAnimation();
  }

  void PlayAnimation() {
    for (const Ref<Animator>& animator : Owner()->FindAllInChildren<Animator>())
      animator->Play(animations[size_t(State)]);
  }

  std::vector<std::string> bodies;
};

}  // namespace

void RegisterGalleryCast(ComponentRegistry& classes) { classes.Add<GalleryCast>(); }
