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
  void OnOpen() override;  // What the player owns stays in sight, since rewards fly there.
  void OnClose() override;
};

// "QuestsLandingWindow": all that the player is asked to do, today's and the big ones, and what it brings.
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

// On the buttons that lead here: how many quests can be claimed, once they are open.
class QuestsNotifController final : public NotificationIconBase {
public:
  void Started() override;

private:
  void Refresh();
  void OnEventReceived(const Lib::Ui::Evt::Event& event);
};

}  // namespace App::Ui
