/*
 * Connects other screens with the lobby's HUD. The functions that change its counters look up its
 * controller again on every call, so no reference to it is kept here. For a reward, an
 * EnableManual function first tells the counter how much to expect and from how many particles.
 * Then a pool created here calls one of the controller's Bump methods as particles land, which
 * moves the counter up. Both steps must use the same particle count.
 */
#include "player/hud_helper.h"

#include "res/resource_manager.h"
#include "ui/ui_manager.h"
#include "ui_common/fly_up_and_fade.h"
#include "ui_common/ui_message_box.h"

namespace App::Ui::HudHelper {

using Lib::Ui::MainFrameController;
using Lib::Ui::UiManager;
using Vis::CustomParticlePool;

static Ref<MainFrameController> GetMainFrame() {
  Ref<UiManager> ui = UiManager::Current();
  return ui ? ui->GetController<MainFrameController>() : nullptr;
}

// Null if the manager, the frame or its HUD is missing, so callers need only one check.
Ref<MainHudController> GetHud() {
  Ref<MainFrameController> frame = GetMainFrame();
  return frame && frame->Hud ? frame->Hud->Get<MainHudController>() : nullptr;
}

void OpenMainFrameContent(const std::string& contentId) {
  if (Ref<MainFrameController> frame = GetMainFrame()) frame->SetButtonActive(contentId);
}

void OpenShop(const std::string& category, std::shared_ptr<NotEnoughResFlow> flow) {
  // Without a flow, this passes an empty std::any instead of one that holds a null pointer, so
  // has_value() tells the two cases apart.
  UiMessageBox::GoToShop(category, flow ? std::any(flow) : std::any());
}

void EnableManualScUpdate(int amount, int stepIndex, int cost, int start) {
  if (Ref<MainHudController> hud = GetHud()) hud->EnableManualSC(amount, stepIndex, cost, start);
}
void EnableManualHcUpdate(int amount, int stepIndex, int cost, int start) {
  if (Ref<MainHudController> hud = GetHud()) hud->EnableManualHC(amount, stepIndex, cost, start);
}
void EnableManualXpUpdate(int amount, int stepCount) {
  if (Ref<MainHudController> hud = GetHud()) hud->EnableManualXP(amount, stepCount);
}
// Takes effect at once. False makes RefreshHUD replace the displayed value with the balance in the
// profile, even if coins are still flying.
void SetManualSC(bool manual) {
  if (Ref<MainHudController> hud = GetHud()) hud->SetManualSC(manual);
}
void SetManualHC(bool manual) {
  if (Ref<MainHudController> hud = GetHud()) hud->SetManualHC(manual);
}
// Lasts only while the counter is manual. Otherwise, the next RefreshHUD overwrites it with the
// balance in the profile.
void SetScValue(int amount) {
  if (Ref<MainHudController> hud = GetHud()) hud->SetSoftValue(amount);
}
void SetHcValue(int amount) {
  if (Ref<MainHudController> hud = GetHud()) hud->SetHardValue(amount);
}

// Creates particles that fly to one of the HUD's counters. Returns null if there is no HUD.
template <auto Landed>
static Ref<CustomParticlePool> CreateParticles(const char* templateName, Vector3 position) {
  Ref<MainHudController> hud = GetHud();
  if (!hud) return nullptr;
  Ref<Engine::Object> prefab =
      Lib::Res::ResourceManager::Current()->LoadPrefab("Prefabs/Ui/Components/Flying/" + std::string(templateName));
  // The manager needs no check here, because GetHud has just found the HUD through it.
  Ref<CustomParticlePool> pool =
      Engine::Instantiate(prefab, UiManager::Current()->SceneCanvas->Owner())->Get<CustomParticlePool>();
  pool->OnParticleFinish.Add<Landed>(hud.Get());
  pool->Owner()->SetLocalScale({1, 1, 1});
  pool->Owner()->SetPosition(position);
  return pool;
}

// The Play functions keep no reference to their pool, so nobody else would remove it.
static constexpr bool DestroyAfterEmit = true;

// Adds `additionalCount` to the 5 particles defined by the coin and gem templates. MainHudController::EnableManualSC
// and EnableManualHC expect the same total.
static Ref<CustomParticlePool> ConfigurePool(Ref<CustomParticlePool> pool, int additionalCount,
                                             Engine::SortingLayer layer, int sortOrder) {
  // Passes on the null that CreateParticles returns without a HUD.
  if (!pool) return pool;
  pool->ParticleCount += additionalCount;
  pool->SortingLayer = layer;
  pool->SortingOrder = sortOrder;
  return pool;
}
Ref<CustomParticlePool> CreateCoinsParticles(int step, Vector3 position, Engine::SortingLayer layer, int sortOrder) {
  // For step 2, this adds 14 coins to the template's 5. The total of 19 matches the 7 x 2 + 5 that
  // EnableManualSC expects.
  return ConfigurePool(CreateParticles<&MainHudController::CoinsPanelBump>("Coins", position), 7 * step, layer,
                       sortOrder);
}
Ref<CustomParticlePool> CreateGemsParticles(int step, Vector3 position, Engine::SortingLayer layer, int sortOrder) {
  return ConfigurePool(CreateParticles<&MainHudController::GemsPanelBump>("Gems", position), 5 * step, layer,
                       sortOrder);
}
void PlayCoinsParticles(int step, Vector3 position, Engine::SortingLayer layer, int sortOrder) {
  if (auto coins = CreateCoinsParticles(step, position, layer, sortOrder)) coins->Emit(DestroyAfterEmit);
}
void PlayGemsParticles(int step, Vector3 position, Engine::SortingLayer layer, int sortOrder) {
  if (auto gems = CreateGemsParticles(step, position, layer, sortOrder)) gems->Emit(DestroyAfterEmit);
}
void PlayXpParticles(int count, Vector3 position) {
  auto stars = CreateParticles<&MainHudController::XpPanelBump>("Xp", position);
  if (!stars) return;
  // Replaces the template's count instead of adding to it, so `count` must equal the `stepCount`
  // given to EnableManualXpUpdate.
  stars->ParticleCount = count;
  stars->Radius = 1.2f;
  stars->Emit(DestroyAfterEmit);
}

void PlayFlyingText(const std::string& text, Vector3 position) {
  constexpr auto flyingText = "Prefabs/Ui/Components/Menu/FlyingText";
  Lib::Res::ResourceManager::Current()->Instantiate<FlyUpAndFade>(flyingText)->Init(text, position);
}

}  // namespace App::Ui::HudHelper
