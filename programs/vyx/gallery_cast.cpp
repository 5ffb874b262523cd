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
  std::string Folder = App::Paths::UnitVisualDir;
  int Page = 0;
  int State = 0;
  Ref<Object> Label;
  FIELDS(Folder, Page, State, Label)

  void Started() override {
    bodies = World::Current().Assets.List(Folder, ".json");
    Show();
  }

  void Frame() override {
    const InputState& input = Input;
    int places = Get<Lib::Vis::Grid>()->GetCellCount(), pages = (int(bodies.size()) + places - 1) / places;
    int turned = input.WasKeyPressed(Key::Right) ? 1 : input.WasKeyPressed(Key::Left) ? pages - 1 : 0;
    if (turned) {
      Page = (Page + turned) % pages;
      Show();
    }
    if (input.WasKeyPressed(Key::Space)) {
      State = (State + 1) % int(states.size());
      Move();
    }
  }

private:
  static constexpr std::array<const char*, 12> states = {"Idle",  "Move",   "Back", "Attack", "Hit",    "Dazed",
                                                         "Death", "Summon", "Cast", "Cheer",  "Afraid", "Flee"};

  void Show() {
    Ref<Lib::Vis::Grid> grid = Get<Lib::Vis::Grid>();
    grid->Create();
    int places = grid->GetCellCount();
    for (int i = 0; i < places && size_t(Page * places + i) < bodies.size(); i++) {
      Ref<Object> place = grid->GetCell(i);
      Ref<Object> body = Instantiate(World::Current().Templates.Load(bodies[size_t(Page * places + i)]), place);
      Ref<Object> label = Instantiate(Label, place);
      label->SetLocalPosition({0, -0.25f});
      label->Get<WorldText>()->Value = body->Name;
    }
    Move();
  }

  void Move() {
    for (const Ref<Animator>& animator : Owner()->FindAllInChildren<Animator>()) animator->Play(states[size_t(State)]);
  }

  std::vector<std::string> bodies;
};

}  // namespace

void RegisterGalleryCast(ComponentRegistry& classes) { classes.Add<GalleryCast>(); }
