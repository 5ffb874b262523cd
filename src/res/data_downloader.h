#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "engine/core/coroutine.h"
#include "framework/behaviour_god.h"
#include "res/extern_texture_manager.h"

namespace Lib::Res {

using ImageLoaded = std::function<void(ImagePtr image)>;
using Failed = std::function<void(const std::string& error)>;

// Downloads images by name. `Url` is the address of the folder that contains them.
class DataDownloader : public Core::BehaviourGod {
public:
  std::string Url;
  FIELDS(Url)

  Engine::Coroutine Download(std::string name, ImageLoaded onFinished, Failed onFailed);
};

}  // namespace Lib::Res

namespace App::Res {

// Downloads images that contain text in the player's language: for French players, "Offers/gems.png" is
// "Offers/gems_French.png", or "Offers/gems_default.png" if there is no French version.
class LocalizedDataDownloader final : public Lib::Res::DataDownloader {
public:
  Engine::Coroutine Download(std::string name, std::string locale, Lib::Res::ImageLoaded onFinished,
                             Lib::Res::Failed onFailed);
  static std::string GetLocalizedName(std::string_view name, std::string_view locale);
};

}  // namespace App::Res
