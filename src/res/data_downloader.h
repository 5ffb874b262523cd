#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "engine/core/coroutine.h"
#include "framework/behaviour_god.h"

namespace Lib::Res {

template <class T>
using Loaded = std::function<void(std::shared_ptr<T> file)>;
using Failed = std::function<void(const std::string& error)>;

// Downloads files by name. `Url` is the address of the folder that contains them.
class DataDownloader : public Core::BehaviourGod {
public:
  std::string Url;
  FIELDS(Url)

  // T is Engine::ImageFile, Engine::AudioClip or Ab::AssetBundle. Bundles are only accepted if AssetBundleManager has
  // downloaded a manifest that lists them with the same name and checksum.
  template <class T>
  Engine::Coroutine Download(std::string name, Loaded<T> onFinished, Failed onFailed);
};

}  // namespace Lib::Res

namespace App::Res {

// Downloads localised files, such as images with text or recorded speech. For French players, "Offers/gems.png"
// resolves to "Offers/gems_French.png", or to "Offers/gems_default.png" if there is no French version.
class LocalizedDataDownloader final : public Lib::Res::DataDownloader {
public:
  template <class T>
  Engine::Coroutine Download(std::string name, std::string locale, Lib::Res::Loaded<T> onFinished,
                             Lib::Res::Failed onFailed);
  static std::string GetLocalizedName(std::string_view name, std::string_view locale);
};

}  // namespace App::Res
