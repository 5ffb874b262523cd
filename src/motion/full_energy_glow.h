#pragma once

#include "base/fields.h"
#include "engine/core/object.h"

namespace App::Vis {

// Repeatedly sweeps a highlight across a bar while the bar is full. The highlight is the first child of the bar.
class FullEnergyGlow : public Engine::Component {
public:
  bool AutoStart = false;
  float Speed = 600;  // In the bar's local units per second.
  FIELDS(AutoStart, Speed)

  void ActivateGlow();
  void StopGlow();

  void Created() override;
  void Frame() override;

protected:
  virtual void Reset(Engine::Object& glow) const;
  virtual bool Move(Engine::Object& glow) const;  // Returns false when the highlight has reached the end.

private:
  bool isGlowing = false;
};

// Stretches the highlight across the bar instead of moving it. The speed is in bar lengths per second.
class FullEnergyGlowSimple final : public FullEnergyGlow {
  void Reset(Engine::Object& glow) const override;
  bool Move(Engine::Object& glow) const override;
};

}  // namespace App::Vis
