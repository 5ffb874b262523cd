/*
 * Shows a card's look and the state that screens put on top of it. The card's own object holds its
 * place and scale within a parent, while the button's object, called the face here, is what moves
 * in animations. Overlays are created from templates when first needed and kept in their
 * OverlayDef until they are destroyed. Created records the children that belong to the card, and
 * Reset later uses that record to strip everything else, so that the card can be filled again.
 */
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
  // Style names are lower case, so "Ultimate" is looked up as "card ultimate". The style has to
  // exist before FindBoxStyle is called.
  if (rarity.empty() || !Engine::Styles::Instance().HasBoxStyle(style)) return std::nullopt;
  const Engine::BoxStyle& boxStyle = Engine::Styles::Instance().FindBoxStyle(style);
  return RaritySettings{boxStyle.Face, boxStyle.Edge};
}

// The card itself

void CardView::Created() {
  // If this object was cloned from another card, its containers may already have overlays.
  for (OverlayDef* overlay : {&lock, &glow, &shine, &ribbon, &unlocked, &comingSoon}) {
    const Ref<Object>& container = this->*overlay->Container;
    // Adopts an existing overlay, so that GetOverlay doesn't put a second one into the same
    // container.
    overlay->Instance = container->Child(0);
  }
  // Has to run before screens add their extras, because whatever is attached at this moment
  // survives Reset.
  originalChildren = GetAttachedObjects();
}

