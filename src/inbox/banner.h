#pragma once

#include <functional>
#include <string>

#include "engine/canvas/image.h"
#include "ui_common/localized_sprite_loader.h"

namespace App::Ui {

// Makes the image beside it show a picture that a message names. It is hidden until then.
class Banner final : public Engine::Component {
public:
  RequiredRef<LocalizedSpriteLoader> Loader;
  FIELDS(Loader)

  void Show(const std::string& type, const std::string& name, std::function<void()> loaded,
            std::function<void()> failed);
  void Enabled() override;

private:
  std::function<void()> load;  // Until the picture is there.
  LocalizedSpriteLoader::Picture picture;
};

}  // namespace App::Ui
