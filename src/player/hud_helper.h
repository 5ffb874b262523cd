#pragma once

#include <memory>
#include <string>

#include "motion/custom_particle_pool.h"
#include "player/main_hud_controller.h"
#include "ui_common/shop_flow.h"

// How every screen of the lobby reaches the strip with coins, gems and level. Where there is no such strip, it does
// nothing.
//
// So that a counter waits for what flies to it:
//   HudHelper::EnableManualScUpdate(reward, 0);                // Before the server is asked...
//   HudHelper::PlayCoinsParticles(0, place);   // ... and when it has answered, with the same step.
// Who learns of a reward only when the player has it already passes the reward as cost, and the balance before as
// start.
namespace App::Ui::HudHelper {

Ref<MainHudController> GetHud();
void OpenMainFrameContent(const std::string& contentId);  // As if its button was pressed: "Shop".
void OpenShop(const std::string& category, std::shared_ptr<NotEnoughResFlow> flow = {});  // "GemsShopCategory".

// A counter goes up by itself no longer, but in 7 x step + 5 bumps (5 x step + 5 for gems), as many as particles fly.
void EnableManualScUpdate(int amount, int stepIndex, int cost = 0, int start = -1);
void EnableManualHcUpdate(int amount, int stepIndex, int cost = 0, int start = -1);
void EnableManualXpUpdate(int amount, int stepCount);
void SetManualSC(bool manual);  // False lets it go.
void SetManualHC(bool manual);
void SetScValue(int amount);
void SetHcValue(int amount);

// Coins, gems and stars fly from a place in the world to their counters. Without a strip there is none.
Ref<Vis::CustomParticlePool> CreateCoinsParticles(int step, Vector3 position, Engine::SortingLayer layer,
                                                  int sortOrder);
Ref<Vis::CustomParticlePool> CreateGemsParticles(int step, Vector3 position, Engine::SortingLayer layer, int sortOrder);
void PlayCoinsParticles(int step, Vector3 position, Engine::SortingLayer layer = Engine::SortingLayer::UI_fg,
                        int sortOrder = 32200);
void PlayGemsParticles(int step, Vector3 position, Engine::SortingLayer layer = Engine::SortingLayer::UI_fg,
                       int sortOrder = 32200);
void PlayXpParticles(int count, Vector3 position);

void PlayFlyingText(const std::string& text, Vector3 position);  // "+50" rises and fades.

}  // namespace App::Ui::HudHelper
