/*
 * Creates textures and sprites and releases what they hold. An ordinary image gets a page in the
 * atlas, along with a function that supplies its pixels on demand, while a render target gets no
 * page. The destructor gives back whichever of the two resources the texture has.
 */
#include "engine/draw/texture.h"

#include <algorithm>
#include <utility>

#include "engine/draw/graphics.h"
#include "engine/draw/texture_atlas.h"

namespace Engine {

std::unique_ptr<Texture> Texture::Make(std::string name, Pixels pixels) {
  while (std::max(pixels.Width, pixels.Height) > TextureAtlas::MaxImageSize) pixels = Downsample(pixels);
  MultiplyAlpha(pixels);
  // Copied before the lambda's capture moves `pixels` away. The lambda returns a copy each time,
  // so the image can be uploaded again after its layer is emptied.
  int width = pixels.Width, height = pixels.Height;
  return Make(std::move(name), width, height, [pixels = std::move(pixels)] { return pixels; });
}

std::unique_ptr<Texture> Texture::Make(std::string name, int width, int height, std::function<Pixels()> read) {
  auto texture = std::make_unique<Texture>();
  texture->Path = std::move(name);
  texture->Width = width;
  texture->Height = height;
  texture->Page = TextureAtlas::Instance().Add(width, height, std::move(read));
  return texture;
}

std::unique_ptr<Texture> Texture::MakeTarget(std::string name, int width, int height) {
  auto texture = std::make_unique<Texture>();
  texture->Path = std::move(name);
  texture->Width = width;
  texture->Height = height;
  return texture;
}

const Texture& Texture::White() {
  // Only the middle of the white image is used, so that its edges stay white at any scale. Never destroyed, because
  // objects in static variables still use it on exit.
  static const Texture& white = []() -> const Texture& {
    Pixels pixels(32, 32);
    std::fill(pixels.Data.begin(), pixels.Data.end(), uint8_t(255));
    Texture* texture = Make("White", std::move(pixels)).release();
    // ToUv adds this inset, so positions 0 to 8 map to pixels 12 to 20 of the page, which stays 32
    // pixels wide.
    texture->inset = 12;  // The middle 8 pixels of 32.
    texture->Width = texture->Height = 8;
    return *texture;
  }();
  return white;
}

std::unique_ptr<Sprite> Sprite::Make(std::string name, Pixels pixels, Vector2 pivot) {
  auto sprite = std::make_unique<Sprite>();
  sprite->Path = name;
  sprite->OwnTexture = Engine::Texture::Make(std::move(name), std::move(pixels));
  sprite->Texture = sprite->OwnTexture.get();
  // Uses the texture's size, because Make may have scaled the image down.
  sprite->Area = {0, 0, float(sprite->Texture->Width), float(sprite->Texture->Height)};
  sprite->Pivot = pivot;
  return sprite;
}

Texture::~Texture() {
  if (Surface) Graphics::ReleaseSurface(Surface);
  // 0 is a valid page.
  if (Page >= 0) TextureAtlas::Instance().Remove(Page);
}

}  // namespace Engine