void CardView::SetRarity(const std::string& rarity) {
  if (!CardSettings::GetRaritySettings(rarity)) return;  // Unknown rarity: keep the current colours.
  bool isUltimate = rarity == "Ultimate";
  // Sets both pairs of frame and shadow each time, since a card can be filled again with another
  // rarity.
  FrameImg->Owner()->SetActive(!isUltimate);
  Shadow->SetActive(!isUltimate);
  UltimateFrameImg->Owner()->SetActive(isUltimate);
  UltimateShadow->SetActive(isUltimate);
  auto setSprite = [suffix = "_" + Extensions::ToLower(rarity)](const char* part, const Ref<Engine::Image>& image) {
    // For the rarity "Rare", the part "plate" gives "Sprites/Cards/plate_rare".
    image->SetSprite(Engine::World::Current().Assets.Load<const Engine::Sprite>("Sprites/Cards/" + (part + suffix)));
  };
  setSprite("scene", BackgroundImg);
  setSprite("plate", PlateImg);
  if (!isUltimate) setSprite("frame", FrameImg);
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

void CardView::ShowShieldWall(bool show) {
  if (ShieldWall) ShieldWall->SetActive(show);
}

void CardView::SetToGrayscale(bool isGray) {
  // Null takes the grey material away again. Only the background and the portrait change; the
  // frame, the plate and the texts keep their colours.
  Engine::Mesh::MaterialRef grayMaterial =
      isGray ? UiManager::Current()->Resources->GetSharedMaterial("Cards") : nullptr;
  BackgroundImg->SetMaterial(grayMaterial);
  UnitPortraitImg->SetMaterial(grayMaterial);
}

void CardView::SetTooltip(const std::string& text) {
  // One tooltip is kept and gets new text on later calls. Reset clears the reference, so the next
  // call adds a new one.
  if (!tooltip) tooltip = CardButton->Owner()->Add<Lib::Ui::TooltipController>();
  tooltip->SetText(text);
}

std::vector<Ref<Object>> CardView::GetAttachedObjects() const {
  std::vector<Ref<Object>> objects = Owner()->Children();
  for (const Ref<Object>& child : CardButton->Owner()->Children()) objects.push_back(child);
  return objects;
}

// Overlays

Ref<Object> CardView::GetOverlay(OverlayDef& overlay) {
  if (overlay.Instance) return overlay.Instance;
  Ref<Object> prefab = UiManager::Current()->Resources->GetGameObjectRes(overlay.Template);
  // Throws instead of returning null, because ShowOverlay uses the result without a check.
  if (!prefab) throw Error("Prefabs/Ui/UiResources has no object \"" + std::string(overlay.Template) + "\"");
  overlay.Instance = Engine::Instantiate(prefab, this->*overlay.Container);
  return overlay.Instance;
}

void CardView::ShowOverlay(OverlayDef& overlay, bool show) {
  // Hiding an overlay that was never shown does nothing, which avoids creating an object just to
  // hide it.
  if (show) GetOverlay(overlay)->SetActive(true);
  else if (overlay.Instance) overlay.Instance->SetActive(false);
}

void CardView::DestroyOverlay(OverlayDef& overlay) {
  if (overlay.Instance) overlay.Instance->Destroy();
  // Clearing the reference makes GetOverlay create a fresh overlay next time.
  overlay.Instance = nullptr;
}

void CardView::ShowLock(bool show, bool controlEgg) {
  // Unlocking destroys the lock instead of hiding it, so a text from SetUnlockedText is lost and
  // has to be set again after the next lock.
  if (show) ShowOverlay(lock, true);
  else HideLock();
  if (controlEgg) ShowEnergyEgg(!show);  // The egg shows the card's energy cost.
  SetToGrayscale(show);
}

void CardView::HideLock() { DestroyOverlay(lock); }

void CardView::SetUnlockedText(std::string_view text) {
  Ref<Engine::Label> label =
      lock.Instance ? lock.Instance->FindInChildren<Engine::Label>(Engine::Include::Inactive) : nullptr;
  if (!label) return;
  label->SetEnabled(true);
  label->SetText(text);
}

void CardView::ShowNewRibon(bool show) { ShowOverlay(ribbon, show); }

void CardView::ShowNewShineEffect(bool show) {
  ShowOverlay(glow, show);
  ShowOverlay(shine, show);
  ShowNewRibon(show);
}

void CardView::ShowCardEffect(bool show) {
  ShowOverlay(glow, show);
  ShowOverlay(shine, !show);
  ShowNewRibon(!show);
}

void CardView::ShowUnlocked(bool show) { ShowOverlay(unlocked, show); }

void CardView::ShowComingSoon(bool show) {
  // Removes the lock so that the two overlays don't cover each other. Passing false later doesn't
  // bring it back.
  if (show) HideLock();
  ShowOverlay(comingSoon, show);
}

// Position

void CardView::SetParent(Ref<Object> parent) {
  Owner()->SetParent(parent, Engine::KeepTransform::Local);
  if (!parent) return;
  Ref<Engine::Rectangle> rectangle = Get<Engine::Rectangle>(), parentRectangle = parent->Get<Engine::Rectangle>();
  rectangle->SetAnchors({0.5f, 0.5f}, {0.5f, 0.5f});
  rectangle->SetAnchoredPosition({});
  rectangle->SetSize(Size);
  Vector2 available = parentRectangle ? parentRectangle->Size() : Vector2{};
  bool hasSize = available.x > 0 && available.y > 0;
  // The smaller ratio fits the whole card without distorting it: in a parent of 95 x 262, the
  // ratios are 0.5 and 1, so the card is drawn at 95 x 131. A parent without a size would give a
  // scale of 0, so 1 is used.
  Owner()->SetLocalScale(hasSize ? std::min(available.x / Size.x, available.y / Size.y) : 1);
  Owner()->SetLocalRotation(0);
  ResetTransform();
}

void CardView::ResetTransform() {
  Ref<Object> face = CardButton->Owner();
  // Comes first, since a tween that is still running would overwrite the values set below.
  Engine::StopTweens(*face);
  face->SetLocalPosition({});
  face->SetLocalScale(1);
  face->SetLocalRotation(0);
}

void CardView::FlyFrom(Vector3 worldPosition) {
  constexpr float duration = 0.22f, startScale = 1.35f;
  Ref<Object> face = CardButton->Owner();
  ResetTransform();
  // The card must already be in its new place, because the start is converted to its local
  // coordinates and the flight ends at their origin.
  face->SetLocalPosition(Owner()->ToLocal(worldPosition));
  face->SetLocalScale(startScale);
  MoveToFrontLayer();
  Engine::ScaleTo(face, {1, 1, 1}, duration);
  // OutBack overshoots the target slightly before settling. The card may be destroyed during the
  // flight, so the callback is guarded by IfAlive.
  Engine::MoveTo(face, {}, duration)->With(Engine::Ease::OutBack).Then(IfAlive(this, [this] {
    MoveToOriginalLayer();
  }));
}

void CardView::MoveToFrontLayer() {
  Ref<Engine::Canvas> parentCanvas = Owner()->FindInParents<Engine::Canvas>(Engine::From::Parent);
  // The card's parent may itself be above the last window, so the higher order counts: with 300
  // and 450, the card gets 450 + 200 = 650.
  int topOrder = std::max(UiManager::Current()->WindowManager.GetLastWindowCanvasOrder(),
                          parentCanvas ? parentCanvas->SortingCanvas()->Order : 0);
  canvas = UiManager::InsertCanvas(*Owner());
  canvas->Order = topOrder + WindowOrderOffset;
  canvasRaycaster = Get<Engine::Raycaster>();
  // Touches follow the same order as drawing, so the raised card also receives input first.
  canvasRaycaster->SetPriority(canvas->Order);
}

void CardView::MoveToOriginalLayer() {
  // Both references may be null, so this can be called for a card that was never raised, as Reset
  // does.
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
  // GetAttachedObjects returns a separate list, so destroying children doesn't disturb the loop.
  for (const Ref<Object>& object : GetAttachedObjects()) {
    if (std::ranges::find(originalChildren, object) == originalChildren.end()) object->DestroyNow();
  }
  // Undoes what ShowLock changed besides the lock. The rarity, name and level stay as they are
  // until the card is filled again.
  ShowEnergyEgg(true);
  SetToGrayscale(false);
  UnitPortraitImg->SetEnabled(true);
  UnitPortraitImg->Color = {};  // White, which doesn't tint the image.
  UnitPortraitImg->Owner()->SetLocalScale(1);
}

}  // namespace App::Ui
