// Shows all battle effects with their names: on a unit, on the lane, and between two units.
#include <algorithm>
#include <cstdlib>
#include <sstream>

#include "battle/effects/effect_manager.h"
#include "engine/core/input.h"
#include "engine/core/templates.h"
#include "engine/draw/camera.h"
#include "engine/draw/world_text.h"
#include "figure/context.h"
#include "figure/paths.h"
#include "figure/visual.h"
#include "gallery.h"

using namespace App;
using Battle::CombatSide;

namespace {

// Runs a slideshow of effects on three units. Every effect is started under the key "shown", so a
// single Cancel ends whatever is visible, no matter on which unit or place it runs.
class EffectBoard final : public Engine::Component {
public:
  Ref<Engine::WorldText> Label;
  Ref<Engine::Camera> Camera;
  float Seconds = 3.5f;  // How long each effect is shown.
  FIELDS(Label, Camera, Seconds)

  void Started() override {
    effects = Get<Vis::EffectManager>();
    // Must be set before the units are spawned, because SpawnUnit passes this context to their
    // Init.
    context.Effects = effects;
    for (const std::string& path : Engine::World::Current().Assets.List(Paths::EffectDir, ".json"))
      names.push_back(path.substr(path.rfind('/') + 1));
    // The stages lie side by side: this unit stands alone at -5, ground effects appear at
    // groundEffectX, and the pair for effects between two units stands at 3.6 and 5.6.
    soloUnit = SpawnUnit("Knight1", -5, CombatSide::Player);
    leftUnit = SpawnUnit("Healer1", 3.6f, CombatSide::Player);
    rightUnit = SpawnUnit("Ogre1", 5.6f, CombatSide::Enemy);
    // Requires at least one effect in the folder.
    Show(names[0]);
  }

  void Frame() override {
    elapsed += Engine::Time.Step;
    // Cancel the effect early, because some effects end with an animation.
    if (elapsed > Seconds * 0.75f) effects->Cancel("shown");
    // With the default of 3.5 seconds, the effect is cancelled after 2.625 seconds and the next
    // one follows after 3.5. A press moves on at once, or back if it is within 200 of the left
    // edge.
    if (Engine::Input.WasPressed() || (isSlideshow && elapsed > Seconds))
      ShowNeighbour(Engine::Input.WasPressed() && Engine::Input.Pointer().x < 200 ? -1 : 1);
    effects->Update();
  }

  void ShowNeighbour(int offset) {  // 1 for the next effect, -1 for the previous one.
    // Pressing also ends a close-up's standstill: from here on, the effects change by themselves
    // again.
    isSlideshow = true;
    auto count = std::ptrdiff_t(names.size());
    auto index = std::ranges::find(names, shownName) - names.begin();
    // Adding count makes the step back from the first effect wrap to the last: with 40 effects, (0
    // - 1 + 40) % 40 = 39.
    Show(names[size_t((index + offset + count) % count)]);
  }

  // An empty stage shows the effect on all three stages; "unit", "place" or "two" restricts it to
  // one.
  void Show(const std::string& name, std::string_view stage = {}) {
    effects->Cancel("shown");  // Also undoes changes to the unit, such as fighting for the other side.
    effects->ReleaseAll();
    // Removes a tint that the previous effect may have left on the bodies.
    for (const Ref<Vis::Visual>& body : {soloUnit, leftUnit, rightUnit}) body->CommonReset.SetColor({});
    shownName = Label->Value = name;
    elapsed = 0;
    // "CriticalHit+Giant_Slayer" shows both effects at once.
    std::istringstream names(name);
    for (std::string effectName; std::getline(names, effectName, '+');) StartEffect(effectName, stage);
  }

