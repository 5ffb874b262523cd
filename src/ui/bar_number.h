#pragma once

#include <string>

#include "base/fields.h"
#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "engine/core/component.h"

namespace Lib::Ui {

// The number in the middle of a bar gets a place of its own while the bar ends behind it: 5/10 has to read well, too.
class BarNumber final : public Engine::Component {
public:
  void Late() override;

  Ref<Engine::Image> Fill;
  Ref<Engine::Object> Place;
  Ref<Engine::Label> Text;
  FIELDS(Fill, Place, Text)

private:
  std::string measured;
  float width = 0;  // Of what was measured.
};

}  // namespace Lib::Ui
