#include "events/event_theme.h"

#include <algorithm>

#include "engine/canvas/image.h"
#include "engine/canvas/styles.h"
#include "res/resource_manager.h"
#include "ui/relative_order.h"

namespace App::Ui {

using Lib::Res::ResourceManager;
constexpr std::string_view StylePlaceholder = "event";
constexpr float DesignHeight = 1080;  // The height the templates are designed for. Tablets are taller.

static void AttachTo(const Ref<Engine::Object>& part, const Ref<Engine::Object>& parent) {
  if (!part || !parent) return;
  part->SetParent(parent, Engine::KeepTransform::Local);
  part->Get<Engine::Rectangle>()->Fill();
}

void EventTheme::Show(const std::string& skin) {
  if (!themeName.empty()) return;  // Already created. A window always shows the same event.
  ResourceManager& resources = *ResourceManager::Current();
  Ref<Engine::Object> prefab = resources.LoadPrefab("Prefabs/Ui/Events/" + skin);
  if (!prefab) prefab = resources.LoadPrefab("Prefabs/Ui/Events/AnyEvent");
  themeName = prefab->Name;
  Ref<Engine::Object> scenery = resources.Instantiate(prefab);
  AttachTo(scenery->Find("Front"), Front);
  AttachTo(scenery->Find("Back"), Back);
  if (Ref<Engine::Object> heroObject = Back->Find("Hero")) {
    hero = heroObject->Get<Engine::Rectangle>();
    heroPosition = hero->AnchoredPosition();
    heroSize = hero->SizeDelta();
  }
  scenery->Destroy();
  ApplyColors(*Owner());
}

// Sets the sorting order of the particles. It depends on the window's sorting order, which isn't known until now.
void EventTheme::Started() {
  for (const auto& particles : Owner()->FindAllInChildren<Lib::Vis::CanvasParticleSorting>(Engine::Include::Inactive))
    particles->InitSortingOrder();
}

void EventTheme::LateFrame() {
  float scale = std::max(Back->Get<Engine::Rectangle>()->Size().y / DesignHeight, 1.0f);
  if (Back->LocalScale().x == scale) return;
  Back->SetLocalScale(scale);
  PlaceHero(scale);
}

// Adapts the character to a background that is scaled up to fill a tablet:
// - The character grows with the background, but only until it reaches the left edge of the screen.
// - Its right edge doesn't move, so the character stays beside the buttons, even if it holds something in front of it.
// - Characters are only drawn from the waist up, so the lower edge stays behind the rewards, which aren't scaled.
void EventTheme::PlaceHero(float backgroundScale) {
  if (!hero) return;
  auto background = Back->Get<Engine::Rectangle>();
  float rightEdge = heroPosition.x + (heroSize.x / 2);
  float availableWidth = rightEdge + (background->Size().x / 2);  // From the left edge of the screen.
  float heroScale = std::clamp(availableWidth / heroSize.x, 1.0f, backgroundScale);
  // Scaling the background moves everything away from its pivot, which is at this position.
  float fixedX = (background->Pivot().x - 0.5f) * background->Size().x;
  float centerX = rightEdge - (heroSize.x * heroScale / 2);
  float lowerEdge = heroPosition.y + ((DesignHeight - background->Size().y) / 2);
  hero->SetAnchoredPosition({fixedX + ((centerX - fixedX) / backgroundScale), lowerEdge / backgroundScale});
  hero->SetSizeDelta(heroSize * (heroScale / backgroundScale));
}

void EventTheme::ApplyColors(Engine::Object& object) {
  for (const Ref<Engine::Image>& image : object.FindAllInChildren<Engine::Image>(Engine::Include::Inactive)) {
    const std::string& style = image->Style();
    if (!style.ends_with(StylePlaceholder)) continue;
    std::string eventStyle = style.substr(0, style.size() - StylePlaceholder.size()) + themeName;
    if (Engine::Styles::Instance().HasBoxStyle(eventStyle)) image->SetStyle(eventStyle);
  }
}

}  // namespace App::Ui
