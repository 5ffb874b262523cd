#include "engine/core/pose.h"

#include <algorithm>
#include <utility>

#include "base/color.h"
#include "engine/core/world.h"

namespace Engine {

namespace {

using PropertyType = Animation::PropertyType;

// Returns the index of a component such as "x" or "a" within a vector or colour, or -1 if there is none.
int VectorPartIndex(const ValueType* type, std::string_view name) {
  std::string_view names;
  if (type == &TypeOf<Color>()) names = "rgba";
  else if (type == &TypeOf<Rect>()) names = "xywh";
  else if (type == &TypeOf<Vector2>() || type == &TypeOf<Vector3>() || type == &TypeOf<Vector4>()) names = "xyzw";
  return name.size() == 1 ? int(names.find(name[0])) : -1;  // If the name isn't found, int(npos) is also -1.
}

}  // namespace

void Pose::Bind(Object& newObject, const Animation& newAnimation) {
  if (object == &newObject && animation == &newAnimation) return;
  object = &newObject;
  animation = &newAnimation;
  slots.assign(newAnimation.Channels.size(), {});
}

// Returns whether `name` is the last part of the path, such as "Hand" in "Build/Arm/Hand". Always true for an empty
// path, which refers to the animated object itself.
static bool PathEndsWith(std::string_view path, std::string_view name) {
  if (path.empty()) return true;
  if (!path.ends_with(name)) return false;
  size_t nameStart = path.size() - name.size();
  return nameStart == 0 || path[nameStart - 1] == '/';
}

bool Pose::FindTarget(const Animation::Channel& channel, Slot& slot) {
  std::string_view path = channel.Target;
  bool isField = channel.Property == PropertyType::Field;
  uint32_t changeCount = object->ChangeCount();
  bool isKnown = slot.target && (!isField || slot.component);
  bool hasTreeChanged = slot.lastChangeCount != changeCount;
  slot.lastChangeCount = changeCount;
  if (!hasTreeChanged) return isKnown;
  if (isKnown && PathEndsWith(path, slot.target->Name)) return true;  // The part still exists and hasn't been renamed.
  slot = {.lastChangeCount = changeCount};
  slot.target = object;
  while (slot.target && !path.empty()) {
    std::string_view childName = path.substr(0, path.find('/'));
    path.remove_prefix(std::min(path.size(), childName.size() + 1));
    slot.target = slot.target->Find(childName);
  }
  return slot.target && (!isField || FindField(channel, slot));
}

bool Pose::FindField(const Animation::Channel& channel, Slot& slot) {
  std::string_view name = channel.Field;
  std::string_view fieldName = name.substr(0, name.find('.'));
  // "a" if `name` is "Color.a", empty if it is "Color".
  std::string_view partName = name.substr(std::min(name.size(), fieldName.size() + 1));
  for (Component* component : slot.target->Components()) {
    if (component->Class().Name != channel.Component) continue;
    const Field* field = component->Class().GetFields().Find(fieldName);
    if (!field) continue;
    slot.component = component;
    slot.field = field->AddressIn(component->Class().Record(*component));
    slot.type = field->Type;
    if (int part = VectorPartIndex(field->Type, partName); part >= 0) {
      slot.field = static_cast<float*>(slot.field) + part;
      slot.type = &TypeOf<float>();
    }
    return true;
  }
  return false;
}

float Pose::GetValue(const Animation::Channel& channel, const Slot& slot) const {
  Object& target = *slot.target;
  switch (channel.Property) {
    case PropertyType::X: return target.LocalPosition().x;
    case PropertyType::Y: return target.LocalPosition().y;
    case PropertyType::Z: return target.LocalPosition().z;
    case PropertyType::Turn: return target.LocalRotation();
    case PropertyType::ScaleX: return target.LocalScale().x;
    case PropertyType::ScaleY: return target.LocalScale().y;
    case PropertyType::Active: return target.IsActiveSelf();
    case PropertyType::Field: break;
  }
  if (slot.type == &TypeOf<float>()) return *static_cast<float*>(slot.field);
  if (slot.type == &TypeOf<bool>()) return *static_cast<bool*>(slot.field);
  if (slot.type == &TypeOf<int>()) return float(*static_cast<int*>(slot.field));
  return 0;
}

void Pose::SetValue(const Animation::Channel& channel, Slot& slot, float value) {
  Object& target = *slot.target;
  Vector3 scale = target.LocalScale();
  slot.lastWritten = value;
  switch (channel.Property) {
    case PropertyType::X: return target.SetLocalX(value);
    case PropertyType::Y: return target.SetLocalY(value);
    case PropertyType::Z: return target.SetLocalZ(value);
    case PropertyType::Turn: return target.SetLocalRotation(value);
    case PropertyType::ScaleX: return target.SetLocalScale({value, scale.y, scale.z});
    case PropertyType::ScaleY: return target.SetLocalScale({scale.x, value, scale.z});
    case PropertyType::Active: return target.SetActive(value > 0.5f);
    case PropertyType::Field: break;
  }
  if (GetValue(channel, slot) == value) return;
  if (slot.type == &TypeOf<float>()) *static_cast<float*>(slot.field) = value;
  if (slot.type == &TypeOf<bool>()) *static_cast<bool*>(slot.field) = value > 0.5f;
  if (slot.type == &TypeOf<int>()) *static_cast<int*>(slot.field) = int(value);
  slot.lastWritten = GetValue(channel, slot);  // Differs from `value` if the field is an integer.
  if (slot.component->Class().Has(Hook::FieldsChanged)) slot.component->FieldsChanged();
}

void Pose::Write(const Animation::Clip& clip, float time) {
  for (const Animation::Track& track : clip.Tracks) {
    const Animation::Channel& channel = animation->Channels[track.Channel];
    Slot& slot = slots[track.Channel];
    if (!FindTarget(channel, slot)) continue;
    if (!track.Steps.empty()) {
      ApplyStep(track, slot, time);
      continue;
    }
    float currentValue = GetValue(channel, slot);
    // If game code has changed the value, the animation continues relative to the new one.
    if (!slot.isAnimated || currentValue != slot.lastWritten) slot.rest = slot.transitionStart = currentValue;
    slot.isAnimated = true;
    slot.isReturning = false;
    bool isSwitch = channel.Property == PropertyType::Active || slot.type == &TypeOf<bool>();
    float value = isSwitch ? track.Values.StepValueAt(time) : track.Values.At(time);
    // Positions and rotations are added to the unanimated value, and scales are multiplied by it.
    switch (channel.Property) {
      case PropertyType::X:
      case PropertyType::Y:
      case PropertyType::Z:
      case PropertyType::Turn: value += slot.rest; break;
      case PropertyType::ScaleX:
      case PropertyType::ScaleY: value *= slot.rest; break;
      case PropertyType::Active:
      case PropertyType::Field: SetValue(channel, slot, value); continue;
    }
    SetValue(channel, slot, Lerp(slot.transitionStart, value, BlendProgress));
  }
  if (isReturning) UpdateReturningSlots();
}

void Pose::UpdateReturningSlots() {
  isReturning = BlendProgress < 1;  // False at the end of the transition, when the values have reached `rest`.
  for (size_t i = 0; i < slots.size(); i++) {
    Slot& slot = slots[i];
    if (!slot.isReturning) continue;
    const Animation::Channel& channel = animation->Channels[i];
    bool isUnchanged = slot.target && GetValue(channel, slot) == slot.lastWritten;
    // If game code has changed the value in the meantime, leave it alone from now on.
    if (isUnchanged) SetValue(channel, slot, Lerp(slot.transitionStart, slot.rest, BlendProgress));
    if (!isUnchanged || !isReturning) slot.isAnimated = slot.isReturning = false;
  }
}

void Pose::ApplyStep(const Animation::Track& track, Slot& slot, float time) {
  int step = -1;  // The last step that has begun. -1 before the first one.
  for (const auto& [startTime, value] : track.Steps) {
    if (startTime <= time) step++;
  }
  // Remember the unanimated value, so that Release can restore it.
  if (!slot.isAnimated) slot.restValue = slot.type->Write(slot.field, {});
  if (step < 0 || (slot.isAnimated && step == slot.step)) return;
  slot.isAnimated = true;
  slot.step = step;
  SetField(slot, track.Steps[size_t(step)].second);
}

void Pose::SetField(Slot& slot, JsonView value) {
  ReferenceScope scope(*slot.target);
  slot.type->Read(slot.field, value, {});
  if (slot.component->Class().Has(Hook::FieldsChanged)) slot.component->FieldsChanged();
}

void Pose::Release(const Animation::Clip* keptClip, bool isGradual) {
  BlendProgress = isGradual ? 0 : 1;
  for (size_t i = 0; i < slots.size(); i++) {
    Slot& slot = slots[i];
    bool isKept =
        keptClip && std::ranges::find(keptClip->Tracks, i, &Animation::Track::Channel) != keptClip->Tracks.end();
    slot.transitionStart = slot.lastWritten;
    if (!slot.isAnimated || isKept) {
      slot.step = -1;  // Makes ApplyStep set the field again, because the next clip may have different steps.
      continue;
    }
    const Animation::Channel& channel = animation->Channels[i];
    // Positions, rotations and scales, which come before Active in PropertyType, return gradually.
    if (isGradual && channel.Property < PropertyType::Active) {
      isReturning = slot.isReturning = true;
      continue;
    }
    slot.isAnimated = slot.isReturning = false;
    if (!slot.target || (channel.Property == PropertyType::Field && !slot.component)) continue;
    // If the animated object itself was deactivated, it stays inactive.
    if (channel.Property == PropertyType::Active && channel.Target.empty() && !slot.target->IsActiveSelf()) continue;
    // Restore the value from before the animation, unless game code has changed it in the meantime. Fields that change
    // in steps, such as sprites, are always restored.
    bool changesInSteps = slot.step >= 0;
    if (changesInSteps) SetField(slot, slot.restValue);
    else if (GetValue(channel, slot) == slot.lastWritten) SetValue(channel, slot, slot.rest);
    slot.step = -1;
  }
}

}  // namespace Engine
