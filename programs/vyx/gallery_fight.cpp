// Lets two rows of units march towards each other and fight, again and again, to show their bodies, attacks and health
// bars.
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
  std::vector<std::string> Units;  // The units on the left. Those on the right have the reverse order.
  std::string Folder = "Prefabs/Battle/Units/Visuals/";
  float From = 4;  // The distance from the middle at which they appear.
  FIELDS(Units, Folder, From)

  void Started() override {
    for (CombatSide side : {CombatSide::Player, CombatSide::Enemy}) {
      for (const std::string& unit : Units)
        fighters.push_back({.Unit = unit, .Side = side, .SpawnDelay = 0.2f * float(fighters.size() % Units.size())});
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
    float SpawnDelay = 0;  // Seconds until the unit appears.
    float HitDelay = 0;    // Seconds until its attack hits. 0 if it isn't attacking.
    float RestSeconds = 0;  // Seconds until it walks or attacks again. After its death: until its body is removed.
    bool IsWalking = false;
    Ref<Visual> Body;
  };

  void Live(Fighter& one, size_t row) {
    float step = Engine::Time.Step;
    if (!one.Body) {
      if ((one.SpawnDelay -= step) > 0) return;
      Spawn(one, row);
      return;
    }
    if (one.Body->Health <= 0) {
      if ((one.RestSeconds -= step) < 0) Remove(one);
      return;
    }
    if ((one.RestSeconds -= step) > 0) return;
    float forward = App::Battle::Forward(one.Side);
    Fighter* enemy = Nearest(one);
    bool isNear = enemy && std::abs(enemy->Body->Position - one.Body->Position) < 1;
    if (one.HitDelay > 0) {
      if ((one.HitDelay -= step) > 0) return;
      one.HitDelay = 0;
      one.RestSeconds = 0.6f;
      if (isNear) Hurt(*enemy, 18);
    } else if (isNear) {
      one.IsWalking = false;
      one.HitDelay = 0.25f;
      one.Body->SetAnimationState(AnimationStates::ToAttacking);
    } else {
      if (!std::exchange(one.IsWalking, true)) one.Body->SetAnimationState(AnimationStates::ToRunning);
      one.Body->Position += forward * 1.1f * step;
    }
  }

  void Spawn(Fighter& one, size_t row) {
    float depth = -0.35f * float(row % 5);
    auto object = Engine::Instantiate(Engine::World::Current().Templates.Load(Folder + one.Unit));
    one.Body = object->Get<Visual>();
    one.Body->UseHealthBar = true;
    one.Body->SortingOrder = 1000 * int(row % 5);
    for (const auto& part : object->FindAllInChildren<Engine::Renderer>(Engine::Include::Inactive)) {
      if (part->Order > CommonSpriteData::GroundOrder) part->Order += one.Body->SortingOrder;
    }
    one.Body->SetPositionY(depth);
    one.Body->Init(context);
    one.Body->Level = 3;
    one.Body->Health = one.Body->MaxHealth = 100;
    one.Body->SetTeam(one.Side);
    one.Body->Position = -App::Battle::Forward(one.Side) * (From + 0.3f * float(row));
    one.Body->OnAdd();
    one.IsWalking = false;
    one.RestSeconds = 0.35f;
  }

  void Hurt(Fighter& one, int amount) {
    one.Body->Health = std::max(one.Body->Health - amount, 0);
    one.Body->OnDamage(amount);
    if (one.Body->Health > 0) return;
    one.Body->SetAnimationState(AnimationStates::ToDying);
    one.RestSeconds = 1.4f;
  }

  void Remove(Fighter& one) {
    one.Body->Destroy();
    one.Body = nullptr;
    one.SpawnDelay = 1;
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

void RegisterGalleryFight(Engine::ComponentRegistry& classes) { classes.Add<GalleryFight>(); }
