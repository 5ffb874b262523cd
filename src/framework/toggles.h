#pragma once

#include <string>
#include <vector>

#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "engine/core/animator.h"
#include "framework/presets.h"

// Toggles switch objects between an "on" and an "off" look. Screens only set the state.
namespace Kelvar {

// Base class of all toggles.
class AToggleableBehaviour : public Engine::Component {
public:
  bool State() const { return state; }
  virtual void SetState(bool newState);  // Most toggles reapply their look even if the state doesn't change.

protected:
  virtual void UpdateState() = 0;

private:
  bool state = false;
};

// Plays an animation while the state is on.
class ToggleAnimator final : public AToggleableBehaviour {
public:
  Ref<Engine::Animator> TargetAnimator;
  bool RestartAnimWhenTurnedOn = false;
  std::string StateName;
  FIELDS(TargetAnimator, RestartAnimWhenTurnedOn, StateName)
  void SetState(bool newState) override;

protected:
  void UpdateState() override;
};

// Triggers a different animation for each state.
class ToggleTriggers final : public AToggleableBehaviour {
public:
  Ref<Engine::Animator> TargetAnimator;
  std::string OnTrigger = "Select";
  std::string OffTrigger = "Deselect";
  FIELDS(TargetAnimator, OnTrigger, OffTrigger)
  void SetState(bool newState) override;
  void Enabled() override;  // Restores the look, because hiding an object resets its animator.

protected:
  void UpdateState() override;
};

// Enables and disables a component.
class ToggleBehaviour final : public AToggleableBehaviour {
public:
  Ref<Engine::Component> TargetBehaviour;
  FIELDS(TargetBehaviour)

protected:
  void UpdateState() override;
};

// Shows one object while the state is on, and another one while it is off.
class ToggleSceneObject final : public AToggleableBehaviour {
public:
  Ref<Engine::Object> OnSceneObject;
  Ref<Engine::Object> OffSceneObject;
  FIELDS(OnSceneObject, OffSceneObject)

protected:
  void UpdateState() override;
};

// Shows, hides and colours the label on its object.
class ToggleText : public AToggleableBehaviour {
public:
  bool VisibleOnState = true;
  bool VisibleOffState = true;
  bool ChangeColor = false;
  Color OnStateColor;
  Color OffStateColor = {0.5f, 0.5f, 0.5f, 1};
  FIELDS(VisibleOnState, VisibleOffState, ChangeColor, OnStateColor, OffStateColor)

protected:
  virtual Ref<Engine::Graphic> Target() { return Get<Engine::Label>(); }
  virtual void ApplyStyle(Engine::Graphic& target);
  void UpdateState() override;
};

class ToggleImage final : public ToggleText {
public:
  bool ChangeSprite = false;
  Ref<const Engine::Sprite> OnSprite;
  Ref<const Engine::Sprite> OffSprite;
  FIELDS_WITH_BASE(ToggleText, ChangeSprite, OnSprite, OffSprite)

protected:
  Ref<Engine::Graphic> Target() override { return Get<Engine::Image>(); }
  void ApplyStyle(Engine::Graphic& target) override;
};

// Like ToggleText, but with colour presets, which can be shared by several toggles. If the preset for a state isn't
// set, the text keeps its current colour.
class ToggleTextStyle : public ToggleText {
public:
  Ref<ColorStylePreset> OnColor;
  Ref<ColorStylePreset> OffColor;
  FIELDS(VisibleOnState, VisibleOffState, ChangeColor, OnColor, OffColor)

protected:
  void ApplyStyle(Engine::Graphic& target) override;
};

class ToggleImageStyle final : public ToggleTextStyle {
public:
  bool ChangeSprite = false;
  Ref<SpriteStylePreset> OnSprite;
  Ref<SpriteStylePreset> OffSprite;
  FIELDS_WITH_BASE(ToggleTextStyle, ChangeSprite, OnSprite, OffSprite)

protected:
  Ref<Engine::Graphic> Target() override { return Get<Engine::Image>(); }
  void ApplyStyle(Engine::Graphic& target) override;
};

// Combines several toggles into one.
class ToggleItems : public AToggleableBehaviour {
public:
  std::vector<Ref<AToggleableBehaviour>> Items;
  FIELDS(Items)

protected:
  void UpdateState() override;
};

// Switches a range of its items on and all others off, for example to show a card's stars.
class ToggleItemsGroup final : public ToggleItems {
public:
  int StartIndex = 0;
  int Count = -1;  // If negative, the range extends to the last item.
  FIELDS_WITH_BASE(ToggleItems, StartIndex, Count)
  void Setup(bool on, int startIndex, int count);
  // Applies the range if the template sets one.
  void Created() override {
    if (Count >= 0) UpdateState();
  }

protected:
  void UpdateState() override;
};

// An object in a ToggleList, and its look in each state.
struct Togglable {
  enum class VisibilityChange { Ignore, Activate, Deactivate, Enable, Disable };

  Ref<Engine::Object> Target;
  bool ChangeVisibility = false;
  VisibilityChange OnStateSet = VisibilityChange::Ignore;
  VisibilityChange OffStateSet = VisibilityChange::Ignore;
  bool ChangeSprite = false;
  Ref<SpriteStylePreset> OnSprite;
  Ref<SpriteStylePreset> OffSprite;
  bool ChangeColor = false;
  Ref<ColorStylePreset> OnColor;
  Ref<ColorStylePreset> OffColor;
  FIELDS(Target, ChangeVisibility, OnStateSet, OffStateSet, ChangeSprite, OnSprite, OffSprite, ChangeColor, OnColor,
         OffColor)

  void SetState(bool on) const;

private:
  bool SetVisibleState(VisibilityChange change) const;  // Returns false if `change` hides the object.
};
ENUM_NAMES(Togglable::VisibilityChange, Ignore, Activate, Deactivate, Enable, Disable)

class ToggleList final : public AToggleableBehaviour {
public:
  std::string ToggleID;
  std::vector<Togglable> Toggles;
  std::vector<Ref<AToggleableBehaviour>> ToggleableBehaviours;
  FIELDS(ToggleID, Toggles, ToggleableBehaviours)

protected:
  void UpdateState() override;
};

}  // namespace Kelvar
