#include "engine/draw/texture.h"

#include <fmt/format.h>

#include <algorithm>
#include <fstream>
#include <iterator>
#include <utility>

#include "base/error.h"
#include "engine/draw/graphics.h"
#include "engine/draw/stack.h"

namespace Engine {

Stack& Stack::Instance() {
  static Stack& stack =
      *new Stack;  // Never destroyed: graphics and pictures in static variables still need it at the end.
  return stack;
}

Stack::Place Stack::Take(int width, int height) {
  auto onGrid = [](int size) { return (size + Grid - 1) / Grid * Grid; };
  width = onGrid(width);
  height = onGrid(height);
  // The smallest free place, if not much of it is wasted.
  auto best = free.end();
  int smallest = width * height * 3 / 2 + 1;
  for (auto place = free.begin(); place != free.end(); ++place) {
    if (place->Width < width || place->Height < height || place->Width * place->Height >= smallest) continue;
    smallest = place->Width * place->Height;
    best = place;
  }
  if (best != free.end()) {
    Place place = *best;
    free.erase(best);
    return place;
  }
  auto fits = [&](const Shelf& shelf) {
    return height <= shelf.Height && shelf.Height <= height + height / 4 + Grid && shelf.Filled + width <= PageSize;
  };
  auto shelf = std::find_if(shelves.begin(), shelves.end(), fits);
  if (shelf == shelves.end()) {
    int page = shelves.empty() ? -1 : shelves.back().Page;
    int top = shelves.empty() ? 0 : shelves.back().Top + shelves.back().Height;
    if (page < 0 || top + height > PageSize) {
      page = int(Pages.size());
      Pages.emplace_back();
      top = 0;
    }
    shelves.push_back({page, top, height, 0});
    shelf = shelves.end() - 1;
  }
  Place place{shelf->Page, shelf->Filled, shelf->Top, width, height};
  shelf->Filled += width;
  return place;
}

void Stack::Free(const Place& place) { free.push_back(place); }

void Stack::Put(int page, int left, int top, Pixels pixels) { Waiting.push_back({page, left, top, std::move(pixels)}); }

int Stack::AddFilePage(std::string file) {
  auto known = std::ranges::find(Pages, file, &Page::File);  // Of a world before this one.
  if (known != Pages.end()) return int(known - Pages.begin());
  Pages.emplace_back(std::move(file));
  return int(Pages.size()) - 1;
}

void Stack::Expect(int number) {
  Page& page = Pages[size_t(number)];
  if (ReadsAhead && !page.IsRead && !page.Coming.valid())
    page.Coming = std::async(std::launch::async, ReadPage, page.File);
}

Pixels Stack::ReadPage(const std::string& file) {
  std::ifstream in(file, std::ios::binary);
  if (!in) throw Error(fmt::format("Picture \"{}\" can't be read.", file));
  Pixels pixels = DecodePicture(std::string(std::istreambuf_iterator<char>(in), {}), file);
  if (pixels.Width > PageSize || pixels.Height > PageSize) {
    throw Error(fmt::format("Picture \"{}\" is larger than a page of {} pixels.", file, PageSize));
  }
  return pixels;
}

namespace {

constexpr int gutter = Stack::Grid;  // Keeps neighbours from shining through in small copies.

Pixels ShrinkToPage(Pixels pixels) {
  while (std::max(pixels.Width, pixels.Height) > Texture::PageSize - 2 * gutter) {
    Pixels half(std::max(1, pixels.Width / 2), std::max(1, pixels.Height / 2));
    for (int y = 0; y < half.Height; ++y) {
      for (int x = 0; x < half.Width; ++x) {
        for (int i = 0; i < 4; ++i) {
          int right = std::min(2 * x + 1, pixels.Width - 1), below = std::min(2 * y + 1, pixels.Height - 1);
          half.At(x, y)[i] = uint8_t((pixels.At(2 * x, 2 * y)[i] + pixels.At(right, 2 * y)[i] +
                                      pixels.At(2 * x, below)[i] + pixels.At(right, below)[i] + 2) /
                                     4);
        }
      }
    }
    pixels = std::move(half);
  }
  return pixels;
}

}  // namespace

std::unique_ptr<Texture> Texture::Make(std::string name, const Pixels& source) {
  Pixels pixels = ShrinkToPage(source);
  auto texture = std::make_unique<Texture>();
  texture->Path = std::move(name);
  texture->Width = pixels.Width;
  texture->Height = pixels.Height;
  Stack::Place place = Stack::Instance().Take(pixels.Width + 2 * gutter, pixels.Height + 2 * gutter);
  texture->Page = place.Page;
  texture->takenWidth = place.Width;
  texture->takenHeight = place.Height;
  texture->Left = place.Left + gutter;
  texture->Top = place.Top + gutter;

  // The gutter goes up with it: what lay there before must not stay.
  Pixels framed(place.Width, place.Height);
  for (int y = 0; y < pixels.Height; ++y) {
    std::copy_n(pixels.At(0, y), size_t(pixels.Width) * 4, framed.At(gutter, gutter + y));
  }
  Stack::Instance().Put(place.Page, place.Left, place.Top, std::move(framed));
  return texture;
}

std::unique_ptr<Texture> Texture::OfPage(std::string file, int width, int height) {
  auto texture = std::make_unique<Texture>();
  texture->Path = file;
  texture->Width = width;
  texture->Height = height;
  texture->Page = Stack::Instance().AddFilePage(std::move(file));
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
  // All of one colour up to beyond its edge, so that any point of it is white at any size.
  static const std::unique_ptr<Texture> white = [] {
    Pixels pixels(32, 32);
    std::fill(pixels.Data.begin(), pixels.Data.end(), uint8_t(255));
    auto whole = Make("White", pixels);
    whole->Left += 12;
    whole->Top += 12;
    whole->Width = whole->Height = 8;
    whole->takenWidth = 0;  // Its place is never given back.
    return whole;
  }();
  return *white;
}

std::unique_ptr<Sprite> Sprite::Make(std::string name, const Pixels& pixels, Vector2 pivot) {
  auto sprite = std::make_unique<Sprite>();
  sprite->Path = name;
  sprite->OwnTexture = Engine::Texture::Make(std::move(name), pixels);
  sprite->Texture = sprite->OwnTexture.get();
  sprite->Area = {0, 0, float(sprite->Texture->Width), float(sprite->Texture->Height)};
  sprite->Pivot = pivot;
  return sprite;
}

Texture::~Texture() {
  if (Surface) Graphics::Forget(Surface);
  if (takenWidth > 0) Stack::Instance().Free({Page, Left - gutter, Top - gutter, takenWidth, takenHeight});
}

}  // namespace Engine
