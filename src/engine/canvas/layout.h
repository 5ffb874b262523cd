#pragma once

#include "base/ref.h"
#include "engine/canvas/rectangle.h"

namespace Engine {

// Arranges an object's children, or resizes the object to fit its content. Layouts are updated only if something has
// changed, usually just before a frame is drawn.
class Layout : public Component {
public:
  Margins Padding;
  Anchors Align;     // Alignment of the children if there is space left: "top", "center", "bottom right".
  bool Fit = false;  // Fits its own rectangle to its content: the width of a Row, the height of a Column or Grid.

  void MarkDirty();

  static void NotifyResized(Object& object);     // Marks the layouts of this object and its parent as dirty.
  static void Rebuild(const Ref<Object>& root);  // Immediately updates all layouts of this object and its descendants.
  static void UpdateDirty();                     // Updates all layouts that are marked as dirty.
  // The number of layout updates since the program started. Used by benchmarks to check that no layout is updated while
  // nothing changes.
  static inline int UpdateCount = 0;

  void Enabled() override { MarkDirty(); }
  void ChildrenChanged() override { MarkDirty(); }
  void FieldsChanged() override { MarkDirty(); }

protected:
  struct Item {
    Ref<Rectangle> Rect;
    Vector2 Size;      // The requested size.
    float Weight = 0;  // Share of the remaining space.
  };
  std::vector<Item> Items() const;  // The children that this layout arranges.
  Vector2 InnerSize() const;        // The size of the rectangle without the padding.
  virtual void UpdateLayout(Rectangle& container) = 0;

private:
  bool isDirty = false;
  bool isUpdating = false;
};

// Arranges its children in a single row or column.
class Line : public Layout {
public:
  float Gap = 0;         // Negative if the children should overlap.
  bool Stretch = false;  // Makes all children as high as the row, or as wide as the column.
  FIELDS(Padding, Align, Fit, Gap, Stretch)

protected:
  explicit Line(bool isRow) : isRow(isRow) {}

private:
  void UpdateLayout(Rectangle& container) override;
  const bool isRow;
};

// Arranges its children from left to right.
class Row final : public Line {
public:
  Row() : Line(true) {}
};

// Arranges its children from top to bottom.
class Column final : public Line {
public:
  Column() : Line(false) {}
};

// Arranges its children in cells of the same size, row by row from the upper left corner.
class Grid final : public Layout {
public:
  Vector2 Cell = {100, 100};
  Vector2 Gap;
  int Columns = 0;  // 0 for as many as fit.
  FIELDS(Padding, Align, Fit, Cell, Gap, Columns)

private:
  void UpdateLayout(Rectangle& container) override;
};

// Resizes the rectangle to fit the text or image on the same object.
class ContentFit final : public Layout {
public:
  bool Width = false;
  bool Height = false;
  FIELDS(Padding, Width, Height)

private:
  void UpdateLayout(Rectangle& container) override;
};

// Specifies how the parent's layout treats this object.
class LayoutElement final : public Component {
public:
  bool Ignore = false;  // Excludes the object from the layout.
  float Width = -1;     // Negative to use the current size of the rectangle.
  float Height = -1;
  float Weight = 0;  // Its share of the remaining space, relative to the weights of its siblings.
  FIELDS(Ignore, Width, Height, Weight)

  void SetWidth(float newWidth) {
    Width = newWidth;
    FieldsChanged();
  }
  void SetHeight(float newHeight) {
    Height = newHeight;
    FieldsChanged();
  }
  void SetIgnore(bool newIgnore) {
    Ignore = newIgnore;
    FieldsChanged();
  }

  void Enabled() override { FieldsChanged(); }
  void Disabled() override { FieldsChanged(); }
  void FieldsChanged() override { Layout::NotifyResized(*Owner()); }
};

}  // namespace Engine
