#include "map/mission_pin.h"

#include <algorithm>

namespace App::Map {

void BaseMission::Created() {
  if (Flag) Flag->SetActive(false);
  if (Collider) Collider->SetEnabled(false);  // Until it is known whose pin it is.
}

void BaseMission::Init(std::string missionId, MissionType newType) {
  id = std::move(missionId);
  type = newType;
  if (Label) Label->Owner()->SetActive(type == MissionType::Main);
}

// Which of the drawn parts lie on each other.
void BaseMission::ShowParts(const std::vector<std::string>& names) {
  Ref<Engine::Object> parts = Find("Parts");
  for (const Ref<Engine::Object>& part : parts->Children()) part->SetActive(std::ranges::count(names, part->Name) > 0);
}

void BaseMission::SetState(MissionState state, Db::MissionTypes kind, bool isBoss) {
  bool isLocked = state == MissionState::Locked, isDone = state == MissionState::Finished;
  std::vector<std::string> parts = {"shadow"};
  if (kind == Db::MissionTypes::MapCamp) {
    parts.insert(parts.end(), {isLocked ? "disc-camp-locked" : "disc-camp", isLocked ? "tent-locked" : "tent", isLocked ? "again-locked" : "again"});
    if (!isLocked) parts.insert(parts.end(), {"logs", "fire"});
  } else {
    if (state == MissionState::Unlocked) parts.insert(parts.end(), {"shine", "ring"});
    parts.push_back(isLocked ? "disc-locked" : isDone ? "disc-done" : isBoss ? "disc-boss" : "disc-next");
    if (isBoss) parts.push_back(isLocked ? "horns-locked" : isDone ? "horns-done" : "horns");
    else if (kind == Db::MissionTypes::MapPvp && !isDone) parts.push_back(isLocked ? "drop-locked" : "drop"), parts.push_back("swords");
    if (isLocked) parts.push_back("lock");
    if (isDone) parts.push_back("tick");
  }
  ShowParts(parts);
  if (Label) Label->Owner()->SetActive(type == MissionType::Main && state == MissionState::Unlocked);
  Collider->SetEnabled(state == MissionState::Unlocked);
}

void BaseMission::SetOrder(int order) {
  if (Label) Label->Value = std::to_string(order);
}

void BaseMission::OpenFlag(bool instant) {
  FlagShown = true;
  Flag->SetActive(true);
  if (instant) FlagAnimator->Play("Idle", 1);
  else FlagAnimator->Trigger("open");
}

void BaseMission::CloseFlag(bool instant) {
  FlagShown = false;
  if (!Flag->IsActiveSelf()) return;
  if (instant) Flag->SetActive(false);
  else FlagAnimator->Trigger("close");
}

void BaseMission::PopIn() {
  if (Animator) Animator->Trigger("popin");
}

void BaseMission::PointerUp(bool isStillOver) {
  if (isStillOver) OnClick(id);
}

}  // namespace App::Map
