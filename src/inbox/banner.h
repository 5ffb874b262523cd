#pragma once

#include <functional>
#include <memory>
#include <string>

#include "engine/canvas/image.h"
#include "res/data_downloader.h"

namespace App::Ui {

// Makes the image beside it show a picture that the server names, with its writing in the player's language. It is
// loaded down once and then kept on the device.
class Banner final : public Engine::Component {
public:
  Ref<Res::LocalizedDataDownloader> Downloader;
  FIELDS(Downloader)

  // "Messages/" and "welcome.png". The image is hidden until then.
  void Show(const std::string& folder, const std::string& name, std::function<void()> loaded, std::function<void()> failed);

private:
  void SetImage(const Engine::Pixels& picture);

  std::unique_ptr<const Engine::Sprite> sprite;
};

}  // namespace App::Ui
