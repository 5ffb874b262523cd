#include "ui/vertical_scroll_area.h"

#include <algorithm>
#include <cmath>

namespace Lib::Ui {

void VerticalScrollArea::Init(int count) {
  itemsCount = count;
  ItemsContainer->SetHeight(ItemHeight * float(count));
  Reset();
}

void VerticalScrollArea::Reset() {
  startIndex = 0;
  lastIndex = -1;
  for (Row& row : rows) row.index = -1;
  ScrollRect->Velocity = {};
  constexpr float top = 1;
  SetScrollOffset(top);
}

void VerticalScrollArea::AddItem(Engine::Object& item) {
  item.SetParent(ItemsContainer->Owner());
  item.SetLocalScale(1);
  rows.push_back({&item});
  MoveRow(rows.back(), ++lastIndex);
}

void VerticalScrollArea::ResetItem(Engine::Object& item) {
  auto row = std::ranges::find(rows, Ref(&item), &Row::item);
  if (row != rows.end()) MoveRow(*row, ++lastIndex);
}

void VerticalScrollArea::MoveRow(Row& row, int index) {
  row.index = index;
  row.item->SetLocalPosition({0, -ItemHeight * float(index), 0});
}

// Returns the index of the first entry that needs a row. It only changes if a row is too far outside the view and there
// are more entries at the other end.
int VerticalScrollArea::FirstVisibleRow() const {
  const Engine::Rectangle& view = ScrollRect->Viewport ? *ScrollRect->Viewport : *ScrollRect->Get<Engine::Rectangle>();
  auto corners = view.Corners();
  float top = -ItemsContainer->Owner()->ToLocal(corners[1]).y / ItemHeight;  // In rows, counted from the first entry.
  float bottom = -ItemsContainer->Owner()->ToLocal(corners[0]).y / ItemHeight;
  int rowCount = lastIndex - startIndex + 1;
  // The first row worth keeping. Anything before it is too far above the view.
  int minFirst = int(std::floor(top)) - OverscanItems;
  // If the first row came after this one, the last row would be too far below the view.
  int maxFirst = int(std::ceil(bottom)) + OverscanItems - rowCount;
  int first = startIndex;
  if (first < minFirst) first = std::max(first, std::min(minFirst, itemsCount - rowCount));
  if (first > maxFirst) first = std::min(first, std::max({maxFirst, minFirst, 0}));
  return first;
}

// When rows have scrolled out of view, moves them to the other end to show the entries that appear there.
void VerticalScrollArea::LateFrame() {
  if (lastIndex < startIndex) return;  // There are no rows yet.
  int first = FirstVisibleRow();
  if (first == startIndex) return;
  // The rows from `startIndex` to `lastIndex` already exist. Find the first entry that needs a row but has none.
  bool isScrollingDown = first > startIndex;
  int nextEntry = isScrollingDown ? std::max(first, lastIndex + 1) : first;
  int rowCount = lastIndex - startIndex + 1;
  startIndex = first;
  lastIndex = first + rowCount - 1;
  for (Row& row : rows) {
    bool isInUse = row.index >= 0;
    bool isInRange = row.index >= startIndex && row.index <= lastIndex;
    if (!isInUse || isInRange) continue;
    MoveRow(row, nextEntry++);
    if (row.item) OnItemRefresh(*row.item, row.index);
  }
}

}  // namespace Lib::Ui
