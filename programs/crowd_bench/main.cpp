// Measures what a crowd of units and effects costs per frame. See `crowd_bench --help`.

#include <algorithm>
#include <cstdio>
#include <vector>

#include "../../tests/allocations.h"
#include "../bench_arguments.h"
#include "battle/effects/effect_manager.h"
#include "battle/effects/register.h"
#include "engine/draw/camera.h"
#include "engine/draw/graphics.h"
#include "engine/draw/particles.h"
#include "engine/draw/scene_renderer.h"
#include "engine/host/host.h"
#include "engine/system/program_folder.h"
#include "engine/system/thread_cpu_time.h"
#include "figure/register.h"
#include "figure/visual.h"
#include "motion/register.h"

using namespace Engine;
using namespace App::Vis;
using App::Battle::AnimationStates;
using App::Battle::CombatSide;

namespace {

// Sets up a headless host with a crowd of 60 units and measures the same crowd twice, first alone
// and then with 100 status effects on top. In every frame, the units are changed as a battle would
// change them, the effects are updated, and the host runs one frame. The cost is the main thread's
// CPU time minus the time spent in the graphics driver. Units and effects carry over between the
// measurements, so the effects must not be added before the first one is done.
constexpr const char* help = R"(Usage: crowd_bench [SCREENSHOT.png]

Measures how much time of the main thread a crowd of units takes in each frame. Rendering isn't counted. If you pass a
file name, the last frame is saved there.

It prints a line for each of two measurements, over 400 frames each:

  60 units in battle  Units of 16 kinds walk, attack, get hit and are healed. Each has a health bar and two statuses.
                      The goal is 0.5 ms per frame and no allocations.
  with 100 effects    The same units with 100 statuses and auras, which emit about a thousand particles. The goal is 1.5
                      ms per frame.

What a line contains:

  effects, particles, drawn  How many effects were active, how many particles they had, and how many objects were drawn.
  ms per frame               The median. "best" is the time of the fastest frames, and "worst" that of the slowest.
  allocations                Memory allocations per frame.
)";

// CreateUnits picks from this list with i % 16, so that number has to change along with the list.
constexpr const char* unitNames[] = {"Archer1", "Blacksmith1", "Ogre1",   "Wolf1",  "Peasant1", "Dragon1",
                                     "Golem1",  "Crab1",       "Knight1", "Ghoul1", "Genie1",   "King1",
                                     "Mage1",   "Parrot1",     "Troll1",  "Zombie1"};

// The icons get no position of their own, so both sit at the same point of the unit.
void AddStatusIcons(Visual& unit, const Ref<Sprite>& sprite) {
  for (int status = 0; status < 2; ++status) {
    auto icon = Object::New("Status", unit.Poi("statusIcon"))->Add<SpriteRenderer>();
    icon->Sprite = sprite;
    icon->Size = {0.25f, 0.25f};
    icon->Layer = SortingLayer::AboveUnits;
  }
}

// Creates 60 units in 12 rows.
std::vector<Ref<Visual>> CreateUnits(World& world, Context& context) {
  constexpr int rows = 12;
  Ref<Object> camera = Object::New("Camera");
  camera->SetPosition({0, 1, -10});
  camera->Add<Camera>()->Size = 4.5f;
  Ref<Sprite> statusSprite = world.Assets.Load<Sprite>("Sprites/Battle/Perk");
  std::vector<Ref<Visual>> units;
  // Counts the units that were created, not the attempts. A name whose template is not found is
  // skipped, and the next name takes its place, so there are still 60 units.
  for (int i = 0; units.size() < 60; ++i) {
    Ref<Object> prefab = world.Templates.Load(std::string("Prefabs/Battle/Units/Visuals/") + unitNames[i % 16]);
    if (!prefab) continue;
    auto unit = Instantiate(prefab)->Get<Visual>();
    // Fills one column after the other, from the top row down: unit 14 gets row 2 of column 1. The
    // 60 units make five columns.
    int row = int(units.size()) % rows, column = int(units.size()) / rows;
    // Rows further down have higher orders and cover the ones above them. The step of 1000 leaves
    // room for the orders of a unit's own parts.
    unit->SortingOrder = row * 1000;
    for (const auto& part : unit->Owner()->FindAllInChildren<Renderer>(Include::Inactive)) {
      // Shadows stay on the ground, below the units of all rows.
      if (part->Order > CommonSpriteData::GroundOrder) part->Order += unit->SortingOrder;
    }
    unit->UseHealthBar = true;
    unit->SetPositionY(1.2f - float(row) * 0.2f);
    unit->Init(context);
    // The list of names has an even length, so a kind is always on the same side: Archer1 at index
    // 0 belongs to the player, Blacksmith1 at index 1 to the enemy.
    unit->SetTeam(i % 2 ? CombatSide::Enemy : CombatSide::Player);
    unit->Health = unit->MaxHealth = 100;
    // Shifts the rows against each other in a pattern of three, so that units don't stand exactly
    // below one another. Unit 14, in column 1 and row 2, gets 2.6 - 5.2 + 0.6 = -2.0.
    unit->Position = float(column) * 2.6f - 5.2f + float(row % 3) * 0.3f;
    unit->OnAdd();
    AddStatusIcons(*unit, statusSprite);
    units.push_back(unit);
  }
  return units;
}

