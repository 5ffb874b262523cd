#pragma once

#include <string>

#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "quests/quests_model.h"
#include "ui/button.h"

namespace App::Ui {

// One quest in a list: what to do, how far it is and what it brings. It is under way, ready to be claimed, or done.
class QuestBaseItem : public Engine::Component {
public:
  Ref<Lib::Ui::Comp::CButton> BtnClaim;
  Ref<Engine::Label> LblDesc;
  Ref<Engine::Label> LblProgress;
  Ref<Engine::Object> PnlProgress;
  Ref<Engine::Object> ImgTick;
  Ref<Engine::Image> ImgBarFill;
  Ref<Engine::Image> ImgTask;              // What it is about.
  Ref<Engine::Object> PnlReady;            // Shines while its reward waits.
  Ref<Lib::Ui::Comp::CButton> BtnDetails;  // While it is under way.
  FIELDS(Required(BtnClaim), Required(LblDesc), Required(LblProgress), Required(PnlProgress), Required(ImgTick),
         Required(ImgBarFill), ImgTask, PnlReady, BtnDetails)

  QuestsModel::QuestProgress QProgress;
  bool IsClaimed = false;
  bool IsCompleted = false;

  virtual void Refresh(const QuestsModel::QuestProgress& quest, int index);
  virtual void SetClaimed();

protected:
  virtual void InitClaim(bool canClaim);
  virtual void InitReward(const Db::QuestDefinition& quest) = 0;

  static bool SetChestIcon(const std::string& chestId, Engine::Image& icon);  // False for an unknown chest.
  static bool SetCardIcon(const std::string& cardId, Engine::Image& icon);
  static void SetResourceReward(const Db::QuestDefinition& quest, Engine::Label& amount, Engine::Image& icon);

private:
  void SetProgress(const QuestsUtils::Task& task);
};

// One of the big ones, which stay until they are done. It may bring several things at once.
class MainQuestItemController final : public QuestBaseItem {
public:
  Ref<Engine::Label> LblCoins;
  Ref<Engine::Label> LblGems;
  Ref<Engine::Label> LblCards;
  Ref<Engine::Image> ImgCard;
  Ref<Engine::Image> ImgChest;
  Ref<Engine::Image> ImgBg;  // Of every other row.
  Ref<Engine::Object> PnlReward;
  float TextWidth = 0;
  float TextWidthBesideButton = 0;
  FIELDS_AFTER(QuestBaseItem, Required(LblCoins), Required(LblGems), Required(LblCards), Required(ImgCard),
               Required(ImgChest), Required(ImgBg), Required(PnlReward), TextWidth, TextWidthBesideButton)

  void Refresh(const QuestsModel::QuestProgress& quest, int index) override;
  void SetClaimed() override;

protected:
  void InitClaim(bool canClaim) override;
  void InitReward(const Db::QuestDefinition& quest) override;
};

// One of today's. All of it can be tapped to claim it.
class DailyQuestItemController final : public QuestBaseItem {
public:
  Ref<Lib::Ui::Comp::CButton> BtnWhole;
  Ref<Engine::Image> ImgIcon;
  Ref<Engine::Label> LblAmount;
  FIELDS_AFTER(QuestBaseItem, Required(BtnWhole), Required(ImgIcon), Required(LblAmount))

  void SetClaimed() override;

protected:
  void InitClaim(bool canClaim) override;
  void InitReward(const Db::QuestDefinition& quest) override;
};

}  // namespace App::Ui
