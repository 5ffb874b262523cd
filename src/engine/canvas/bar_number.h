#pragma once

#include <string>

#include "base/fields.h"
#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "engine/core/component.h"

namespace Engine {

// The number in the middle of a bar gets a place of its own while the bar ends behind it: 5/10 has to read well, too.
class BarNumber final : public Component {
public:
  void Late() override;

  Ref<Image> Fill;
  Ref<Object> Place;
  Ref<Label> Text;
  FIELDS(Fill, Place, Text)

private:
  std::string measured;
  float width = 0;  // Of what was measured.
};

}  // namespace Engine
