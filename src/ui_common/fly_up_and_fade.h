#pragma once

#include <string>

#include "base/vector.h"
#include "engine/canvas/label.h"

namespace App::Ui {

// Short text, such as "+50" for coins, that rises from where something happened and fades out.
class FlyUpAndFade final : public Engine::Component {
public:
  RequiredRef<Engine::Label> Txt;
  float Distance = 300;
  float Duration = 10;
  FIELDS(Txt, Distance, Duration)

  void Init(const std::string& text, Vector3 worldPosition);  // The object destroys itself at the end.
};

}  // namespace App::Ui