  // For recordings: shows only this effect, as a close-up.
  void ShowCloseUp(const std::string& name, const std::string& stage, float width) {
    // Stops Frame from moving on by itself. It still cancels the effect after three quarters of
    // Seconds.
    isSlideshow = false;
    // If true, the effect is on the ground, with a unit on each side of its centre.
    bool isOnGround = stage == "place";
    // For "place", the two units move to -1.4 and 0.2, on both sides of -0.6. For the other stages
    // they return to their usual positions, in case an earlier close-up had moved them.
    soloUnit->Position = isOnGround ? groundEffectX - 0.8f : -5;
    rightUnit->Position = isOnGround ? groundEffectX + 0.8f : 5.6f;
    Show(name, stage);
    float cameraX = -5;
    if (isOnGround) cameraX = groundEffectX;
    // The middle between the two units at 3.6 and 5.6.
    if (stage == "two") cameraX = 4.6f;
    Camera->Owner()->SetX(cameraX);
    // Size is half of the visible height. A width of 5 at an aspect of 2 gives 5 / 2 / 2 = 1.25,
    // so the view is 2.5 high and 5 wide.
    Camera->Size = width / 2 / Camera->Aspect();
    // Puts the lower edge of the view at 0.3 of Size below the ground, so most of the picture is
    // above it.
    Camera->Owner()->SetY(Camera->Size * 0.7f);
    Label->Owner()->SetActive(false);
  }

private:
  static constexpr float groundEffectX = -0.6f;

  void StartEffect(const std::string& name, std::string_view stage) {
    auto isShownOn = [&](std::string_view expected) { return stage.empty() || stage == expected; };
    if (isShownOn("unit")) effects->StartStatusEffect(soloUnit.Get(), name, "shown", true, nullptr);
    if (isShownOn("place")) effects->StartWorldPositionEffect({groundEffectX, 0, 0}, name, false, "shown");
    if (!isShownOn("two")) return;
    // Loaded only to read IsImpact before the effect starts, since that decides which unit carries
    // it.
    Ref<Engine::Object> effectTemplate = Engine::World::Current().Templates.Load(Paths::EffectDir + name);
    // Effects whose names start with "Hit" aren't attached to a unit: they are taken from the
    // manager, placed and run directly.
    if (!name.starts_with("Hit")) {
      bool isImpact =
          effectTemplate && effectTemplate->Get<Vis::BaseEffect>() && effectTemplate->Get<Vis::BaseEffect>()->IsImpact;
      // An impact belongs on the unit that is hit, on the right, with the left one as its partner.
      // Other effects start from the left unit. Without a template or a BaseEffect, the effect
      // counts as no impact.
      Ref<Vis::Visual> body = isImpact ? rightUnit : leftUnit;
      Ref<Vis::Visual> otherBody = isImpact ? leftUnit : rightUnit;
      effects->StartStatusEffect(body.Get(), name, "shown", true, otherBody.Get());
    } else if (Ref<Vis::BaseEffect> impact = effects->Take(name)) {
      // Centres the hit on the right unit's box. If Take returns nothing, this stage stays empty.
      impact->PlaceAt(rightUnit->Box().Center(), true);
      impact->SetOrder(0, 30000, Engine::SortingLayer::Default);
      effects->Run(*impact);
    }
  }

  Ref<Vis::Visual> SpawnUnit(const std::string& unit, float x, CombatSide side) {
    Ref<Vis::Visual> body =
        Engine::Instantiate(Engine::World::Current().Templates.Load(Paths::UnitVisualDir + unit))->Get<Vis::Visual>();
    body->Init(context);
    body->SetTeam(side);
    // Gives the units the distinct IDs 1, 2 and 3.
    body->Id = ++unitCount;
    body->Health = body->MaxHealth = 10;
    body->Position = x;
    return body;
  }

  Vis::Context context;
  Ref<Vis::EffectManager> effects;
  std::vector<std::string> names;
  std::string shownName;
  Ref<Vis::Visual> soloUnit, leftUnit, rightUnit;
  int unitCount = 0;
  float elapsed = 0;
  bool isSlideshow = true;
};

}  // namespace

std::string ShowEffectCloseUp(const std::vector<std::string>& arguments) {
  // Finds nothing in scenes without an EffectBoard, which leads to the error below.
  Ref<EffectBoard> board = Engine::World::Current().Get<EffectBoard>();
  if (!board || arguments.empty())
    throw Error("\"effect NAME [unit | place | two] [WIDTH]\" only works in the scene Gallery/Effects");
  std::string name = arguments[0];
  if (name.starts_with('"')) name.erase(0, 1);  // Scripts keep the opening quote of a quoted string.
  // Without further arguments, the effect is shown on a unit in a view that is 5 wide.
  std::string stage = arguments.size() > 1 ? arguments[1] : "unit";
  float width = arguments.size() > 2 ? std::strtof(arguments[2].c_str(), nullptr) : 5;
  board->ShowCloseUp(name, stage, width);
  return "";
}

void RegisterGalleryEffects(Engine::ComponentRegistry& classes) { classes.Add<EffectBoard>(); }
