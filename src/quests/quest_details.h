#pragma once

#include "quests/quest_items.h"
#include "ui/window.h"

namespace App::Ui {

// "QuestWindow": one quest under way, and the way to where it can be done.
class QuestWindowController final : public Lib::Ui::WindowController {
public:
  struct QuestParams {
    QuestsModel::QuestProgress Quest;
  };
  Ref<Engine::Label> LblName;
  Ref<Engine::Label> LblInfo;
  Ref<MainQuestItemController> Item;
  Ref<Lib::Ui::Comp::CButton> BtnGo;
  FIELDS_AFTER(WindowController, Required(LblName), Required(LblInfo), Required(Item), Required(BtnGo))

  using WindowController::Init;
  void Init(const std::any& param) override;
};

}  // namespace App::Ui
