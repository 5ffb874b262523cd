#pragma once

#include <string>
#include <vector>

#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "engine/core/animator.h"
#include "framework/presets.h"

// Switches with an "on" and an "off" look. Screens set the state and never touch what shows it.
namespace Kelvar {

// What all of them have: a state, and a look that follows it.
class AToggleableBehaviour : public Engine::Component {
public:
  bool State() const { return state; }
  virtual void SetState(bool to);  // Applies the look again also when it is the same.

protected:
  virtual void UpdateState() = 0;

private:
  bool state = false;
};

// Runs an animation while it is on.
class ToggleAnimator final : public AToggleableBehaviour {
public:
  Ref<Engine::Animator> TargetAnimator;
  bool RestartAnimWhenTurnedOn = false;
  std::string StateName;
  FIELDS(TargetAnimator, RestartAnimWhenTurnedOn, StateName)
  void SetState(bool to) override;

protected:
  void UpdateState() override;
};

// Goes between two looks, each with its way to it.
class ToggleTriggers final : public AToggleableBehaviour {
public:
  Ref<Engine::Animator> TargetAnimator;
  std::string OnTrigger = "Select";
  std::string OffTrigger = "Deselect";
  FIELDS(TargetAnimator, OnTrigger, OffTrigger)
  void SetState(bool to) override;
  void Enabled() override;  // An animator that was hidden has forgotten it.

protected:
  void UpdateState() override;
};

// Switches a component on and off.
class ToggleBehaviour final : public AToggleableBehaviour {
public:
  Ref<Engine::Component> TargetBehaviour;
  FIELDS(TargetBehaviour)

protected:
  void UpdateState() override;
};

// Shows one object while it is on, and another one while it is off.
class ToggleSceneObject final : public AToggleableBehaviour {
public:
  Ref<Engine::Object> OnSceneObject;
  Ref<Engine::Object> OffSceneObject;
  FIELDS(OnSceneObject, OffSceneObject)

protected:
  void UpdateState() override;
};

// Shows, hides and colours the text on its object.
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

// The same with shared looks. One that isn't set changes nothing.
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

// Many as one.
class ToggleItems : public AToggleableBehaviour {
public:
  std::vector<Ref<AToggleableBehaviour>> Items;
  FIELDS(Items)

protected:
  void UpdateState() override;
};

// Switches on a stretch of its items and all others off, such as the stars that a card has.
class ToggleItemsGroup final : public ToggleItems {
public:
  int StartIndex = 0;
  int Count = -1;  // Below 0: to the end.
  FIELDS_WITH_BASE(ToggleItems, StartIndex, Count)
  void Setup(bool on, int startIndex, int count);
  void Created() override {
    if (Count >= 0) UpdateState();
  }  // As the template says.

protected:
  void UpdateState() override;
};

// One object of a ToggleList, with what becomes of it in either state.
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
  bool SetVisibleState(VisibilityChange change) const;  // Whether there is anything left to see.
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
