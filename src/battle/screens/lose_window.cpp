/*
 * Fills the screen shown after a defeat or a draw and routes its buttons to other scenes. Created
 * connects the buttons, and Init stores the result, which the click handlers read later. Init also
 * decides which buttons are visible before ShowHint hides the one that the hint replaces. Every
 * exit except a rematch goes through Leave.
 */
#include "battle/screens/lose_window.h"

#include "battle/screens/versus_launcher.h"
#include "data/globals.h"
#include "data/user.h"
#include "engine/core/world.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"
#include "ui_common/chest_data.h"
#include "ui_common/text_utils.h"

namespace App::Ui {

using Lib::Ui::Translate;

static void SetSprite(const Ref<Engine::Image>& image, const char* name) {
  image->SetSprite(Engine::World::Current().Assets.Load<const Engine::Sprite>(name));
}

void LoseController::Created() {
  WindowController::Created();
  DestroyOnSceneLoad = false;
  BtnRetry->Clicked.Add(this, [this] { VersusWindowLauncher::Rematch(*battleResult->PostBattleModel); });
  BtnCards->Clicked.Add(this, [this] { Leave("Cards", /*skipFade*/ false); });
  BtnShop->Clicked.Add(this, [this] { Leave("Shop", /*skipFade*/ false); });
  BtnArena->Clicked.Add(this, [this] { Leave("QxArena", /*skipFade*/ true); });
  // hintSection is read at the time of the click, so the button follows the latest ShowHint. The
  // arena skips the fade here just as it does for BtnArena.
  BtnHint->Clicked.Add(this, [this] { Leave(hintSection, /*skipFade*/ hintSection == "QxArena"); });
  BtnContinue->Clicked.Add<&LoseController::Continue>(this);
}

void LoseController::Init(const std::any& param) {
  // Keeps a share of the result, because the buttons need it after Init has returned. The cast
  // throws if param holds another type.
  battleResult = std::any_cast<const std::shared_ptr<const Vis::BattleResult>&>(param);
  const Usr::User& player = Player();
  const Vis::PreBattleModel& battle = *battleResult->PostBattleModel->InputBattleParams;
  bool wasInArena = battle.Mode == Battle::BattleModes::Pvp && battle.Arena == Db::Globals::FIRST_ARENA;
  std::optional<Data::ChestData> rewards =
      Context->PersistentData->PopData<Data::ChestData>(KvUiConfig::DataKey::ChestData);
  // Without chest data the count is 0, which hides the panel. A negative count, such as -12, still
  // shows it.
  int trophies = rewards ? rewards->Trophies : 0;
  PnlTrophies->SetActive(trophies != 0);
  LblTrophies->SetText(TextUtils::GetNumberWithSpacing(trophies));
  LblTitle->SetText(Translate(battleResult->Status == Vis::ResultStatus::Draw ? "STR_DRAW" : "STR_DEFEAT"));

  PnlContinueButtons->SetActive(true);
  const Ref<Lib::Ui::ITutorial>& tutorial = Context->UiManager->Tutorial;
  // False when there is no tutorial object, so the hint is shown instead of PnlFirst.
  bool isTutorialMissionNext = tutorial && tutorial->CanStartNextTutMission();
  bool canRetry = !wasInArena && !isTutorialMissionNext;
  PnlFirst->SetActive(isTutorialMissionNext);
  PnlHint->SetActive(!isTutorialMissionNext);
  BtnRetry->Owner()->SetActive(canRetry);
  BtnContinue->Get<Engine::Image>()->SetStyle(canRetry ? "button blue" : "button go");
  BtnArena->Owner()->SetActive(!wasInArena && IsArenaOpen());
  BtnCards->Owner()->SetActive(player.HasHeroReadyToLevelUp(/*inTeam*/ false));
  BtnShop->Owner()->SetActive(true);  // ShowHint may hide it.
  ShowCost(wasInArena ? player.Data.Utils.GetDirectCumulativeCost(player, "Retry") : Db::Cost{});
  // Has to run after the buttons are set up, because it hides one that the lines above may have
  // just shown.
  ShowHint(ChooseLoseHint(*battleResult));
}

// Shows the hint and its button, which replaces the usual button for the same screen.
void LoseController::ShowHint(LoseHint hint) {
  // Stores the section that BtnHint opens and hides the usual button, so that the same screen
  // isn't offered twice.
  auto setHintButton = [&](const char* section, const char* text, const char* icon,
                           const Ref<Lib::Ui::Comp::CButton>& usualButton) {
    hintSection = section;
    LblHintButton->SetText(Translate(text));
    SetSprite(ImgHintIcon, icon);
    usualButton->Owner()->SetActive(false);
  };
  LblHint->SetText(Translate(GetText(hint)));
  // FreeStuff and Grind have no case of their own and end up at the shop.
  if (hint == LoseHint::NewCards || hint == LoseHint::PartyLvlUp || hint == LoseHint::InventoryLvlUp)
    setHintButton("Cards", "STR_LEVELUP_HEROES", "cards", BtnCards);
  else if (hint == LoseHint::Arena) setHintButton("QxArena", "STR_FIGHT_IN_ARENA", "attack", BtnArena);
  else setHintButton("Shop", "STR_VISIT_SHOP", "shop", BtnShop);
}

void LoseController::ShowCost(const Db::Cost& cost) {
  // Gems take precedence: a cost of 5 gems and 200 coins shows only the 5 gems. If both are below
  // 1, the panel is hidden.
  bool costsGems = cost.Hard >= 1;
  PnlCost->SetActive(costsGems || cost.Soft >= 1);
  LblCost->SetText(TextUtils::GetNumberWithSpacing(costsGems ? cost.Hard : cost.Soft));
  SetSprite(ImgCost, costsGems ? "gem" : "coin");
}

void LoseController::Continue() {
  const Vis::PreBattleModel& battle = *battleResult->PostBattleModel->InputBattleParams;
  // A battle against another player also counts as coming from the map if it took place in
  // MapArena.
  bool isFromMap = battle.Mode == Battle::BattleModes::Pve || battle.Arena == Player().Data.Globals.MapArena;
  Leave(isFromMap ? "Battle" : "QxArena", /*skipFade*/ true);
}

void LoseController::Leave(const std::string& section, bool skipFade) {
  PnlContinueButtons->SetActive(false);
  SceneUtils::LoadSceneTransparent(section, Name(), skipFade);
}

}  // namespace App::Ui
