// Two rows of units march on each other and fight, again and again: to look at bodies, at blows and at bars.
#include <algorithm>

#include "engine/core/random.h"
#include "figure/visual.h"
#include "gallery.h"

using namespace App::Vis;
using App::Battle::AnimationStates;
using App::Battle::CombatSide;

namespace {

class GalleryFight final : public Engine::Component {
public:
  std::vector<std::string> Units;  // Of the left side; the right one has them in reverse.
  std::string Folder = "Prefabs/Battle/Units/Visuals/";
  float From = 4;  // How far from the middle they arrive.
  FIELDS(Units, Folder, From)

  void Started() override {
    for (CombatSide side : {CombatSide::Player, CombatSide::Enemy}) {
      for (const std::string& unit : Units)
        fighters.push_back({.Unit = unit, .Side = side, .Arrives = 0.2f * float(fighters.size() % Units.size())});
      std::ranges::reverse(Units);
    }
  }

  void Frame() override {
    for (size_t i = 0; i < fighters.size(); i++) Live(fighters[i], i % Units.size());
  }

private:
  struct Fighter {
    std::string Unit;
    CombatSide Side;
    float Arrives = 0;  // In so many seconds.
    float Strikes = 0;  // In so many seconds; 0 when it doesn't.
    float Rests = 0;
    bool Walks = false;
    Ref<Visual> Body;
  };

  void Live(Fighter& one, size_t row) {
    float step = Engine::Time.Step;
    if (!one.Body) {
      if ((one.Arrives -= step) > 0) return;
      Arrive(one, row);
      return;
    }
    if (one.Body->Health <= 0) {
      if ((one.Rests -= step) < 0) Remove(one);
      return;
    }
    if ((one.Rests -= step) > 0) return;
    float forward = App::Battle::Forward(one.Side);
    Fighter* enemy = Nearest(one);
    bool isNear = enemy && std::abs(enemy->Body->Position - one.Body->Position) < 1;
    if (one.Strikes > 0) {
      if ((one.Strikes -= step) > 0) return;
      one.Strikes = 0;
      one.Rests = 0.6f;
      if (isNear) Hurt(*enemy, 18);
    } else if (isNear) {
      one.Walks = false;
      one.Strikes = 0.25f;
      one.Body->SetAnimationState(AnimationStates::ToAttacking);
    } else {
      if (!std::exchange(one.Walks, true)) one.Body->SetAnimationState(AnimationStates::ToRunning);
      one.Body->Position += forward * 1.1f * step;
    }
  }

  void Arrive(Fighter& one, size_t row) {
    float depth = -0.35f * float(row % 5);
    auto object = Engine::Instantiate(Engine::World::Current().Templates.Load(Folder + one.Unit));
    one.Body = object->Get<Visual>();
    one.Body->UseHealthBar = true;
    one.Body->SortingOrder = 1000 * int(row % 5);
    for (const auto& part : object->GetAllBelow<Engine::Renderer>(Engine::Look::AtAll)) {
      if (part->Order > CommonSpriteData::OnTheGround) part->Order += one.Body->SortingOrder;
    }
    one.Body->SetPositionY(depth);
    one.Body->Init(context);
    one.Body->Level = 3;
    one.Body->Health = one.Body->MaxHealth = 100;
    one.Body->SetTeam(one.Side);
    one.Body->Position = -App::Battle::Forward(one.Side) * (From + 0.3f * float(row));
    one.Body->OnAdd();
    one.Walks = false;
    one.Rests = 0.35f;
  }

  void Hurt(Fighter& one, int amount) {
    one.Body->Health = std::max(one.Body->Health - amount, 0);
    one.Body->OnDamage(amount);
    if (one.Body->Health > 0) return;
    one.Body->SetAnimationState(AnimationStates::ToDying);
    one.Rests = 1.4f;
  }

  void Remove(Fighter& one) {
    one.Body->Destroy();
    one.Body = nullptr;
    one.Arrives = 1;
  }

  Fighter* Nearest(const Fighter& to) {
    Fighter* nearest = nullptr;
    for (Fighter& one : fighters) {
      if (one.Side == to.Side || !one.Body || one.Body->Health <= 0) continue;
      auto distance = [&](const Fighter& other) { return std::abs(other.Body->Position - to.Body->Position); };
      if (!nearest || distance(one) < distance(*nearest)) nearest = &one;
    }
    return nearest;
  }

  Context context;
  std::vector<Fighter> fighters;
};

}  // namespace

void RegisterGalleryFight(Engine::ComponentClasses& classes) { classes.Add<GalleryFight>(); }
