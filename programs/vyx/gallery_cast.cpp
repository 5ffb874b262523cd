// All bodies of the game's cast, each on a stand with its name: who they are, and how they move.
#include <array>

#include "engine/core/animator.h"
#include "engine/core/input.h"
#include "engine/draw/world_text.h"
#include "figure/figure.h"
#include "figure/paths.h"
#include "gallery.h"

namespace {

using namespace Engine;

// A page of them. The space bar takes all to their next state, the arrow keys turn the pages.
class GalleryCast final : public Engine::Component {
public:
  std::string Folder = App::Paths::UnitVisualDir;
  int Columns = 7, Rows = 3;
  Vector2 Apart = {2.25f, 2.9f};
  int Page = 0;
  int State = 0;
  Ref<Object> Label;
  FIELDS(Folder, Columns, Rows, Apart, Page, State, Label)

  void Started() override {
    bodies = World::Current().Assets.List(Folder, ".json");
    Show();
  }

  void Frame() override {
    const InputState& input = Input;
    int pages = (int(bodies.size()) + Columns * Rows - 1) / (Columns * Rows);
    int turned = input.WentDown(Key::Right) ? 1 : input.WentDown(Key::Left) ? pages - 1 : 0;
    if (turned) {
      Page = (Page + turned) % pages;
      Show();
    }
    if (input.WentDown(Key::Space)) {
      State = (State + 1) % int(states.size());
      Move();
    }
  }

private:
  static constexpr std::array<const char*, 12> states = {"Idle",  "Move",   "Back", "Attack", "Hit",    "Dazed",
                                                         "Death", "Summon", "Cast", "Cheer",  "Afraid", "Flee"};

  void Show() {
    for (const Ref<Object>& child : Owner()->Children()) child->Destroy();
    auto first = size_t(Page * Columns * Rows);
    for (size_t i = first; i < bodies.size() && i < first + size_t(Columns * Rows); i++) {
      Vector3 place{(float((i - first) % size_t(Columns)) - float(Columns - 1) / 2) * Apart.x,
                    -float((i - first) / size_t(Columns)) * Apart.y};
      Ref<Object> body = Instantiate(World::Current().Templates.Load(bodies[i]), Owner());
      body->SetLocalPosition(place);
      Ref<Object> label = Instantiate(Label, Owner());
      label->SetLocalPosition(place - Vector3{0, 0.25f});
      label->Get<WorldText>()->Value = body->Name;
    }
    Move();
  }

  void Move() {
    for (const Ref<Animator>& animator : Owner()->GetAllBelow<Animator>()) animator->Play(states[size_t(State)]);
  }

  std::vector<std::string> bodies;
};

}  // namespace

void RegisterGalleryCast(ComponentClasses& classes) { classes.Add<GalleryCast>(); }
