#pragma once

#include <vector>

#include "base/event.h"
#include "engine/canvas/rectangle.h"
#include "engine/canvas/scroll_view.h"
#include "engine/core/object.h"

namespace Lib::Ui {

// A list of any length that has only a screenful of rows, which are filled anew as they come round. First Init, then
// one AddItem (or ResetItem, for a row that it has) for every row that there is to be, each filled by the caller.
class VerticalScrollArea final : public Engine::Component {
public:
  int OverscanItems = 2;  // How many rows one may lie outside before it is used elsewhere.
  float ItemHeight = 50;
  RequiredRef<Engine::Rectangle> ItemsContainer;
  Ref<Engine::ScrollView> ScrollRect;
  FIELDS(OverscanItems, ItemHeight, ItemsContainer, ScrollRect)

  ::Event<Engine::Object& /*item*/, int /*index*/> OnItemRefresh;  // It shows this entry from now on.

  void Init(int count);
  void Reset();
  void AddItem(Engine::Object& item);
  void ResetItem(Engine::Object& item);
  void SetScrollOffset(float offset) { ScrollRect->SetVerticalPosition(offset); }  // 1 is the top.

  void LateFrame() override;

private:
  struct Row {
    Ref<Engine::Object> item;
    int index = -1;  // None until it is placed.
  };
  void MoveRow(Row& row, int index);
  int FirstVisibleRow() const;

  std::vector<Row> rows;
  int itemsCount = 0;
  int startIndex = 0;
  int lastIndex = -1;
};

}  // namespace Lib::Ui
