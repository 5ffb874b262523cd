// Shows the bodies, attacks and health bars of units: two rows of them repeatedly march towards each other and fight.
#include <algorithm>

#include "engine/core/random.h"
#include "figure/visual.h"
#include "gallery.h"

using namespace App::Vis;
using App::Battle::AnimationStates;
using App::Battle::CombatSide;

namespace {

// Each fighter goes through a cycle: it waits for its body, rests, walks, attacks, dies and is
// removed, then starts again. Its state isn't stored as such but follows from Body, the body's
// health and the timers, which Update checks in a fixed order.
class GalleryFight final : public Engine::Component {
public:
  std::vector<std::string> Units;  // The units on the left. The same units are on the right, in reverse order.
  std::string Folder = "Prefabs/Battle/Units/Visuals/";
  float From = 4;  // The distance from the middle at which the units appear.
  FIELDS(Units, Folder, From)

  void Started() override {
    AddRow(CombatSide::Player, Units);
    AddRow(CombatSide::Enemy, {Units.rbegin(), Units.rend()});
  }

  void Frame() override {
    // Both rows are in one list, the left one first. With 3 units, the fighters 3 to 5 are on the
    // right and get the rows 0 to 2 again. Without units the loop doesn't run, so there is no
    // division by zero.
    for (size_t i = 0; i < fighters.size(); i++) Update(fighters[i], i % Units.size());
  }

private:
  struct Fighter {
    std::string Unit;
    CombatSide Side;
    float SpawnDelay = 0;   // Seconds until the unit appears.
    float HitDelay = 0;     // Seconds until its attack hits. 0 if it isn't attacking.
    float RestSeconds = 0;  // Seconds until it walks or attacks again. After its death: until its body is removed.
    bool IsWalking = false;
    Ref<Visual> Body;
  };

  void AddRow(CombatSide side, const std::vector<std::string>& units) {
    // The units of a side appear one after another, after 0, 0.2, 0.4 seconds and so on.
    for (size_t i = 0; i < units.size(); i++)
      fighters.push_back({.Unit = units[i], .Side = side, .SpawnDelay = 0.2f * float(i)});
  }

  void Update(Fighter& fighter, size_t row) {
    float elapsed = Engine::Time.Step;
    if (!fighter.Body) {
      fighter.SpawnDelay -= elapsed;
      if (fighter.SpawnDelay <= 0) SpawnBody(fighter, row);
      return;
    }
    fighter.RestSeconds -= elapsed;
    // Must come before the check for resting, because after death RestSeconds counts the time
    // until the body is removed.
    if (fighter.Body->Health <= 0) {
      if (fighter.RestSeconds < 0) RemoveBody(fighter);
      return;
    }
    if (fighter.RestSeconds > 0) return;

    Fighter* enemy = FindNearestEnemy(fighter);
    // Is false without an enemy, so the code below may dereference enemy whenever isNear is true.
    bool isNear = enemy && std::abs(enemy->Body->Position - fighter.Body->Position) < 1;
    // An attack is under way. Whether an enemy is near is decided anew in the frame of the hit, so
    // the blow misses if nobody is in reach any more.
    if (fighter.HitDelay > 0) {
      fighter.HitDelay -= elapsed;
      if (fighter.HitDelay > 0) return;
      fighter.HitDelay = 0;
      fighter.RestSeconds = 0.6f;
      // A body with 100 health falls at the sixth hit: five hits take 90, and the sixth takes the
      // rest.
      if (isNear) DealDamage(*enemy, 18);
    } else if (isNear) {
      fighter.IsWalking = false;
      fighter.HitDelay = 0.25f;
      fighter.Body->SetAnimationState(AnimationStates::ToAttacking);
    } else {
      constexpr float speed = 1.1f;
      // Sets the state only when the walk begins, rather than in every frame.
      if (!fighter.IsWalking) fighter.Body->SetAnimationState(AnimationStates::ToRunning);
      fighter.IsWalking = true;
      fighter.Body->Position += App::Battle::Forward(fighter.Side) * speed * elapsed;
    }
  }

  void SpawnBody(Fighter& fighter, size_t row) {
    // Five depths repeat: row 7 has the same depth as row 2, -0.7, and the sorting order 2000.
    // Lower rows on the screen are drawn in front.
    float depth = -0.35f * float(row % 5);
    auto object = Engine::Instantiate(Engine::World::Current().Templates.Load(Folder + fighter.Unit));
    fighter.Body = object->Get<Visual>();
    fighter.Body->UseHealthBar = true;
    fighter.Body->SortingOrder = 1000 * int(row % 5);
    for (const auto& part : object->FindAllInChildren<Engine::Renderer>(Engine::Include::Inactive)) {
      // Moves all parts of the body by the same amount, which keeps their order among themselves.
      // Parts at or below GroundOrder keep their order and so stay beneath the bodies of every
      // row.
      if (part->Order > CommonSpriteData::GroundOrder) part->Order += fighter.Body->SortingOrder;
    }
    fighter.Body->SetPositionY(depth);
    fighter.Body->Init(context);
    fighter.Body->Level = 3;
    fighter.Body->Health = fighter.Body->MaxHealth = 100;
    fighter.Body->SetTeam(fighter.Side);
    // Each side starts behind the middle as seen in its own walking direction, and later rows
    // start further back: with From = 4, row 2 starts at a distance of 4.6.
    fighter.Body->Position = -App::Battle::Forward(fighter.Side) * (From + 0.3f * float(row));
    fighter.Body->OnAdd();
    // Makes Update start the running animation anew on the new body.
    fighter.IsWalking = false;
    fighter.RestSeconds = 0.35f;
  }

  void DealDamage(Fighter& fighter, int amount) {
    fighter.Body->Health = std::max(fighter.Body->Health - amount, 0);
    fighter.Body->OnDamage(amount);
    // Only a deadly hit goes on: it starts the dying animation and leaves the body lying for 1.4
    // seconds.
    if (fighter.Body->Health > 0) return;
    fighter.Body->SetAnimationState(AnimationStates::ToDying);
    fighter.RestSeconds = 1.4f;
  }

  void RemoveBody(Fighter& fighter) {
    fighter.Body->Destroy();
    // An empty Body sends Update back to the waiting branch, so the same unit appears again after
    // a second.
    fighter.Body = nullptr;
    fighter.SpawnDelay = 1;
  }

  // Skips fighters without a living body, so the result always has one. The pointer leads into
  // fighters, which doesn't grow after Started. At equal distances the earlier fighter wins.
  Fighter* FindNearestEnemy(const Fighter& attacker) {
    Fighter* nearest = nullptr;
    for (Fighter& enemy : fighters) {
      if (enemy.Side == attacker.Side || !enemy.Body || enemy.Body->Health <= 0) continue;
      auto distance = [&](const Fighter& other) { return std::abs(other.Body->Position - attacker.Body->Position); };
      if (!nearest || distance(enemy) < distance(*nearest)) nearest = &enemy;
    }
    return nearest;
  }

  Context context;
  std::vector<Fighter> fighters;
};

}  // namespace

void RegisterGalleryFight(Engine::ComponentRegistry& classes) { classes.Add<GalleryFight>(); }
