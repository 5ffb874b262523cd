#pragma once

#include "base/fields.h"
#include "engine/core/object.h"

namespace App::Vis {

// A gleam that sweeps over a bar again and again while it is full. It is the first child of the bar.
class FullEnergyGlow : public Engine::Component {
public:
  bool AutoStart = false;
  float Speed = 600;  // Units of the bar a second.
  FIELDS(AutoStart, Speed)

  void ActivateGlow();
  void StopGlow();

  void Created() override;
  void Frame() override;

protected:
  virtual void Reset(Engine::Object& glow) const;
  virtual bool Move(Engine::Object& glow) const;  // False at the end of the sweep.

private:
  bool isGlowing = false;
};

// This one grows over the bar instead. Its speed is in whole bars a second.
class FullEnergyGlowSimple final : public FullEnergyGlow {
  void Reset(Engine::Object& glow) const override;
  bool Move(Engine::Object& glow) const override;
};

}  // namespace App::Vis
