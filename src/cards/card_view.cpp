#include "cards/card_view.h"

#include <algorithm>

#include "base/if_alive.h"
#include "base/text.h"
#include "engine/canvas/styles.h"
#include "engine/core/templates.h"
#include "engine/core/tween.h"
#include "engine/core/world.h"
#include "ui/resource_lists.h"
#include "ui/ui_manager.h"

namespace App::Ui {

using Engine::Object;
using Lib::Ui::UiManager;

constexpr int WindowOrderOffset = 200;

std::optional<RaritySettings> CardSettings::GetRaritySettings(std::string_view rarity) {
  std::string style = "card " + Extensions::ToLower(rarity);
  if (rarity.empty() || !Engine::Styles::Instance().HasBoxStyle(style)) return std::nullopt;
  const Engine::BoxStyle& block = Engine::Styles::Instance().FindBoxStyle(style);
  return RaritySettings{block.Face, block.Edge};
}

// The card itself

void CardView::Created() {
  for (OverlayDef* overlay : {&lock, &glow, &shine, &ribbon, &unlocked, &comingSoon})
    overlay->Go = (this->*overlay->Container)->Child(0);
  parts = GetAttachedObjects();
}

void CardView::SetRarity(const std::string& rarity) {
  if (!CardSettings::GetRaritySettings(rarity)) return;  // Keep the current colours.
  bool isUltimate = rarity == "Ultimate";
  FrameImg->Owner()->SetActive(!isUltimate);
  Shadow->SetActive(!isUltimate);
  UltimateFrameImg->Owner()->SetActive(isUltimate);
  UltimateShadow->SetActive(isUltimate);
  auto paint = [name = "_" + Extensions::ToLower(rarity)](const char* part, const Ref<Engine::Image>& image) {
    image->SetPicture(Engine::World::Current().Assets.Load<const Engine::Sprite>("Sprites/Cards/" + (part + name)));
  };
  paint("scene", BackgroundImg);
  paint("plate", PlateImg);
  if (!isUltimate) paint("frame", FrameImg);
}

void CardView::SetName(std::string_view name) {
  if (CardName) CardName->SetText(name);
}

void CardView::ShowLevel(bool show) {
  CardLevelGo->SetActive(show);
  CardLevel->SetEnabled(show);
}

void CardView::SetLevelText(std::string_view text) { CardLevel->SetText(text); }

void CardView::ShowEnergyEgg(bool show) {
  EnergyGo->SetActive(show);
  EnergyTxt->Owner()->SetActive(show);
}

void CardView::SetToGrayscale(bool set) {
  Engine::Mesh::MaterialRef grey = set ? UiManager::Current()->Resources->GetSharedMaterial("Cards") : nullptr;
  BackgroundImg->SetMaterial(grey);
  UnitPortraitImg->SetMaterial(grey);
}

void CardView::SetTooltip(const std::string& text) {
  if (!tooltip) tooltip = CardButton->Owner()->Add<Lib::Ui::TooltipController>();
  tooltip->SetText(text);
}

std::vector<Ref<Object>> CardView::GetAttachedObjects() const {
  std::vector<Ref<Object>> all = Owner()->Children();
  for (const Ref<Object>& one : CardButton->Owner()->Children()) all.push_back(one);
  return all;
}

// Overlays

Ref<Object> CardView::Overlay(OverlayDef& overlay) {
  if (overlay.Go) return overlay.Go;
  Ref<Object> original = UiManager::Current()->Resources->GetGameObjectRes(overlay.Template);
  if (!original) throw Error("the UI's shared objects lack \"" + std::string(overlay.Template) + "\"");
  return overlay.Go = Engine::Instantiate(original, this->*overlay.Container);
}

void CardView::Show(OverlayDef& overlay, bool show) {
  if (show) Overlay(overlay)->SetActive(true);
  else if (overlay.Go) overlay.Go->SetActive(false);
}

void CardView::DestroyOverlay(OverlayDef& overlay) {
  if (overlay.Go) overlay.Go->Destroy();
  overlay.Go = nullptr;
}

void CardView::ShowLock(bool show, bool controlEgg) {
  if (show) Show(lock, true);
  else HideLock();
  if (controlEgg) ShowEnergyEgg(!show);
  SetToGrayscale(show);
}

void CardView::HideLock() { DestroyOverlay(lock); }

void CardView::SetUnlockedText(std::string_view text) {
  Ref<Engine::Label> label = lock.Go ? lock.Go->FindInChildren<Engine::Label>(Engine::Include::Inactive) : nullptr;
  if (!label) return;
  label->SetEnabled(true);
  label->SetText(text);
}

void CardView::ShowNewRibon(bool show) { Show(ribbon, show); }

void CardView::ShowNewShineEffect(bool show) {
  Show(glow, show);
  Show(shine, show);
  ShowNewRibon(show);
}

void CardView::ShowCardEffect(bool show) {
  Show(glow, show);
  Show(shine, !show);
  ShowNewRibon(!show);
}

void CardView::ShowUnlocked(bool show) { Show(unlocked, show); }

void CardView::ShowComingSoon(bool show) {
  if (show) HideLock();
  Show(comingSoon, show);
}

// Position

void CardView::SetParent(Ref<Object> parent) {
  Owner()->SetParent(parent, Engine::KeepTransform::Local);
  if (!parent) return;
  Ref<Engine::Rectangle> own = Get<Engine::Rectangle>(), place = parent->Get<Engine::Rectangle>();
  own->SetAnchors({0.5f, 0.5f}, {0.5f, 0.5f});
  own->SetAnchoredPosition({});
  own->SetSize(Size);
  Vector2 room = place ? place->Size() : Vector2{};
  Owner()->SetLocalScale(room.x > 0 && room.y > 0 ? std::min(room.x / Size.x, room.y / Size.y) : 1);
  Owner()->SetLocalRotation(0);
  ResetTransform();
}

void CardView::ResetTransform() {
  Ref<Object> face = CardButton->Owner();
  Engine::StopTweens(*face);
  face->SetLocalPosition({});
  face->SetLocalScale(1);
  face->SetLocalRotation(0);
}

void CardView::FlyFrom(Vector3 worldPosition) {
  constexpr float time = 0.22f;
  Ref<Object> face = CardButton->Owner();
  ResetTransform();
  face->SetLocalPosition(Owner()->ToLocal(worldPosition));
  face->SetLocalScale(1.35f);
  MoveToFrontLayer();
  Engine::ScaleTo(face, {1, 1, 1}, time);
  Engine::MoveTo(face, {}, time)->With(Engine::Ease::OutBack).Then(IfAlive(this, [this] { MoveToOriginalLayer(); }));
}

void CardView::MoveToFrontLayer() {
  Ref<Engine::Canvas> around = Owner()->FindInParents<Engine::Canvas>(Engine::From::Parent);
  int behind = std::max(UiManager::Current()->WindowManager.GetLastWindowCanvasOrder(),
                        around ? around->SortingCanvas()->Order : 0);
  canvas = UiManager::InsertCanvas(*Owner());
  canvas->Order = behind + WindowOrderOffset;
  canvasRaycaster = Get<Engine::Raycaster>();
  canvasRaycaster->SetPriority(canvas->Order);
}

void CardView::MoveToOriginalLayer() {
  if (canvasRaycaster) canvasRaycaster->Destroy();
  if (canvas) canvas->Destroy();
  canvas = nullptr;
  canvasRaycaster = nullptr;
}

void CardView::Reset() {
  for (OverlayDef* overlay : {&lock, &glow, &shine, &ribbon, &unlocked, &comingSoon}) DestroyOverlay(*overlay);
  if (tooltip) tooltip->Component::Destroy();  // Destroys only the component, not the button that it belongs to.
  tooltip = nullptr;
  MoveToOriginalLayer();
  ResetTransform();
  for (const Ref<Object>& one : GetAttachedObjects()) {
    if (std::ranges::find(parts, one) == parts.end()) one->DestroyNow();
  }
  ShowEnergyEgg(true);
  SetToGrayscale(false);
  UnitPortraitImg->SetEnabled(true);
  UnitPortraitImg->Color = {};
  UnitPortraitImg->Owner()->SetLocalScale(1);
}

}  // namespace App::Ui
