#pragma once

#include <memory>
#include <string>

#include "motion/custom_particle_pool.h"
#include "player/main_hud_controller.h"
#include "ui_common/shop_flow.h"

// Gives all screens access to the lobby's HUD, which shows the player's coins, gems and level. Without a HUD, the
// functions that change it do nothing.
//
// Rewards fly to the HUD, and its counters go up as they arrive:
//
//   HudHelper::EnableManualScUpdate(reward, 0);  // Call this before sending the request to the server.
//   HudHelper::PlayCoinsParticles(0, position);  // Call this with the same step when the server has responded.
//
// If the player already has the reward, also pass the reward as `cost`, and the previous balance as `start`.
namespace App::Ui::HudHelper {

Ref<MainHudController> GetHud();
void OpenMainFrameContent(const std::string& contentId);  // Opens a section of the lobby, such as "Shop".
// Opens a category of the shop, such as "GemsShopCategory".
void OpenShop(const std::string& category, std::shared_ptr<NotEnoughResFlow> flow = {});

// Stops updating a counter automatically. Instead, its value goes up whenever a flying coin, gem or star arrives.
// `stepIndex` determines how many there are: 7 x stepIndex + 5 coins, or 5 x stepIndex + 5 gems. Pass the same step or
// count to the functions below that create them.
void EnableManualScUpdate(int amount, int stepIndex, int cost = 0, int start = -1);
void EnableManualHcUpdate(int amount, int stepIndex, int cost = 0, int start = -1);
void EnableManualXpUpdate(int amount, int stepCount);
void SetManualSC(bool manual);  // False resumes automatic updates.
void SetManualHC(bool manual);
void SetScValue(int amount);
void SetHcValue(int amount);

// Make coins, gems or stars fly from a position in the world to their counters. The Create functions return particles
// that start when you call Emit, or null if there is no HUD.
Ref<Vis::CustomParticlePool> CreateCoinsParticles(int step, Vector3 position, Engine::SortingLayer layer,
                                                  int sortOrder);
Ref<Vis::CustomParticlePool> CreateGemsParticles(int step, Vector3 position, Engine::SortingLayer layer, int sortOrder);
void PlayCoinsParticles(int step, Vector3 position, Engine::SortingLayer layer = Engine::SortingLayer::UI_fg,
                        int sortOrder = 32200);
void PlayGemsParticles(int step, Vector3 position, Engine::SortingLayer layer = Engine::SortingLayer::UI_fg,
                       int sortOrder = 32200);
void PlayXpParticles(int count, Vector3 position);

void PlayFlyingText(const std::string& text, Vector3 position);  // Shows text such as "+50" that rises and fades out.

}  // namespace App::Ui::HudHelper
