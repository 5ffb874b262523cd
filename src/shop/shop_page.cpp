#include "shop/shop_page.h"

#include <algorithm>

#include "engine/core/object.h"

namespace App::Ui {

void ShopPage::Apply(Engine::Rectangle& own) {
  std::vector<Item> posters, shelves;
  float posterWidth = 0, shelvesHeight = 0;
  for (const Item& item : Items()) {
    if (item.Rect->Owner() == Keeper) continue;
    Ref<Engine::LayoutElement> element = item.Rect->Get<Engine::LayoutElement>();
    bool isPoster = element && element->Width >= 0;
    (isPoster ? posters : shelves).push_back(item);
    if (isPoster) posterWidth = std::max(posterWidth, item.Size.x);
    else shelvesHeight += item.Size.y + Gap;
  }
  posterWidth = std::max(posterWidth, Keeper->Get<Engine::Rectangle>()->Size().x);
  const float left = Padding.Left + posterWidth + Gap, width = own.Size().x - Padding.Right - left;

  struct Column {
    float Left, Height, Scale;
  };
  const float half = (width - Gap) / 2, scale = std::min(1.f, half / posterWidth),
              below = left + (half - posterWidth * scale) / 2;
  Column columns[] = {{Padding.Left, 0, 1}, {below, shelvesHeight, scale}, {below + half + Gap, shelvesHeight, scale}};
  // Each poster with its upper left corner, measured from the top of the page.
  std::vector<std::pair<Item, Vector2>> places;
  for (const Item& item : posters) {
    Column& column = *std::ranges::min_element(columns, {}, &Column::Height);
    places.emplace_back(item, Vector2(column.Left, column.Height));
    item.Rect->Owner()->SetLocalScale(column.Scale);
    column.Height += item.Size.y * column.Scale + Gap;
  }
  float height = std::ranges::max(columns, {}, &Column::Height).Height - Gap;
  own.SetHeight(height + Padding.Bottom + Padding.Top);
  const float top = own.Size().y - Padding.Top;
  auto place = [&](const Item& item, Vector2 corner, Vector2 size) {
    Vector2 shown = size * item.Rect->Owner()->LocalScale().x;  // Objects are scaled around their centre.
    item.Rect->SetBounds({corner.x + (shown.x - size.x) / 2, top - corner.y - (shown.y + size.y) / 2}, size);
  };
  for (const auto& [item, corner] : places) place(item, corner, item.Size);
  float from = 0;
  for (const Item& item : shelves) {
    place(item, {left, from}, {width, item.Size.y});
    from += item.Size.y + Gap;
  }

  const Column& free = *std::ranges::min_element(columns, {}, &Column::Height);
  constexpr float whole = 690, atCounter = 316;
  keeperTop = free.Height;
  keeperRoom = (height - free.Height) / free.Scale;
  bool isWhole = keeperRoom >= whole;
  Keeper->Find("Whole")->SetActive(isWhole);
  Keeper->Find("AtCounter")->SetActive(!isWhole);
  Keeper->SetLocalScale(keeperRoom + Padding.Bottom >= atCounter ? free.Scale : 0);
  keeperRoom -= isWhole ? whole : atCounter;
  Ref<Engine::Rectangle> keeper = Keeper->Get<Engine::Rectangle>();
  place({keeper, keeper->Size()}, {free.Left, free.Height}, keeper->Size());
}

void ShopPage::Frame() {
  float way = std::clamp(Get<Engine::Rectangle>()->AnchoredPosition().y - keeperTop, 0.f, std::max(keeperRoom, 0.f));
  for (const char* picture : {"Whole", "AtCounter"}) {
    Ref<Engine::Rectangle> place = Keeper->Find(picture)->Get<Engine::Rectangle>();
    if (place->AnchoredPosition().y != -way) place->SetAnchoredPosition({0, -way});
  }
}

}  // namespace App::Ui
