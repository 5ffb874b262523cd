#include "shop/shop_page.h"

#include <algorithm>

#include "engine/core/object.h"

namespace App::Ui {

void ShopPage::Apply(Engine::Rectangle& own) {
  constexpr float keeperWhole = 690, keeperAtCounter = 316;
  std::vector<Item> posters, shelves;
  for (const Item& item : Items()) {
    Ref<Engine::LayoutElement> element = item.Rect->Get<Engine::LayoutElement>();
    (element && element->Width >= 0 ? posters : shelves).push_back(item);
  }
  auto isKeeper = [this](const Item& item) { return item.Rect->Owner() == Keeper; };
  std::ranges::stable_partition(posters, [&](const Item& item) { return !isKeeper(item); });
  auto heightOf = [&](const std::vector<Item>& column) {
    float height = 0;
    for (const Item& item : column) height += isKeeper(item) ? 0 : item.Size.y + Gap;
    return std::max(0.f, height - Gap);
  };
  float height = std::max(heightOf(posters), heightOf(shelves)), room = height - heightOf(posters) - Gap;
  Keeper->SetLocalScale(room >= keeperAtCounter ? 1 : 0);
  Keeper->Find("Whole")->SetActive(room >= keeperWhole);
  Keeper->Find("AtCounter")->SetActive(room < keeperWhole);
  keeperTop = height - room;
  keeperRoom = room - (room < keeperWhole ? keeperAtCounter : keeperWhole);

  own.SetHeight(height + Padding.Bottom + Padding.Top);
  auto place = [&](const std::vector<Item>& column, float left, float width) {
    float top = own.Size().y - Padding.Top;
    for (const Item& item : column) {
      item.Rect->Place({left, top - item.Size.y}, {width, item.Size.y});
      top -= item.Size.y + Gap;
    }
  };
  float posterWidth = 0;
  for (const Item& item : posters) posterWidth = std::max(posterWidth, item.Size.x);
  place(posters, Padding.Left, posterWidth);
  float left = Padding.Left + posterWidth + (posters.empty() ? 0 : Gap);
  place(shelves, left, own.Size().x - Padding.Right - left);
}

void ShopPage::Frame() {
  float way = std::clamp(Get<Engine::Rectangle>()->AnchoredPosition().y - keeperTop, 0.f, std::max(keeperRoom, 0.f));
  for (const char* picture : {"Whole", "AtCounter"}) {
    Ref<Engine::Rectangle> place = Keeper->Find(picture)->Get<Engine::Rectangle>();
    if (place->AnchoredPosition().y != -way) place->SetAnchoredPosition({0, -way});
  }
}

}  // namespace App::Ui