// Updates the units as in a real battle: their positions every frame, and their states and health now and then.
void UpdateUnits(std::vector<Ref<Visual>>& units, int frame) {
  for (size_t i = 0; i < units.size(); ++i) {
    Visual& unit = *units[i];
    float direction = frame % 80 < 40 ? 1.f : -1.f;  // Back and forth, so that the units stay on the screen.
    unit.Position += App::Battle::Forward(unit.Side) * 0.003f * direction;
    // Because 7 and 40 have no common factor, 40 successive units have 40 different phases, and
    // with 60 units, one or two reach a given phase in each frame. Unit 0 attacks in frame 0, and
    // unit 1 in frame 33, since 33 + 7 = 40.
    int phase = (frame + int(i) * 7) % 40;  // Different for neighbouring units, as in a real battle.
    if (phase == 0) unit.SetAnimationState(AnimationStates::ToAttacking);
    if (phase == 20) unit.SetAnimationState(AnimationStates::ToRunning);
    // Each hit is made up for by the healing at phase 30, so health swings between 85 and 100
    // however long this runs. A unit that is healed before its first hit stays at 100.
    if (phase == 8) {
      unit.Health = std::max(unit.Health - 15, 10);
      unit.OnDamage(15);
    }
    if (phase == 30) {
      unit.Health = std::min(unit.Health + 15, 100);
      unit.OnHealed();
    }
  }
}

// Adds as many status and aura effects as there are in a busy battle.
void AddStatusEffects(const std::vector<Ref<Visual>>& units, EffectManager& effects) {
  constexpr const char* effectNames[] = {"Poison",      "Berserk", "CastHaste", "Enraged",      "FireAura",
                                         "HealingAura", "Slowed",  "Stunned",   "ChillingAura", "Decay"};
  for (size_t i = 0; i < 100; ++i) {
    size_t round = i / units.size();  // Some units get a second effect, which has to differ from the first one.
    // With 60 units, effect 60 goes to unit 0 again. Its name has the index (60 + 1) % 10 = 1,
    // "Berserk", while the unit's first effect had index 0, "Poison". Without the round, both
    // would be "Poison".
    effects.StartStatusEffect(units[i % units.size()].Get(), effectNames[(i + round) % std::size(effectNames)],
                              /*id*/ std::to_string(i), /*stopOnVisualDamage*/ true, /*other*/ nullptr);
  }
}

int CountParticles(World& world) {
  int count = 0;
  for (const Ref<ParticleSystem>& system : world.GetAll<ParticleSystem>()) count += system->Count();
  return count;
}

void Measure(const char* name, Host& host, std::vector<Ref<Visual>>& units, EffectManager& effects) {
  Graphics& graphics = *SceneRenderer::Current()->Graphics;
  constexpr int frames = 400, warmUp = 200;
  std::vector<double> times;
  // Reserved up front, so that storing the times doesn't allocate while allocations are being
  // counted.
  times.reserve(frames);
  size_t allocationsBefore = 0;
  for (int frame = 0; frame < warmUp + frames; ++frame) {
    // The first 200 frames only warm up. Neither their allocations nor their times are included.
    if (frame == warmUp) allocationsBefore = allocations;
    double driverStart = graphics.DriverSeconds;
    double start = ThreadCpuTime();
    UpdateUnits(units, frame);
    effects.Update();
    host.RunFrames(1);
    double cpuSeconds = ThreadCpuTime() - start;
    double drawingSeconds = graphics.DriverSeconds - driverStart;  // Not counted: it depends on the graphics driver.
    if (frame >= warmUp) times.push_back((cpuSeconds - drawingSeconds) * 1000);
  }
  // Read before sorting and printing, so that only the frames themselves are counted.
  size_t allocationCount = allocations - allocationsBefore;
  // Once sorted, an index is a rank. Of 400 times, index 200 is the median, index 20 leaves out
  // the 20 fastest frames, and index 396 leaves out the three slowest.
  std::sort(times.begin(), times.end());
  std::printf("%s: %d effects, %d particles, %d drawn, %.3f ms per frame (best %.3f, worst %.3f), %.2f allocations\n",
              name, effects.RunningCount(), CountParticles(host.World), SceneRenderer::Current()->DrawnCount,
              // The median, and the extremes without a few outliers.
              times[frames / 2], times[frames / 20], times[frames - 4], double(allocationCount) / frames);
}

}  // namespace

int main(int count, char** arguments) {
  const char* screenshotPath = ParseScreenshotPath(count, arguments, help);
  HostOptions options;
  options.IsHeadless = true;
  options.Content = ContentFolders();
  // Declared before the units and the effects, so it is destroyed after them. They live in its
  // world.
  Host host(options);
  App::RegisterMotion(host.World);
  App::RegisterFigure(host.World);
  App::RegisterBattleEffects(host.World);
  Context context;
  std::vector<Ref<Visual>> units = CreateUnits(host.World, context);
  Ref<EffectManager> effects = Object::New("Effects")->Add<EffectManager>();
  // Set before both measurements, so that their results can be compared.
  SceneRenderer::Current()->ShouldPaintScreen = true;
  Measure("60 units in battle", host, units, *effects);
  AddStatusEffects(units, *effects);
  Measure("with 100 effects", host, units, *effects);
  if (screenshotPath) host.SaveScreenshot(screenshotPath);
}
