#pragma once

#include "base/ref.h"
#include "engine/canvas/rectangle.h"

namespace Engine {

// Places the rectangles below it, in their order and only when something has changed: before the frame is drawn, or
// at once when asked.
class Layout : public Component {
public:
  Margins Padding;
  Anchors Align;     // Where the children go when there is room left: "top", "center", "bottom right".
  bool Fit = false;  // Its own rectangle grows and shrinks with its content, along the way that it lays out.

  void MarkDirty();

  static void NotifyResized(Object& object);     // Tells the layout on it and the one above.
  static void Rebuild(const Ref<Object>& from);  // All that is on it and below, at once.
  static void Run();                             // All that is due.
  static inline int ApplyCount = 0;              // How many were due so far. It stands still when nothing changes.

  void Enabled() override { MarkDirty(); }
  void ChildrenChanged() override { MarkDirty(); }
  void FieldsChanged() override { MarkDirty(); }

protected:
  struct Item {
    Ref<Rectangle> Rect;
    Vector2 Size;      // What it wants.
    float Weight = 0;  // Of the room that is left.
  };
  std::vector<Item> Items() const;
  Vector2 InnerSize() const;  // Inside the padding.
  virtual void Apply(Rectangle& own) = 0;

private:
  bool isDirty = false;
  bool isApplying = false;
};

// Children one after the other.
class Line : public Layout {
public:
  float Gap = 0;         // Below 0 they overlap.
  bool Stretch = false;  // All are as high as the row, or as wide as the column.
  FIELDS(Padding, Align, Fit, Gap, Stretch)

protected:
  explicit Line(bool isRow) : isRow(isRow) {}

private:
  void Apply(Rectangle& own) override;
  const bool isRow;
};

class Row final : public Line {  // From the left.
public:
  Row() : Line(true) {}
};

class Column final : public Line {  // From the top.
public:
  Column() : Line(false) {}
};

// Cells of one size, row by row from the upper left.
class Grid final : public Layout {
public:
  Vector2 Cell = {100, 100};
  Vector2 Gap;
  int Columns = 0;  // 0 is as many as there is room for.
  FIELDS(Padding, Align, Fit, Cell, Gap, Columns)

private:
  void Apply(Rectangle& own) override;
};

// Makes the rectangle as large as the text or picture on it would like to be.
class ContentFit final : public Layout {
public:
  bool Width = false;
  bool Height = false;
  FIELDS(Padding, Width, Height)

private:
  void Apply(Rectangle& own) override;
};

// What one rectangle wants from the layout above it.
class LayoutElement final : public Component {
public:
  bool Ignore = false;  // It stays where it is.
  float Width = -1;     // Below 0 is whatever it is.
  float Height = -1;
  float Weight = 0;  // How much of the room that is left it takes, compared with its neighbours.
  FIELDS(Ignore, Width, Height, Weight)

  void SetWidth(float to) {
    Width = to;
    FieldsChanged();
  }
  void SetHeight(float to) {
    Height = to;
    FieldsChanged();
  }
  void SetIgnore(bool to) {
    Ignore = to;
    FieldsChanged();
  }

  void Enabled() override { FieldsChanged(); }
  void Disabled() override { FieldsChanged(); }
  void FieldsChanged() override { Layout::NotifyResized(*Owner()); }
};

}  // namespace Engine
