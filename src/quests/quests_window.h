#pragma once

#include "quests/quest_pages.h"
#include "ui/event.h"
#include "ui/window.h"
#include "ui_common/badges.h"
#include "ui_common/bookmarks.h"

namespace App::Ui {

class QuestsLandingView final : public Lib::Ui::Window {
public:
  RequiredRef<Lib::Ui::Comp::CButton> BtnBack;
  FIELDS_WITH_BASE(Window, BtnBack)

protected:
  void OnOpen() override;  // Keeps the HUD visible, because rewards fly there.
  void OnClose() override;
};

// "QuestsLandingWindow": the pages with the main quests and the daily quests.
class QuestsLandingController final : public Lib::Ui::WindowController {
public:
  RequiredRef<MainQuestsController> MainQuests;
  RequiredRef<DailyQuestsController> DailyQuest;
  RequiredRef<BookmarkController> BookmarkCntr;
  FIELDS_WITH_BASE(WindowController, MainQuests, DailyQuest, BookmarkCntr)

  using WindowController::Init;
  void Init(const std::any& param) override;
  void Refresh();
  void EnableBackKey(bool state);

private:
  void OnProgress();
  void OnClaimClick(QuestBaseItem& quest);
  void OnClose(Lib::Ui::Window&) { DailyQuest->OnClose(); }
  QuestsLandingView& QuestView() { return static_cast<QuestsLandingView&>(*View); }

  QuestsModel model;
};

// The badge on buttons that lead to the quests. Shows how many quests can be claimed. Hidden until quests are unlocked.
class QuestsNotifController final : public NotificationIconBase {
public:
  void Started() override;

private:
  void Refresh();
  void OnEventReceived(const Lib::Ui::Evt::Event& event);
};

}  // namespace App::Ui
