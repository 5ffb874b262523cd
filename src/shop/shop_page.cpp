#include "shop/shop_page.h"

#include <algorithm>

#include "engine/core/object.h"

namespace App::Ui {

void ShopPage::UpdateLayout(Engine::Rectangle& page) {
  std::vector<Item> posters, shelves;
  float posterWidth = 0, shelvesHeight = 0;
  for (const Item& item : Items()) {
    if (item.Rect->Owner() == Keeper) continue;
    Ref<Engine::LayoutElement> element = item.Rect->Get<Engine::LayoutElement>();
    bool isPoster = element && element->Width >= 0;  // Only posters have a fixed width.
    (isPoster ? posters : shelves).push_back(item);
    if (isPoster) posterWidth = std::max(posterWidth, item.Size.x);
    else shelvesHeight += item.Size.y + Gap;
  }
  posterWidth = std::max(posterWidth, Keeper->Get<Engine::Rectangle>()->Size().x);
  const float shelvesLeft = Padding.Left + posterWidth + Gap;
  const float shelvesWidth = page.Size().x - Padding.Right - shelvesLeft;

  // Each poster goes into the shortest of three columns: one is on the left, the other two are below the shelves.
  struct Column {
    float Left, Height, Scale;
  };
  const float halfWidth = (shelvesWidth - Gap) / 2;
  const float scale = std::min(1.f, halfWidth / posterWidth);  // The scale of the posters below the shelves.
  const float secondLeft = shelvesLeft + (halfWidth - posterWidth * scale) / 2;
  const float thirdLeft = secondLeft + halfWidth + Gap;
  Column columns[] = {{Padding.Left, 0, 1}, {secondLeft, shelvesHeight, scale}, {thirdLeft, shelvesHeight, scale}};
  // Each poster with its upper left corner, measured from the top of the page.
  std::vector<std::pair<Item, Vector2>> posterPositions;
  for (const Item& item : posters) {
    Column& column = *std::ranges::min_element(columns, {}, &Column::Height);
    posterPositions.emplace_back(item, Vector2(column.Left, column.Height));
    item.Rect->Owner()->SetLocalScale(column.Scale);
    column.Height += item.Size.y * column.Scale + Gap;
  }
  float height = std::ranges::max(columns, {}, &Column::Height).Height - Gap;  // There is no gap after the last item.
  page.SetHeight(height + Padding.Bottom + Padding.Top);
  const float top = page.Size().y - Padding.Top;
  // Positions an item by its visible upper left corner, measured from the top of the page. SetBounds expects the item's
  // unscaled bounds, around the same centre.
  auto setBounds = [&](const Item& item, Vector2 corner, Vector2 size) {
    Vector2 scaledSize = size * item.Rect->Owner()->LocalScale().x;
    item.Rect->SetBounds({corner.x + (scaledSize.x - size.x) / 2, top - corner.y - (scaledSize.y + size.y) / 2}, size);
  };
  for (const auto& [item, corner] : posterPositions) setBounds(item, corner, item.Size);
  float shelfTop = 0;
  for (const Item& item : shelves) {
    setBounds(item, {shelvesLeft, shelfTop}, {shelvesWidth, item.Size.y});
    shelfTop += item.Size.y + Gap;
  }

  const Column& keeperColumn = *std::ranges::min_element(columns, {}, &Column::Height);
  keeperTop = keeperColumn.Height;
  ShowKeeper((height - keeperColumn.Height) / keeperColumn.Scale, keeperColumn.Scale);
  Ref<Engine::Rectangle> keeper = Keeper->Get<Engine::Rectangle>();
  setBounds({keeper, keeper->Size()}, {keeperColumn.Left, keeperColumn.Height}, keeper->Size());
}

// Shows the whole shopkeeper, or only the upper half behind a counter, or nothing if even that doesn't fit. `room` is
// the free height.
void ShopPage::ShowKeeper(float room, float scale) {
  constexpr float wholeHeight = 690, counterHeight = 316;
  bool isWhole = room >= wholeHeight;
  Keeper->Find("FullFigure")->SetActive(isWhole);
  Keeper->Find("AtCounter")->SetActive(!isWhole);
  bool hasRoomForCounter = room + Padding.Bottom >= counterHeight;  // The counter may cover the page's bottom padding.
  Keeper->SetLocalScale(hasRoomForCounter ? scale : 0);
  keeperRoom = room - (isWhole ? wholeHeight : counterHeight);
}

// Moves the shopkeeper down while the page is scrolled, to keep them in view as long as there is room.
void ShopPage::Frame() {
  float scrolledDistance = Get<Engine::Rectangle>()->AnchoredPosition().y;  // Scrolling down moves the page up.
  float offset = std::clamp(scrolledDistance - keeperTop, 0.f, std::max(keeperRoom, 0.f));
  for (const char* pose : {"FullFigure", "AtCounter"}) {
    Ref<Engine::Rectangle> rectangle = Keeper->Find(pose)->Get<Engine::Rectangle>();
    if (rectangle->AnchoredPosition().y != -offset) rectangle->SetAnchoredPosition({0, -offset});
  }
}

}  // namespace App::Ui
