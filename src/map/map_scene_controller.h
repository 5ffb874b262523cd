#pragma once

#include <map>
#include <string>

#include "ui/ui_scene.h"

namespace App::Map {

// The lobby scene. Init runs whenever the player enters the lobby. Among other things, it checks the inbox.
class MapSceneController final : public Lib::Ui::UiSceneController {
public:
  // Parameters for the lobby, such as "WindowToOpen" with the name of a window.
  std::map<std::string, std::string> Params;
  ::Event<MapSceneController&> OnInitialize;

  void Init() override;
  void Init(const std::any& data) override;

private:
  void LockButtons();
  void CheckGdprAgreement();
};

}  // namespace App::Map
