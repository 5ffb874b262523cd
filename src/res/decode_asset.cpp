/*
 * Implements DecodeAsset for each supported type by moving the bytes on to the object that
 * represents the asset.
 */
#include "res/decode_asset.h"

#include "engine/draw/image_file.h"
#include "engine/sound/audio_clip.h"
#include "res/asset_bundle.h"

namespace Lib::Res {

template <>
std::shared_ptr<std::string> DecodeAsset(std::string bytes, std::string /*name*/) {
  return std::make_shared<std::string>(std::move(bytes));
}

template <>
std::shared_ptr<Engine::ImageFile> DecodeAsset(std::string bytes, std::string name) {
  return std::make_shared<Engine::ImageFile>(std::move(bytes), std::move(name));
}

template <>
std::shared_ptr<Engine::AudioClip> DecodeAsset(std::string bytes, std::string name) {
  // FromBytes takes the name first, unlike the constructors used here. Both arguments are strings,
  // so the compiler wouldn't notice if they were swapped.
  return Engine::AudioClip::FromBytes(std::move(name), std::move(bytes));
}

template <>
std::shared_ptr<Ab::AssetBundle> DecodeAsset(std::string bytes, std::string name) {
  return std::make_shared<Ab::AssetBundle>(std::move(bytes), std::move(name));
}

}  // namespace Lib::Res
