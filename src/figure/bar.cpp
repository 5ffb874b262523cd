#include "figure/bar.h"

#include <algorithm>
#include <cmath>

#include "engine/core/frame_time.h"
#include "engine/core/world.h"
#include "figure/defs.h"

namespace App::Vis {

using namespace Engine;

namespace {

constexpr double spawnShowDelay = 0.7, spawnHideDelay = 3, permanentShowDelay = 1, hideDelay = 1;  // In seconds.

}  // namespace

bool Bar::Add(Visual& visual) {
  Ref<Bar> bar = visual.GetAddon<Bar>();
  Ref<Object> attachmentPoint = visual.Poi(Defs::Poi::Bar);
  if (!visual.UseHealthBar || !attachmentPoint) {
    if (bar) bar->Hide();
    return false;
  }
  bool isNew = !bar;
  if (isNew) {
    bar = Instantiate(World::Current().Templates.Load("Prefabs/Battle/Bar"), attachmentPoint)->Get<Bar>();
    bar->visual = &visual;
    visual.InsertAddon(bar);
    bar->statusIcons = visual.Poi(Defs::Poi::StatusIcon);
    if (bar->statusIcons) bar->iconHeight = bar->statusIcons->LocalPosition().y;
  }
  bar->Reset();
  return isNew;
}

void Bar::Hide(Visual& visual) {
  if (Ref<Bar> bar = visual.GetAddon<Bar>()) bar->Hide();
}

void Bar::Created() {
  for (const Ref<Renderer>& renderer : Owner()->FindAllInChildren<Renderer>(Include::Inactive))
    originalOrders.emplace_back(renderer, renderer->Order);
}

void Bar::Reset() {
  for (auto& [renderer, order] : originalOrders) renderer->Order = visual->SortingOrder + order;
  HideImmediately();
  Height = 0;
  showAt = now + (visual->PermanentBar ? permanentShowDelay : spawnShowDelay);
  if (!visual->PermanentBar) spawnHideAt = now + spawnHideDelay;
  InitBar();
}

void Bar::Show() {
  if (visual->IsDead() && visual->Health > 0) return;  // The unit is only dying because its side has lost.
  shouldBeOpen = true;
  showAt = 0;
  UpdateColors();
  Level->Value = std::to_string(visual->Level);
}

void Bar::UpdateColors() {
  side = visual->ColorSide();
  bool isOwn = side == Battle::CombatSide::Player;
  Fill->FindInChildren<SpriteRenderer>(Include::Inactive)->Color = isOwn ? PlayerColor : EnemyColor;
  LevelFrame->Color = isOwn ? PlayerDarkerColor : EnemyDarkerColor;
}

void Bar::Hide() {
  shouldBeOpen = false;
  showAt = hideAt = spawnHideAt = 0;
}

void Bar::HideImmediately() {
  Hide();
  openness = rise = targetRise = 0;
  if (statusIcons) statusIcons->SetLocalY(iconHeight);
  Content->SetActive(false);
}

// Returns true if the scheduled time `moment` has been reached, and resets it to 0 so that it triggers only once.
bool Bar::ResetIfReached(double& moment) const {
  if (moment == 0 || now < moment) return false;
  moment = 0;
  return true;
}

// Returns true if a dead unit is no longer visible, for example because it has blown itself up.
static bool HasVanished(const Visual& visual) {
  const auto& sprites = visual.CommonReset.Sprites;
  return visual.IsDead() && !sprites.empty() && sprites[0].Renderer && sprites[0].Renderer->Color.a == 0;
}

float Bar::Health() const {
  return visual->MaxHealth >= 1 ? std::clamp(float(visual->Health) / float(visual->MaxHealth), 0.f, 1.f) : 1;
}

void Bar::InitBar() {
  fill = trail = Health();
  isChanging = false;
}

void Bar::OnDamage() {
  if (Health() < fill || isHealing) StartChange(false);
}

void Bar::OnHealed() {
  if (Health() > fill) StartChange(true);
}

// Starts to animate a change in health. After damage, the filled part shrinks immediately and the trail follows slowly.
// After healing, the trail grows immediately and the filled part follows slowly.
void Bar::StartChange(bool healing) {
  isHealing = healing;
  if (healing) {
    trail = Health();
  } else {
    fill = Health();
    trail = std::max(trail, fill);
  }
  Trail->FindInChildren<SpriteRenderer>(Include::Inactive)->Color = healing ? HealColor : DamageColor;
  isChanging = true;
  hideAt = 0;
  bump = 1;
  Show();
}

void Bar::LateFrame() {
  float step = visual->Step();
  now += step;
  if (visual->ColorSide() != side) UpdateColors();
  if (ResetIfReached(showAt)) Show();
  if (ResetIfReached(spawnHideAt) || ResetIfReached(hideAt) || HasVanished(*visual)) Hide();
  UpdateRise(step);
  UpdateWidths(step);  // Needed even while the bar is hidden. Otherwise, the next hit would show old damage again.
  if (!shouldBeOpen && openness == 0) return;

  constexpr int bumpSpeed = 6, openingSpeed = 8;  // Change per second.
  bump = std::max(bump - bumpSpeed * step, 0.f);
  openness = std::clamp(openness + (shouldBeOpen ? openingSpeed : -openingSpeed) * step, 0.f, 1.f);
  Content->SetActive(openness > 0);
  Fill->SetLocalScale({fill, 1, 1});
  Trail->SetLocalScale({trail, 1, 1});
  UpdateTransform();
}

void Bar::UpdateWidths(float step) {
  // Health can also drop without a call to OnDamage. Never show more health than the unit has left, except for damage
  // that is still fading out.
  fill = std::min(fill, Health());
  if (!isChanging || isHealing) trail = std::min(trail, Health());
  if (!isChanging) return;
  // The bar grows or shrinks by its full width per second.
  if (isHealing) fill = std::min(fill + step, trail);
  else trail = std::max(trail - step, fill);
  if (fill != trail) return;
  isChanging = false;
  if (fill == 0) hideAt = now;
  else if (!visual->PermanentBar) hideAt = now + hideDelay;
}

// Keeps the bar upright, unmirrored and at the same size, regardless of the unit's scale and rotation.
void Bar::UpdateTransform() {
  Vector3 parentScale = Owner()->Parent()->Scale();
  if (parentScale.x == 0 || parentScale.y == 0) return;
  float size = 1 + 0.15f * bump;
  Owner()->SetLocalScale({size / parentScale.x, size * openness / parentScale.y, 1});
  Owner()->SetRotation(0);
  Vector2 restingPosition = RestingPosition();
  Vector3 position = {restingPosition.x, restingPosition.y + rise, Owner()->Parent()->Position().z};
  if (Owner()->Position() != position) Owner()->SetPosition(position);
}

Vector2 Bar::RestingPosition() const {
  Vector2 position = Owner()->Parent()->Position().xy();
  if (Height > 0) position.y = std::min(position.y, visual->Owner()->Position().y + Height);
  return position;
}

void Bar::UpdateRise(float step) {
  constexpr float speed = 0.8f;
  if (rise == targetRise) return;
  rise += std::clamp(targetRise - rise, -speed * step, speed * step);
  float scale = visual->Owner()->LocalScale().y;
  if (statusIcons && scale != 0) statusIcons->SetLocalY(iconHeight + rise / scale);
}

}  // namespace App::Vis
