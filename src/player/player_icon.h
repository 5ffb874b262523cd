#pragma once

#include <string>

#include "data/user_info.h"
#include "engine/canvas/image.h"
#include "engine/core/component_class.h"
#include "ui_common/ui_utils.h"

namespace App::Ui {

// The player's own face, wherever it stands: the summoner as they are dressed now, or the photo of another account, if
// the player wants that. Widgets/face is its template.
class UiPlayerIconController : public Engine::Component {
public:
  RequiredRef<Engine::Image> FacebookPortrait;
  RequiredRef<Engine::Object> SummonerPortraitContainer;
  Ref<Engine::Object> SummonerFrame;
  FIELDS(FacebookPortrait, SummonerPortraitContainer, SummonerFrame)

  void InitPlayerPortrait();
  void Reset();  // It follows nobody any longer, and what is on its way comes to nothing.

  void Created() override { InitPlayerPortrait(); }

protected:
  void ShowLook(const Usr::Data::CustomizationConfig& look, bool isPlayer, bool withPhoto);

private:
  void OnVisualChanged();
  void ShowPortrait(const Usr::Data::CustomizationConfig& look, bool isPlayer);

  int lastRequest = 0;  // Only what was asked for last may still come.
  UiHelper::Photo photo;
};

// Somebody else's face, or the player's own in a list with others.
class UiEnemyIconController final : public UiPlayerIconController {
public:
  void Init(const Usr::Data::CustomizationConfig& look);
  void Init(const std::string& bodyId);
  void Created() override {}
};

// A face with a look that somebody may have, and never a photo.
class UiCustomIconController final : public UiPlayerIconController {
public:
  void Init(const Usr::Data::CustomizationConfig& look, bool isPlayer);
  void Init(const std::string& bodyId, bool isPlayer);
  void Created() override {}
};

}  // namespace App::Ui
