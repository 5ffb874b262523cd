#include "res/data_downloader.h"

#include "engine/system/http.h"
#include "res/resource_manager.h"

namespace Lib::Res {

Engine::Coroutine DataDownloader::Download(std::string name, ImageLoaded onFinished, Failed onFailed) {
  std::shared_ptr<const Engine::HttpCall> request =
      ResourceManager::Current()->Http->Start({.Url = Url + "/" + name, .IsIdempotent = true});
  co_await Engine::Until([&] { return request->IsDone; });
  std::string error = request->Error;
  ImagePtr image;
  if (error.empty()) {
    try {
      image = std::make_shared<Engine::ImageFile>(request->Body, name);
    } catch (const Error&) {
      error = "Data downloaded but doesn't contain Texture2";
    }
  }
  if (image) onFinished(image);
  else onFailed(error);
}

}  // namespace Lib::Res

namespace App::Res {

std::string LocalizedDataDownloader::GetLocalizedName(std::string_view name, std::string_view locale) {
  size_t dot = std::min(name.rfind('.'), name.size());
  return std::string(name.substr(0, dot)).append("_").append(locale).append(name.substr(dot));
}

Engine::Coroutine LocalizedDataDownloader::Download(std::string name, std::string locale,
                                                    Lib::Res::ImageLoaded onFinished, Lib::Res::Failed onFailed) {
  auto hasFailed = std::make_shared<bool>(false);
  Lib::Res::Failed onFirstFailure = [=](const std::string&) { *hasFailed = true; };
  co_await DataDownloader::Download(GetLocalizedName(name, locale), onFinished, onFirstFailure);
  if (*hasFailed) co_await DataDownloader::Download(GetLocalizedName(name, "default"), onFinished, onFailed);
}

}  // namespace App::Res
