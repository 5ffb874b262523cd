#pragma once

#include <string_view>
#include <vector>

#include "base/fields.h"
#include "engine/core/object.h"
#include "framework/behaviour_god.h"

// Rows and grids in the world, where the UI's layouts don't reach, and decorations that turn.
namespace App::Vis {

// Its children stand in a row around it, always so far apart.
class LayoutList final : public Core::BehaviourGod {
public:
  Vector3 ItemSize = {1, 1, 0};
  FIELDS(ItemSize)
  void Layout();
  void Created() override { Layout(); }
  void FieldsChanged() override { Layout(); }
  void ChildrenChanged() override { Layout(); }
};

// Turns its object round and round.
class Rotate final : public Engine::Component {
public:
  float Speed = 0;  // Degrees a second.
  FIELDS(Speed)
  void Frame() override;
};

// Makes every copy of a decoration a little different.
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

// Empty objects in rows and columns, named "0", "1", ... from the upper left.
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
  void Create();  // In place of those that it has.
};

// Things of different widths side by side. Each brings its width as a BoxCollider.
class HorizontalAligner final : public Engine::Component {
public:
  enum class Alignment { Left, Center, Right };  // What of the row is at its object.
  float HorizontalGap = 0;
  float VerticalGap = 0;
  Alignment Align = Alignment::Left;
  FIELDS(HorizontalGap, VerticalGap, Align)

  void InitFromTransform(const Engine::Object& object);  // With its children.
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
