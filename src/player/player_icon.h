#pragma once

#include <string>

#include "data/user_info.h"
#include "engine/canvas/image.h"
#include "engine/core/component_class.h"
#include "ui_common/ui_utils.h"

namespace App::Ui {

// The player's own portrait: the summoner in its current clothes or, if the player prefers, the photo from a linked
// account. Used by the template Widgets/face.
class UiPlayerIconController : public Engine::Component {
public:
  RequiredRef<Engine::Image> FacebookPortrait;
  RequiredRef<Engine::Object> SummonerPortraitContainer;
  Ref<Engine::Object> SummonerFrame;
  FIELDS(FacebookPortrait, SummonerPortraitContainer, SummonerFrame)

  void InitPlayerPortrait();
  // Stops following changes to the player's look, and ignores images that are still loading.
  void Reset();

  void Created() override { InitPlayerPortrait(); }

protected:
  void ShowLook(const Usr::Data::CustomizationConfig& look, bool isPlayer, bool canShowPhoto);

private:
  void OnVisualChanged();
  void ShowPortrait(const Usr::Data::CustomizationConfig& look, bool isPlayer);

  int lastRequest = 0;  // Identifies the last request. Results of older requests are ignored.
  UiHelper::Photo photo;
};

// Another player's portrait. In lists of players, also used for the player's own portrait.
class UiEnemyIconController final : public UiPlayerIconController {
public:
  void Init(const Usr::Data::CustomizationConfig& look);
  void Init(const std::string& bodyId);
  void Created() override {}
};

// A portrait with an arbitrary look. Never shows a photo.
class UiCustomIconController final : public UiPlayerIconController {
public:
  void Init(const Usr::Data::CustomizationConfig& look, bool isPlayer);
  void Init(const std::string& bodyId, bool isPlayer);
  void Created() override {}
};

}  // namespace App::Ui
