#pragma once

#include <vector>

#include "battle/view/battle_session.h"
#include "engine/canvas/button.h"
#include "engine/canvas/label.h"
#include "ui/ui_scene.h"

namespace App::Vis {

// The least that one needs to play: one's cards, the energy, a pause. It stands in until the real one is built.
class BareHud final : public Lib::Ui::UiSceneController, public IBattleHud {
public:
  Ref<Engine::Object> Cards;  // Its first child is copied for every card.
  Ref<Engine::Object> Energy;
  Ref<Engine::Button> BtnPause;
  Ref<Engine::Button> BtnCancel;
  FIELDS(Cards, Energy, BtnPause, BtnCancel)

  using UiSceneController::Init;
  void Init(IBattleSession& session, Battle::BattleUiModel& own, Battle::BattleUiModel& enemy) override;
  void Show(bool show) override { Owner()->SetActive(show); }
  bool ExistsSpellCancel() const override { return BtnCancel->Owner()->IsActiveSelf(); }
  void ShowSpellCancel(int button, std::function<void()> cancel) override;
  void SetSpellCancelInactive() override { BtnCancel->SetInteractable(false); }
  void HideSpellCancel() override { BtnCancel->Owner()->SetActive(false); }

  void Frame() override;

private:
  Battle::BattleUiModel* hand = nullptr;
  std::vector<Ref<Engine::Object>> cards;  // In the order of the team.
};

}  // namespace App::Vis
