#pragma once

#include <vector>

#include "base/event.h"
#include "engine/canvas/rectangle.h"
#include "engine/canvas/scroll_view.h"
#include "engine/core/object.h"

namespace Lib::Ui {

// A list of any length that needs only a few more rows than fit on the screen, because it recycles them during
// scrolling. First call Init, then AddItem for each row (or ResetItem, if the list already contains the row). The rows
// must already show the first entries, because OnItemRefresh is only raised when a row is recycled for another entry.
class VerticalScrollArea final : public Engine::Component {
public:
  int OverscanItems = 2;  // The number of rows to keep above and below the view. Rows further away are recycled.
  float ItemHeight = 50;
  RequiredRef<Engine::Rectangle> ItemsContainer;
  Ref<Engine::ScrollView> ScrollRect;
  FIELDS(OverscanItems, ItemHeight, ItemsContainer, ScrollRect)

  ::Event<Engine::Object& /*item*/, int /*index*/> OnItemRefresh;  // Raised when a row has to show a different entry.

  void Init(int count);
  void Reset();
  void AddItem(Engine::Object& item);
  void ResetItem(Engine::Object& item);
  void SetScrollOffset(float offset) { ScrollRect->SetVerticalPosition(offset); }  // 1 is the top.

  void LateFrame() override;

private:
  struct Row {
    Ref<Engine::Object> item;
    int index = -1;  // -1 if the row isn't in use.
  };
  void MoveRow(Row& row, int index);
  int FirstVisibleRow() const;

  std::vector<Row> rows;
  int itemsCount = 0;
  int startIndex = 0;
  int lastIndex = -1;
};

}  // namespace Lib::Ui
