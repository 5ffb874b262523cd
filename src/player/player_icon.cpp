/*
 * Shows a portrait either as a photo or as a summoner object. ShowLook chooses between them, and
 * ShowPortrait reuses or loads the summoner. Both kinds load asynchronously, so each request gets
 * a number from `lastRequest`, and a result counts only if its number is still the latest. The
 * player's own icon repeats this whenever the player's look changes, while the other two classes
 * show the look they are given once per Init.
 */
#include "player/player_icon.h"

#include "base/if_alive.h"
#include "data/user.h"
#include "engine/core/coroutine.h"
#include "engine/system/settings.h"
#include "player/custom_summoner_icon.h"
#include "res/async_resource_factory.h"
#include "ui/game.h"
#include "ui/options.h"
#include "ui/ui_manager.h"
#include "ui_common/ui_utils.h"

namespace App::Ui {

using Lib::Ui::UiManager;
using Usr::Data::CustomizationConfig;

void UiPlayerIconController::Reset() {
  lastRequest++;  // Portraits and photos that are still loading won't be shown.
  if (Usr::User* player = Game().User.Get())
    player->Events.OnVisualChanged.Remove<&UiPlayerIconController::OnVisualChanged>(this);
}

void UiPlayerIconController::InitPlayerPortrait() {
  // Removes the subscription from an earlier call, so that calling this again doesn't register the
  // handler twice.
  Reset();
  Usr::User* player = Game().User.Get();
  if (!player) return;  // There is no player in the gallery (scenes for developers).
  player->Events.OnVisualChanged.Add<&UiPlayerIconController::OnVisualChanged>(this);
  // The event only reports later changes, so the current look must be shown here.
  OnVisualChanged();
}

void UiPlayerIconController::OnVisualChanged() {
  const Lib::Ui::UiContext& context = Game();
  constexpr bool isPlayer = true;
  ShowLook(Player().Profile.Customization, isPlayer, context.DataSaver->GetBool(Options::UseFacebookPhoto));
}

void UiPlayerIconController::ShowLook(const CustomizationConfig& look, bool isPlayer, bool canShowPhoto) {
  // Counts up even if no photo is needed. If request 3 is loading a photo when request 4 shows the
  // summoner, the photo arrives with 3, which differs from 4, and can't cover the summoner.
  int request = ++lastRequest;
  if (!canShowPhoto || look.ProfilePhotoUrl.empty()) return ShowPortrait(look, isPlayer);
  auto onLoaded = IfAlive(this, [this, look, isPlayer, request](UiHelper::Photo newPhoto) {
    if (request != lastRequest) return;
    if (!newPhoto) return ShowPortrait(look, isPlayer);
    // The image gets a plain pointer, so this field holds on to the photo.
    photo = newPhoto;
    SummonerPortraitContainer->SetActive(false);
    if (SummonerFrame) SummonerFrame->SetActive(false);
    FacebookPortrait->Owner()->SetActive(true);
    FacebookPortrait->SetSprite(photo.get());
  });
  Engine::Run(UiManager::Current(), UiHelper::GetProfilePhoto(look.ProfilePhotoUrl, onLoaded));
}

void UiPlayerIconController::ShowPortrait(const CustomizationConfig& look, bool isPlayer) {
  SummonerPortraitContainer->SetActive(true);
  if (SummonerFrame) SummonerFrame->SetActive(true);
  FacebookPortrait->Owner()->SetActive(false);

  auto applyLook = [look, isPlayer](const Ref<Engine::Object>& portrait) {
    Ref<CustomSummonerIcon> icon = portrait ? portrait->Get<CustomSummonerIcon>() : nullptr;
    if (!icon) return;  // This portrait's clothes can't be changed.
    icon->IsPlayerIcon = isPlayer;
    icon->Refresh(look.BodyId, look.SpriteOptions);
  };
  Ref<Engine::Object> currentPortrait = SummonerPortraitContainer->Child(0);
  // Portraits are recognized by their object's name. With the same body, only the clothes change,
  // and nothing has to be loaded.
  if (currentPortrait && currentPortrait->Name == look.BodyId) return applyLook(currentPortrait);
  if (currentPortrait) currentPortrait->Destroy();
  auto onLoaded = [self = Ref<UiPlayerIconController>(this), applyLook,
                   request = lastRequest](Ref<Engine::Object> portrait) {
    // An outdated portrait is already an object in the scene, so it must be destroyed, even if
    // this icon no longer exists. Otherwise, it could stay beside the newer one.
    if (self && request == self->lastRequest) applyLook(portrait);
    else if (portrait) portrait->Destroy();
  };
  Game().AsyncFactory->CreateSummonerPortrait(SummonerPortraitContainer, isPlayer, look.BodyId, onLoaded);
}

void UiEnemyIconController::Init(const CustomizationConfig& look) {
  Reset();
  // Options::UseFacebookPhoto isn't consulted, because it only concerns the player's own icon.
  constexpr bool isPlayer = false, canShowPhoto = true;
  ShowLook(look, isPlayer, canShowPhoto);
}
void UiEnemyIconController::Init(const std::string& bodyId) { Init(CustomizationConfig{.BodyId = bodyId}); }

void UiCustomIconController::Init(const CustomizationConfig& look, bool isPlayer) {
  Reset();
  constexpr bool canShowPhoto = false;
  ShowLook(look, isPlayer, canShowPhoto);
}
void UiCustomIconController::Init(const std::string& bodyId, bool isPlayer) {
  Init(CustomizationConfig{.BodyId = bodyId}, isPlayer);
}

}  // namespace App::Ui
