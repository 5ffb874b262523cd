#pragma once

#include <map>
#include <string>

#include "ui/ui_scene.h"

namespace App::Map {

// The lobby's scene: what there is to do whenever the player comes home.
class MapSceneController final : public Lib::Ui::UiSceneController {
public:
  std::map<std::string, std::string> Params;  // With "WindowToOpen" that window opens at once.
  ::Event<MapSceneController&> OnInitialize;

  void Init() override;
  void Init(const std::any& data) override;

private:
  void LockButtons();
  void CheckGdprAgreement();
};

}  // namespace App::Map
