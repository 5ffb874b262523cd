#pragma once

#include <string>

#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "quests/quests_model.h"
#include "ui/button.h"

namespace App::Ui {

// A quest in a list: its task, its progress and its reward. The quest is in progress, ready to be claimed, or claimed.
class QuestBaseItem : public Engine::Component {
public:
  RequiredRef<Lib::Ui::Comp::CButton> BtnClaim;
  RequiredRef<Engine::Label> LblDesc;
  RequiredRef<Engine::Label> LblProgress;
  RequiredRef<Engine::Object> PnlProgress;
  RequiredRef<Engine::Object> ImgTick;
  RequiredRef<Engine::Image> ImgBarFill;
  Ref<Engine::Image> ImgTask;              // Illustrates the task.
  Ref<Engine::Object> PnlReady;            // Shines while the reward can be claimed.
  Ref<Lib::Ui::Comp::CButton> BtnDetails;  // Visible while the quest is in progress.
  FIELDS(BtnClaim, LblDesc, LblProgress, PnlProgress, ImgTick, ImgBarFill, ImgTask, PnlReady, BtnDetails)

  QuestsModel::QuestProgress QProgress;
  bool IsClaimed = false;
  bool IsCompleted = false;

  virtual void Refresh(const QuestsModel::QuestProgress& quest, int index);
  virtual void SetClaimed();

protected:
  virtual void InitClaim(bool canClaim);
  virtual void InitReward(const Db::QuestDefinition& quest) = 0;

  static bool SetChestIcon(const std::string& chestId, Engine::Image& icon);  // Returns false for an unknown chest.
  static bool SetCardIcon(const std::string& cardId, Engine::Image& icon);
  static void SetResourceReward(const Db::QuestDefinition& quest, Engine::Label& amount, Engine::Image& icon);

private:
  void SetProgress(const QuestsUtils::Task& task);
};

// A main quest, which has no time limit and may have several rewards.
class MainQuestItemController final : public QuestBaseItem {
public:
  RequiredRef<Engine::Label> LblCoins;
  RequiredRef<Engine::Label> LblGems;
  RequiredRef<Engine::Label> LblCards;
  RequiredRef<Engine::Image> ImgCard;
  RequiredRef<Engine::Image> ImgChest;
  RequiredRef<Engine::Image> ImgBg;  // Visible in every other row.
  RequiredRef<Engine::Object> PnlReward;
  float TextWidth = 0;
  float TextWidthBesideButton = 0;
  FIELDS_WITH_BASE(QuestBaseItem, LblCoins, LblGems, LblCards, ImgCard, ImgChest, ImgBg, PnlReward, TextWidth,
                   TextWidthBesideButton)

  void Refresh(const QuestsModel::QuestProgress& quest, int index) override;
  void SetClaimed() override;

protected:
  void InitClaim(bool canClaim) override;
  void InitReward(const Db::QuestDefinition& quest) override;
};

// A daily quest. When it is done, tapping anywhere on it claims the reward.
class DailyQuestItemController final : public QuestBaseItem {
public:
  RequiredRef<Lib::Ui::Comp::CButton> BtnWhole;
  RequiredRef<Engine::Image> ImgIcon;
  RequiredRef<Engine::Label> LblAmount;
  FIELDS_WITH_BASE(QuestBaseItem, BtnWhole, ImgIcon, LblAmount)

  void SetClaimed() override;

protected:
  void InitClaim(bool canClaim) override;
  void InitReward(const Db::QuestDefinition& quest) override;
};

}  // namespace App::Ui
