#pragma once

#include <string_view>
#include <vector>

#include "base/fields.h"
#include "engine/core/object.h"
#include "framework/behaviour_god.h"

// Row and grid layouts for objects in the world (the UI layouts only work on a canvas), and components that rotate and
// scale decorations.
namespace App::Vis {

// Lays out its children in a centred, evenly spaced row.
class LayoutList final : public Core::BehaviourGod {
public:
  Vector3 ItemSize = {1, 1, 0};
  FIELDS(ItemSize)
  void Layout();
  void Created() override { Layout(); }
  void FieldsChanged() override { Layout(); }
  void ChildrenChanged() override { Layout(); }
};

class Rotate final : public Engine::Component {
public:
  float Speed = 0;  // In degrees per second.
  FIELDS(Speed)
  void Frame() override;
};

// Gives each instance of a decoration a random rotation, a random scale, or both.
class RandomTransform final : public Engine::Component {
public:
  bool UseRandomRotation = false;
  bool UseRandomScale = false;
  float MinAngle = 0;
  float MaxAngle = 0;
  float MinScale = 1;
  float MaxScale = 1;
  FIELDS(UseRandomRotation, UseRandomScale, MinAngle, MaxAngle, MinScale, MaxScale)
  void Started() override;
};

}  // namespace App::Vis

namespace Lib::Vis {

// Creates a grid of empty objects named "0", "1" and so on, row by row from the top left.
class Grid final : public Engine::Component {
public:
  float Width = 1;
  float Height = 1;
  int Rows = 1;
  int Col = 1;
  FIELDS(Width, Height, Rows, Col)

  float CellWidth() const { return Width / float(Col); }
  float CellHeight() const { return Height / float(Rows); }
  int GetCellCount() const;
  Ref<Engine::Object> GetCell(int index) const;
  Ref<Engine::Object> GetCell(int x, int y) const { return GetCell(x + y * Col); }
  void Create();  // Replaces the existing cells.
};

// Lays out objects of different widths in a row. Uses the width of each object's BoxCollider.
class HorizontalAligner final : public Engine::Component {
public:
  enum class Alignment { Left, Center, Right };  // The part of the row that is aligned with this object.
  float HorizontalGap = 0;
  float VerticalGap = 0;
  Alignment Align = Alignment::Left;
  FIELDS(HorizontalGap, VerticalGap, Align)

  void InitFromTransform(const Engine::Object& object);  // Replaces the list with the children of `object`.
  void Clear();
  void AddChildren(Ref<Engine::Object> object);
  Ref<Engine::Object> RemoveChildren(Ref<Engine::Object> object);
  Vector2 TotalSize() const;
  void LateFrame() override;

private:
  void DoLayout();
  std::vector<Ref<Engine::Object>> children;
  bool dirtyLayout = false;
};
ENUM_NAMES(HorizontalAligner::Alignment, Left, Center, Right)

}  // namespace Lib::Vis
